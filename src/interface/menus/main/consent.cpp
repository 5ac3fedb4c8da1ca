#include "menus/main/consent.h"

#include "backend/account/account_manager.h"
#include "backend/account/data_consent.h"
#include "backend/offers.h"
#include "base/log.h"
#include "base/store.h"
#include "device/device.h"
#include "language/language_manager.h"
#include "matchmaking/play_report.h"
#include "menus/account/account_ui.h"
#include "menus/main/main_screen.h"
#include "menus/main/menu_pages.h"
#include "objects/component_entry.h"
#include "widgets/controls/button.h"
#include "widgets/controls/text_field.h"
#include "widgets/controls/toggle.h"
#include "widgets/label.h"

COMPONENT(Consent);

static std::string AcceptedKey() {
  return DataConsent::KeyHere("privacy_policy_accepted_" + Offers::Current().record.privacyPolicyVersion);
}

static bool HasAccepted() {
  return PlainStore().Read(AcceptedKey(), 0) == 1 && SealedStore().Read("age", 0) > 0;
}

static void ReportStart() {
  ReportPlay("game_started_" + Device::PlatformName());
}

void Consent::Created() {
  regionToggle->Show(SealedStore().Read(DataConsent::RegionKey, false));
  if (const int age = SealedStore().Read("age", 0)) ageField->Show(Text(age));
  Refresh();
}

static const char* FlagText(std::string_view key) {
  return TrueOrFalse(SealedStore().Read(key, false));
}

void Consent::RefreshDataCollectionUsage() {
  Log::Info("Data collection and analytics is now ", TrueOrFalse(DataConsent::CollectDeviceData()));
  Log::Info("In GDPR ", FlagText(DataConsent::RegionKey), " GDPR consented ",
            FlagText(DataConsent::KeyHere(DataConsent::ConsentKey)), " data collection enabled ",
            FlagText(DataConsent::KeyHere(DataConsent::CollectionKey)));
}

void Consent::Refresh() {
  const bool isOldEnough = DataConsent::IsOldEnough();
  dataCollectionEnabledToggle->Show(
      isOldEnough && SealedStore().Read(DataConsent::KeyHere(DataConsent::CollectionKey), false));
  dataCollectionEnabledToggle->isOff = !isOldEnough;
  for (SceneObject* object : childAgeHiddenObjects) object->SetActive(isOldEnough);
  for (SceneObject* object : dataCollectHiddenObjects) object->SetActive(DataConsent::CollectDeviceData());
  acceptButton->isOff = SealedStore().Read("age", 0) <= 0;  // what children may not see depends on it
}

void Consent::AskUnlessAccepted(const StartupRecord& record) {
  dataOptOutText->Say(record.dataOptOutText);
  dataRemovalForInGameDesc->Say(record.dataRemovalForInGameDesc);
  Log::Info("accepted privacy policy ", record.privacyPolicyVersion, "? ",
            PlainStore().Read(AcceptedKey(), 0));
  Refresh();  // only now is it known whose server this is
  MenuPages& pages = MenuPages::Around(*this);
  if (DataConsent::AwaitsAnswer()) pages.Open("OptOut");
  if (!HasAccepted()) return pages.Open("Privacy");
  ReportStart();
  MainScreen::Around(*this).OfferTutorial();
}

void Consent::AcceptedPrivacyPolicy() {
  MenuPages::Around(*this).Close("Privacy");
  if (PlainStore().Read(AcceptedKey(), 0) != 1) ReportStart();
  PlainStore().Write(AcceptedKey(), 1);
  SealedStore().Write(DataConsent::KeyHere(DataConsent::SeenKey), true);
  Refresh();
  RefreshDataCollectionUsage();
  if (!MainScreen::Around(*this).OfferTutorial()) Object().Find<AccountUI>()->LogInIfNobodyIs();
}

void Consent::AllowDataCollectionFromToggle(bool allowed) {
  if (allowed || !AccountUI::IsRegistered()) return SetConsent(allowed);
  constexpr const char* Reason = "You must log out first to disable data collection";
  MenuPages& pages = MenuPages::Around(*this);
  HasAccepted() ? pages.Close("Privacy") : pages.ShowNotice(Translate(Reason));
  AccountUI& account = *Object().Find<AccountUI>();
  account.GoToAccountScreen();
  account.ShowStatus(Reason, true);
  Refresh();
}

void Consent::SetConsent(bool allowed) {
  SealedStore().Write(DataConsent::KeyHere(DataConsent::CollectionKey),
                      allowed && DataConsent::IsOldEnough());
  SealedStore().Write(DataConsent::KeyHere(DataConsent::ConsentKey), allowed);
  Refresh();
  RefreshDataCollectionUsage();
}

void Consent::InGDPRCountry(bool inGDPR) {
  SealedStore().Write(DataConsent::RegionKey, inGDPR);
  if (inGDPR) {  // nothing is collected there before the answer, which holds from then on
    SealedStore().Remove(DataConsent::KeyHere(DataConsent::ConsentKey));
    MenuPages::Around(*this).Open("OptOut");
  }
  Refresh();
}

void Consent::GDPRAllowConsent(bool allow) {
  MenuPages::Around(*this).Close("OptOut");
  SetConsent(allow);  // here also a registered player may say no
}

void Consent::EnteredAge(std::string text) {
  AccountManager::SetPlayerAge(std::max(NumberIn<int>(text).value_or(0), 0));
  Refresh();
}
