// What it costs to open the garage and to try a part on. With PICTURES=folder, it also draws every page.
#include <cstdio>
#include <cstdlib>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "device/device.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "support/pictures.h"
#include "support/screen.h"
#include "support/test_garage.h"
#include "support/test_match.h"

namespace {
void PrintCosts(const char* how, EmptyGame& game) {
  const auto frame = [&] {
    game.Run(game.frameTime);
    if (Display::IsOpen()) Display::Read();  // waits for the driver
  };
  const auto open = [&] {
    CustomizeScreen::SetVisible(false);
    CustomizeScreen::SetVisible(true);
    frame();
  };
  LoadGarage(game);
  const double first = LeastMilliseconds(1, open);
  game.Run(12 * game.frameTime);
  const double again = LeastMilliseconds(3, open), idle = LeastMilliseconds(3, frame);
  Click("Slots/Weapon0");
  game.Run(10 * game.frameTime);
  CustomizeScreen& garage = *CustomizeScreen::Instance;
  const PartList guns = garage.Editor().FittingOf(*garage.activeCustomizedPart).Listed();
  size_t next = 0;
  const double tryOn = LeastMilliseconds(4, [&] {
    garage.SetCustomization(*guns[++next]);
    frame();
  });
  std::printf(
      "  %s: first opening %.1f ms, later ones %.1f, trying a gun on %.1f, each with a frame of %.1f\n", how,
      first, again, tryOn, idle);
}

// A step is the path of a button or the name of a part. The frames on the way are drawn small, which is much
// faster in software.
void Draw(EmptyGame& game, const std::string& file, const std::vector<std::string>& clicks) {
  Display::Resize(320, 180);
  Quality::current = Quality::Of(QualityLevel::Low);
  game.Run(game.frameTime);
  for (const std::string& step : clicks)
    step.find('/') == std::string::npos ? ChoosePart(game, step) : Click(step);
  game.Run(10 * game.frameTime);
  Display::Resize(Device::kind == DeviceKind::Phone ? 1560 : 1280, 720);
  Quality::current = Quality::Of(QualityLevel::High);
  game.Run(2 * game.frameTime);
  Display::SavePicture(file + ".png");
}

void DrawPages(const std::string& prefix, const std::string& side, DeviceKind device) {
  TestGame game;
  const TestDisplay display(320, 180);
  game.frameTime = 0.1f;
  Device::kind = device;
  ReachRank(4);
  if (device == DeviceKind::Phone) {
    StartMatch(game, {});
    Player::LocalPlayer->PublishTeam(side == "Alien");
  }
  OpenGarage(game);
  Draw(game, prefix + "overview", {"Sides/" + side});
  Draw(game, prefix + "part", {"Slots/Weapon0", side == "Human" ? "Doorbell" : "Stutter"});
  Draw(game, prefix + "options", {"Workhorse", "Kinds/Perk 1", "Cells/Short Fuse"});
  Draw(game, prefix + "aesthetics", {"Groups/Aesthetics"});
  Draw(game, prefix + "camo", {"Slots/Camo0", "First Snow"});
}
}  // namespace

BENCHMARK(garage) {
  if (const char* folder = std::getenv("PICTURES")) {
    for (const std::string side : {"Human", "Alien"}) {
      DrawPages(Text(folder, "/", side, "_desktop_"), side, DeviceKind::Desktop);
      DrawPages(Text(folder, "/", side, "_touch_"), side, DeviceKind::Phone);
    }
    return;
  }
  {
    TestGame game;
    PrintCosts("headless", game);
  }
  TestGame game;
  const TestDisplay display(1280, 720);
  Quality::current = Quality::Of(QualityLevel::Low);
  PrintCosts("drawn on Low", game);
}
