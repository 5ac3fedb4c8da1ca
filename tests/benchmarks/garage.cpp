// What it costs to open the garage and to try a part on.
#include <cstdio>
#include <cstdlib>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "device/device.h"
#include "menus/garage/robot_surface.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "support/pictures.h"
#include "support/screen.h"
#include "support/test_garage.h"
#include "support/test_match.h"

namespace {
// Opening and trying on are timed with one frame each, because part of their work may wait until
// then. The plain frame is printed beside them for comparison.
void PrintCosts(const char* how, EmptyGame& game) {
  const auto frame = [&] {
    game.Run(game.frameTime);
    if (Display::IsOpen()) Display::Read();  // waits for the driver
  };
  // Hides the screen first, so that every run is a real opening, even when the garage already
  // shows.
  const auto open = [&] {
    CustomizeScreen::SetVisible(false);
    CustomizeScreen::SetVisible(true);
    frame();
  };
  LoadGarage(game);
  // Measured once and before any other opening, since it cannot be repeated in the same game.
  const double first = LeastMilliseconds(1, open);
  game.Run(12 * game.frameTime);
  const double again = LeastMilliseconds(3, open), idle = LeastMilliseconds(3, frame);
  // Selects the slot whose fitting parts are listed below.
  Click("Slots/Weapon0");
  game.Run(10 * game.frameTime);
  CustomizeScreen& garage = *CustomizeScreen::Instance;
  const PartList guns = garage.Editor().FittingOf(*garage.activeCustomizedPart).Listed();
  // Raised before use, so the four runs try entries 1 to 4, a different gun each time. The list
  // needs at least five.
  size_t next = 0;
  const double tryOn = LeastMilliseconds(4, [&] {
    garage.SetCustomization(*guns[++next]);
    frame();
  });
  const Vector3 middle = garage.Robot().bodyCenter->Position();
  // Looks straight down on the robot's middle from above it. No frame is run here, so this figure
  // stands alone.
  const double drag = LeastMilliseconds(10, [&] { SurfaceOn(garage.Robot(), {middle + Up * 5, Up * -1}); });
  std::printf(
      "  %s: first opening %.1f ms, later ones %.1f, trying a gun on %.1f, each with a frame of %.1f; "
      "finding the place for an ornament %.2f\n",
      how, first, again, tryOn, idle, drag);
}

}  // namespace

// The inner braces end the headless game before the drawn one begins. The display opens only for
// the second.
BENCHMARK(garage) {
  {
    TestGame game;
    PrintCosts("headless", game);
  }
  TestGame game;
  const TestDisplay display(1280, 720);
  Quality::current = Quality::Of(QualityLevel::Low);
  PrintCosts("drawn on Low", game);
}
