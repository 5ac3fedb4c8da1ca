/*
 * Runs the account screens: forms go out to AccountLogin, and its finished event brings the
 * results back to RegisterOrLoginFinished. A login or registration that is started yields a
 * number, kept in automaticLogin or sentForm until its result arrives, with 0 for none; comparing
 * the numbers tells whose result it is. A result numbered 0 is a mere refresh of the account.
 * Buttons and the mail count are painted from the account record in each Update, so the handlers
 * only change state.
 */
#include "menus/account/account_ui.h"

#include <algorithm>

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/backend_client.h"
#include "backend/menu_requests.h"
#include "backend/offers.h"
#include "core/bad_words.h"
#include "core/notices.h"
#include "language/language_manager.h"
#include "menus/main/menu_pages.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "widgets/controls/text_field.h"
#include "widgets/controls/toggle.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

COMPONENT(AccountUI);

constexpr size_t ShortestPassword = 8;
constexpr float SecondsBeforeNextTry = 10;

// What isn't the backend's own word comes from the network, and is in the log for who wants it.
static std::string TextOf(const LoginResult& result) {
  return result.success || result.text.starts_with(ErrorMark) ? ReadableReply(result.text)
                                                              : "No connection to the server.";
}

static std::string NameIn(const TextField& field) {
  return std::string(Trimmed(field.Get()));
}

bool AccountUI::IsRegistered() {
  return AccountManager::LoggedIn() && !AccountManager::Info().guestAccount;
}

void AccountUI::FirstFrame() {
  // Subscribed before anything is fetched, so that the first result can't come unheard.
  AccountLogin::finished.Subscribe(*this, &AccountUI::RegisterOrLoginFinished);
  FetchAccount();
}

void AccountUI::FetchAccount() {
  AccountManager::LoggedIn() ? AccountLogin::RedownloadAccountInfo() : LogInIfNobodyIs();
}

void AccountUI::UpdateAccountUI() {
  const AccountInfo& account = AccountManager::Info();
  const std::string& offer = Offers::Current().record.freeGoldID;
  // There is an offer when its id isn't empty and isn't among those the account has claimed.
  // Registered players then get the buttons for claiming, guests those for creating an account.
  const bool isOffered =
      AccountManager::LoggedIn() && !offer.empty() && !std::ranges::count(account.claimedGoldIDs, offer);
  for (SceneObject* button : freeGoldButtons)
    button->SetActive(isOffered && !account.guestAccount && !isClaimingGold);
  for (SceneObject* button : createAccountGoldButtons) button->SetActive(isOffered && account.guestAccount);
  mailNotificationAmount->Object().Parent()->SetActive(account.newMail > 0);
  mailNotificationAmount->text = Text(account.newMail);
  TellWhoIsRefused();
}

// Or a password that was changed on another machine would look like lost progress here.
void AccountUI::TellWhoIsRefused() {
  // Taken out and emptied in one step, since this runs in every frame and the notice should come
  // up once.
  const std::string name = std::exchange(AccountState::Current().refusedUsername, "");
  if (!name.empty())
    MenuPages::Around(*this).ShowNotice(
        Text(WithTagsDefused(name), ": ", ReadableReply("username and password do not match")));
}

void AccountUI::LogInIfNobodyIs() {
  // One attempt at a time: a form that is under way would otherwise compete with an automatic
  // login over who is logged in.
  if (AccountManager::LoggedIn() || automaticLogin || sentForm) return;
  automaticLogin = AccountLogin::LogInAsRemembered();
}

void AccountUI::ShowStatus(const std::string& text, bool isFailure) {
  for (Label* status : statusTexts) {
    status->Say(text);
    status->color = isFailure ? "warning" : "second";
  }
}

void AccountUI::GoToAccountScreen() {
  ShowStatus("");
  loginTab->Set(true);
  MenuPages::Around(*this).Show(IsRegistered() ? "Account" : "Login");
  AccountLogin::RedownloadAccountInfo();  // there may be news from another machine
}

void AccountUI::GoToRegistration() {
  MenuPages::Around(*this).Close("ForceRegister");
  GoToAccountScreen();
  // Has to follow GoToAccountScreen, which turns the login tab on.
  registerTab->Set(true);
}

void AccountUI::StayGuest() {
  LogInIfNobodyIs();
  MenuPages::Around(*this).GoHome();
}

void AccountUI::TryLogin() {
  if (sentForm) return;
  ShowStatus("Logging in...");
  sentForm = AccountLogin::TryGetAccountInfo(NameIn(*login_usernameField), login_passwordField->Get());
}

// The checks run in order and the first that fails shows its message. Nothing is sent then and
// sentForm stays 0, so the player can correct the form and press again at once.
void AccountUI::TryRegister() {
  if (sentForm) return;
  if (NameIn(*register_usernameField).empty()) return ShowStatus("Please type your account username", true);
  if (LettersIn(register_passwordField->Get()) < ShortestPassword)
    return ShowStatus("Password must be at least 8 characters long", true);
  if (HasBadWord(register_usernameField->Get())) return ShowStatus("That username is not allowed!", true);
  ShowStatus("Registering...");
  sentForm = AccountLogin::TryRegister(NameIn(*register_usernameField), NameIn(*register_emailField),
                                       register_passwordField->Get());
}

void AccountUI::RegisterOrLoginFinished(const LoginResult& result) {
  // Any result ends the claim, a refresh's too, and the next Update may show the buttons again.
  isClaimingGold = false;
  // Cut off means failed without a refusal from the backend, so trying again may help; a wrong
  // password would only be refused again.
  const bool isCutOff = !result.success && !BackendClient::IsRefused({result.text});
  const bool isRefresh = result.attempt == 0;
  // Refreshes and automatic logins are tried again after 10 seconds, while a form is left to the
  // player. IsPending keeps a second failure from starting a second timer.
  if (isCutOff && (isRefresh || result.attempt == automaticLogin) && !IsPending(&AccountUI::FetchAccount))
    After(SecondsBeforeNextTry, &AccountUI::FetchAccount);
  if (isRefresh) return;  // which says nothing about what the player wants
  if (result.success && IsRegistered() && NameIn(*login_usernameField).empty())
    login_usernameField->Show(AccountManager::Username());
  if (result.attempt == automaticLogin) {
    automaticLogin = 0;
    // A failure is always told. A success is silent unless the attempt before it was cut off; then
    // the empty text takes away the message about the connection.
    if (!result.success || wasCutOff) Notices::statusLine.Raise(result.success ? "" : TextOf(result));
    wasCutOff = isCutOff;
  }
  // From here on it is about the form the player sent. Results of other attempts end here, and
  // sentForm keeps its number.
  if (result.attempt != sentForm) return;
  sentForm = 0;
  ShowStatus(TextOf(result), !result.success);
  // After a failure the fields keep what was typed, to be corrected.
  if (!result.success) return;
  // An automatic login still under way is forgotten, so that its late result can't change the
  // status line after this success.
  automaticLogin = 0;
  for (TextField* field :
       {&*login_passwordField, &*register_usernameField, &*register_emailField, &*register_passwordField})
    field->Show("");
  MenuPages::Around(*this).GoHome();
  Notices::statusLine.Raise("Login success!");
}

void AccountUI::TrySubmitForgotPass() {
  const std::string name = NameIn(*forgotpass_usernameField);
  if (name.empty()) return ShowStatus("Please type your account username", true);
  AccountRequests::TrySubmitForgotPassword(
      name, *this, [this](const std::string& reply) { RequestPasswordResetFinished(reply); });
}

void AccountUI::RequestPasswordResetFinished(const std::string& text) {
  ShowStatus(ReadableReply(text), text.starts_with(ErrorMark));
}

void AccountUI::TryLogout() {
  // Forgotten before logging out, so that a late result matches neither number. The waiting fetch
  // is cancelled too, because with nobody logged in it would start an automatic login.
  automaticLogin = sentForm = 0;
  Cancel(&AccountUI::FetchAccount);
  AccountLogin::LogOut();
  Notices::statusLine.Raise("");  // which may still say that the login worked
  GoToAccountScreen();
}

void AccountUI::ClaimFreeGold() {
  isClaimingGold = true;  // a second press would take the receipt's place
  MenuRequests::ClaimFreeGold(
      *this, [this](const std::string& reply) { MenuPages::Around(*this).ShowNotice(ReadableReply(reply)); });
}
