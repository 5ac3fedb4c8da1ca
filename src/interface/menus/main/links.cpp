#include "backend/account/play_statistics.h"
#include "backend/menu_requests.h"
#include "backend/offers.h"
#include "language/language_manager.h"
#include "menus/garage/customize_screen.h"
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

void MainScreen::ShowVersionVerdict(const VersionVerdict& verdict) {
  updateURL = verdict.isOutdated ? verdict.updateGameURL : verdict.updateTestVersionURL;
  if (!verdict.isOutdated && !verdict.isTestOutdated) return;
  MenuPages& pages = MenuPages::Around(*this);
  if (!updateURL.empty()) return pages.Open("Update");
  // Whoever serves friends names no address, and may be the one who has yet to update.
  pages.ShowNotice(Translate("The server has another version of the game."));
}

static void Show(Image& image, const Asset<Texture>& picture) {
  image.texture = picture;
  image.SetEnabled(picture != nullptr);  // else it is a plain rectangle
}

// To unpack the map's picture and to show it each take a frame of their own: the menu's first are long
// enough.
constexpr float Moment = 0.1f;

void MainScreen::UnpackFeaturedMap() {
  After(Moment, [this, picture = SmallPictureOfMap(featuredMap)] {
    if (!featuredLinkImage->texture) Show(*featuredLinkImage, picture);
  });
}

void MainScreen::ShowLinks(const StartupRecord& record) {
  communityButton->SetActive(!record.communityLink.empty());

  featuredCard->SetActive(!record.featuredLinkText.empty() || !record.featuredImageURL.empty());
  featuredLinkText->Say(record.featuredLinkText);
  Show(*featuredLinkImage, featuredLinkImage->texture);
  if (featuredCard->IsActive() && Display::IsOpen()) After(Moment, &MainScreen::UnpackFeaturedMap);
  MenuRequests::GetPicture(*this, record.featuredImageURL,
                           [this](const Snapshot& shot) { Show(*featuredLinkImage, TextureOf(shot)); });

  popupLinkText->Say(record.popupLinkText);
  MenuRequests::GetPicture(*this, record.popupImageURL, [this](const Snapshot& shot) {
    popupLinkImage->texture = TextureOf(shot);
    MenuPages& pages = MenuPages::Around(*this);
    if (PlayStatistics::GotFirstKill() && GameSettings::General().showPopupOnMenuLoad &&
        !pages.IsOpen("Notice"))
      pages.Open("Offer");
  });
}

void MainScreen::OpenPrivacyPolicy() {
  MenuPages::Around(*this).OpenLink(Offers::Current().record.privacyPolicyURL);
}

void MainScreen::OpenCommunityLink() {
  MenuPages::Around(*this).OpenLink(Offers::Current().record.communityLink);
}

void MainScreen::OpenFeaturedLink() {
  MenuPages::Around(*this).OpenLink(Offers::Current().record.featuredLink);
}

void MainScreen::OpenPopupLink() {
  const std::string& link = Offers::Current().record.popupLink;
  MenuPages::Around(*this).Close("Offer");
  if (Lower(link).starts_with("opencustomize"))
    CustomizeScreen::SetVisible(true);
  else if (Lower(link).starts_with("play"))
    Play();
  else
    MenuPages::Around(*this).OpenLink(link);
}

void MainScreen::GoToUpdateGame() {
  MenuPages::Around(*this).OpenLink(updateURL);
}
