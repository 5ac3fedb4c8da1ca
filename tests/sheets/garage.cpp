// The pages of the garage.
#include "backend/offers.h"
#include "base/text.h"
#include "device/device.h"
#include "menus/garage/camera_pan.h"
#include "menus/garage/garage_stage.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "sheets/sheet.h"
#include "support/screen.h"
#include "support/test_garage.h"
#include "support/test_match.h"

namespace {
// A step is the path of a button or the name of a part. The frames
// on the way are drawn small, which is much faster in software.
void Draw(EmptyGame& game, const std::string& file, const std::vector<std::string>& clicks) {
  // The picture size and quality come back further down, once the clicks are done. The first two
  // frames let the small screen take effect before something is clicked.
  Display::Resize(320, 180);
  Quality::current = Quality::Of(QualityLevel::Low);
  game.Run(2 * game.frameTime);
  // A slash tells the two apart: "Slots/Weapon0" is clicked, "Doorbell" goes to ChoosePart. With
  // an empty list the page is drawn as it stands.
  for (const std::string& step : clicks)
    step.find('/') == std::string::npos ? ChoosePart(game, step) : Click(step);
  game.Run(10 * game.frameTime);
  Display::Resize(Device::kind == DeviceKind::Phone ? 1560 : 1280, 720);
  Quality::current = Quality::Of(QualityLevel::High);
  game.Run(6 * game.frameTime);
  Display::SavePicture(file + ".png");
}

// One game serves the whole run, and a page starts from where the one before it left off, so the
// order of the calls matters.
void DrawPages(const std::string& prefix, const std::string& side, DeviceKind device) {
  TestGame game;
  const TestDisplay display(320, 180);
  game.frameTime = 0.1f;
  Device::kind = device;
  ReachRank(4);
  // On a phone the garage opens out of a running match, where the side has to be published first.
  if (device == DeviceKind::Phone) {
    StartMatch(game, {});
    Player::LocalPlayer->PublishTeam(side == "Alien");
  }
  OpenGarage(game);
  Draw(game, prefix + "overview", {"Sides/" + side});
  Draw(game, prefix + "part", {"Slots/Weapon0", side == "Human" ? "Doorbell" : "Stutter"});
  Draw(game, prefix + "options", {"Workhorse", "Kinds/Perk 1", "Cells/Short Fuse"});
  AccountState::Current().accountInfo.unlockedAccessories = {1, 3, 7, 10};
  Offers::Current().gotStartupRecord = true;
  Offers::Current().record.WatchAdCreditsReward = 60;
  Offers::Current().record.WatchAdGoldReward = 3;
  Draw(game, prefix + "hit_zones", {"Groups/Modules", "Tools/HitZones"});
  Draw(game, prefix + "accessories", {"Groups/Modules", "Tools/Accessories", "Cells/Crown"});
  // Draw leaves the display at picture size, so this point and the pixel of the duck below are
  // measured on the same screen.
  const Vector3 hood = CustomizeScreen::Instance->stage->cameraPan->camera->ToScreen(
      CustomizeScreen::Instance->Robot().bodyCenter->Position());
  Panel& duck = PanelAt("Cells/Rubber Duck");
  // The drag needs a pixel that is on screen, so the list is scrolled first and given half a
  // second to settle.
  duck.Object().FindAbove<ScrollPanel>()->Reveal(duck);
  game.Run(0.5f);
  Drag(PixelOf("Cells/Rubber Duck"), {hood.x, hood.y});
  Draw(game, prefix + "accessory_placed", {});
  Draw(game, prefix + "aesthetics", {"Groups/Aesthetics"});
  Draw(game, prefix + "camo", {"Slots/Camo0", "First Snow"});
}
}  // namespace

SHEET(garage_pages) {
  for (const std::string side : {"Human", "Alien"}) {
    DrawPages(SheetFile(side + "_desktop_"), side, DeviceKind::Desktop);
    DrawPages(SheetFile(side + "_touch_"), side, DeviceKind::Phone);
  }
}
