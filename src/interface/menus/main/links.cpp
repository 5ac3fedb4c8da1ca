#include "backend/account/account_manager.h"
#include "backend/menu_requests.h"
#include "backend/offers.h"
#include "device/device.h"
#include "menus/loading/map_picture.h"
#include "menus/main/main_screen.h"
#include "menus/main/menu_pages.h"
#include "picture/display.h"
#include "picture/snapshot.h"
#include "picture/texture.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/image.h"
#include "widgets/label.h"

static void OpenLink(const std::string& address) {
  if (!address.empty()) Device::OpenAddress(address);
}

void MainScreen::ShowVersionVerdict(const VersionVerdict& verdict) {
  updateURL = verdict.isOutdated ? verdict.updateGameURL : verdict.updateTestVersionURL;
  if (verdict.isOutdated || verdict.isTestOutdated) MenuPages::Around(*this).Open("Update");
}

void MainScreen::ShowLinks(const StartupRecord& record) {
  communityButton->SetActive(!record.communityLink.empty());

  featuredCard->SetActive(!record.featuredLinkText.empty() || !record.featuredImageURL.empty());
  featuredLinkText->Say(record.featuredLinkText);
  if (featuredCard->IsActive() && Display::IsOpen()) featuredLinkImage->texture = PictureOfMap(featuredMap);
  MenuRequests::GetPicture(*this, record.featuredImageURL,
                           [this](const Snapshot& shot) { featuredLinkImage->texture = TextureOf(shot); });

  popupLinkText->Say(record.popupLinkText);
  MenuRequests::GetPicture(*this, record.popupImageURL, [this](const Snapshot& shot) {
    popupLinkImage->texture = TextureOf(shot);
    if (AccountManager::Info().kills > 0 && GameSettings::General().showPopupOnMenuLoad)
      MenuPages::Around(*this).Open("Offer");
  });
}

void MainScreen::OpenPrivacyPolicy() {
  OpenLink(Offers::Current().record.privacyPolicyURL);
}

void MainScreen::OpenCommunityLink() {
  OpenLink(Offers::Current().record.communityLink);
}

void MainScreen::OpenFeaturedLink() {
  OpenLink(Offers::Current().record.featuredLink);
}

void MainScreen::OpenPopupLink() {
  const std::string& link = Offers::Current().record.popupLink;
  MenuPages::Around(*this).Close("Offer");
  Lower(link).starts_with("play") ? Play() : OpenLink(link);
}

void MainScreen::GoToUpdateGame() {
  OpenLink(updateURL);
}
