// Logging in and out, registering, and the weekly gold that registered players may claim.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"

class Label;
class TextField;
class Toggle;
struct LoginResult;

class AccountUI : public Component {
  MEMBERS(AccountUI);
  FIELD(Ref<TextField>, login_usernameField);
  FIELD(Ref<TextField>, login_passwordField);
  FIELD(Ref<TextField>, register_usernameField);
  FIELD(Ref<TextField>, register_emailField);
  FIELD(Ref<TextField>, register_passwordField);
  FIELD(Ref<TextField>, forgotpass_usernameField);
  FIELD(Ref<Toggle>, loginTab);
  FIELD(Ref<Toggle>, registerTab);
  FIELD(std::vector<Ref<Label>>, statusTexts);
  FIELD(std::vector<Ref<SceneObject>>, freeGoldButtons);
  FIELD(std::vector<Ref<SceneObject>>, createAccountGoldButtons);
  FIELD(Ref<Label>, mailNotificationAmount);

  static bool IsRegistered();
  void LogInIfNobodyIs();  // as at the last run, or as a new guest
  void ShowStatus(const std::string& text, bool isFailure = false);

  void GoToAccountScreen();
  OPERATION(GoToAccountScreen)
  void GoToRegistration();
  OPERATION(GoToRegistration)
  void StayGuest();
  OPERATION(StayGuest)
  void ClearStatus() { ShowStatus(""); }  // one form's refusal is not the next one's
  OPERATION(ClearStatus)
  void TryLogin();
  OPERATION(TryLogin)
  void TryRegister();
  OPERATION(TryRegister)
  void TrySubmitForgotPass();
  OPERATION(TrySubmitForgotPass)
  void TryLogout();
  OPERATION(TryLogout)
  void ClaimFreeGold();
  OPERATION(ClaimFreeGold)

 private:
  int automaticLogin = 0, sentForm = 0;  // the attempts that are under way
  bool wasCutOff = false, isClaimingGold = false;

  void FirstFrame() override;
  void FetchAccount();
  void Update() override { UpdateAccountUI(); }
  void UpdateAccountUI();
  void TellWhoIsRefused();
  void RegisterOrLoginFinished(const LoginResult& result);
  void RequestPasswordResetFinished(const std::string& text);
};
