// The player's answers about privacy, data and age, and what the menu keeps from children.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"

class Button;
class Label;
class TextField;
class Toggle;
struct StartupRecord;

class Consent : public Component {
  MEMBERS(Consent);
  FIELD(Ref<Toggle>, dataCollectionEnabledToggle);
  FIELD(Ref<Toggle>, regionToggle);
  FIELD(Ref<TextField>, ageField);
  FIELD(Ref<Label>, dataOptOutText);
  FIELD(Ref<Label>, dataRemovalForInGameDesc);
  FIELD(std::vector<Ref<SceneObject>>, childAgeHiddenObjects);
  FIELD(std::vector<Ref<SceneObject>>, dataCollectHiddenObjects);  // without consent
  FIELD(Ref<Button>, acceptButton);

  void AskUnlessAccepted(const StartupRecord& record);

  void AcceptedPrivacyPolicy();
  OPERATION(AcceptedPrivacyPolicy)
  void AllowDataCollectionFromToggle(bool allowed);
  OPERATION(AllowDataCollectionFromToggle)
  void InGDPRCountry(bool inGDPR);
  OPERATION(InGDPRCountry)
  void GDPRAllowConsent(bool allow);
  OPERATION(GDPRAllowConsent)
  void EnteredAge(std::string text);
  OPERATION(EnteredAge)

 private:
  void Created() override;
  void Refresh();
  void SetConsent(bool allowed);
  static void RefreshDataCollectionUsage();
};
