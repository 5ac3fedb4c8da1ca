// What all that is drawn over the view costs in a brawl of 20.
#include <cstdio>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "benchmarks/frame_cost.h"
#include "camera/car_smooth_follow.h"
#include "hud/hud.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "room/players.h"
#include "support/brawl.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "weapons/guns/car_gun.h"
#include "widgets/canvas.h"
#include "widgets/draw/interface_painter.h"

namespace {
// A single call may be too short to time well, so a round makes many and the fastest of seven
// rounds is divided by their number. With 50 times, the work is done 350 times.
double EachOf(int times, const std::function<void()>& work) {
  return LeastMilliseconds(7,
                           [&] {
                             for (int i = 0; i < times; i++) work();
                           }) /
         times;
}
}  // namespace

BENCHMARK(over_view) {
  Brawl brawl({1280, 720}, DeviceKind::Desktop, 19);
  brawl.Fight();
  const TestDisplay display(1280, 720);  // only now, which spares drawing all that went before
  brawl.Enlarge();
  InterfacePainter painter;
  std::printf("  placing what lies over the view: %.3f ms\n",
              EachOf(50, [] { CarSmoothFollow::viewPlaced.Raise(); }));
  std::printf("  laying out the whole HUD: %.3f ms\n", EachOf(50, Canvas::LayOutAll));
  // Painted before the line is printed, as the counts of triangles and batches are read from the
  // painter afterwards.
  const double painting = EachOf(50, [&] { painter.PaintAllShown(); });
  std::printf("  painting it as %zu triangles in %zu draw calls: %.3f ms\n", painter.indices.size() / 3,
              painter.batches.size(), painting);

  // Raises just the event for the interface, so the world behind it is not drawn again. The wait
  // brings the card's share into the time.
  const auto drawing = [] {
    return EachOf(10, [] {
      Display::drawingInterface.Raise();
      Renderer::WaitForCard();
    });
  };
  Display::SavePicture(BuiltPath("pictures/over_view.png"));
  const double hurt = drawing();
  CarSmoothFollow::dirtThrown.Raise(3, 1);
  // A frame has to pass between throwing the dirt and measuring it, so that the effect can appear.
  brawl.RunFrame();
  Display::SavePicture(BuiltPath("pictures/over_view_dirty.png"));
  const double dirty = drawing();
  // With the HUD off, this drawing is the base that both figures below subtract, which takes out
  // the wait and whatever else answers the event.
  HUD::Instance->Object().SetActive(false);
  Canvas::LayOutAll();
  const double without = drawing();
  std::printf("  drawing it at 1280 x 720 with the red rim, and all that the driver does: %.2f ms\n",
              hurt - without);
  std::printf("  and with dirt on the lens: %.2f ms\n", dirty - without);
}

// Whole frames, with the rules and the HUD, while all twenty fire. The first slow ones are
// shaders that were made too late.
BENCHMARK(fight_picture) {
  constexpr int Frames = 90;
  Brawl brawl({1280, 720}, DeviceKind::Desktop, 19);
  brawl.OpenFire();
  DrawOnAllCores();
  const TestDisplay display(1280, 720);
  Quality::current = Quality::Of(QualityLevel::Low);
  Display::WarmUp();
  // The warm-up is taken as a single cost and kept apart from the frames that are counted later.
  std::printf("  warming up: %s\n", FrameCost::Of([&] { brawl.Enlarge(); }).Told().c_str());
  int shots = 0;
  const Trackable listener;
  CarGun::fired.Subscribe(listener, [&](const CarGun&, const GunShot&) { shots++; });
  std::vector<FrameCost> frames;
  for (int frame = 0; frame < Frames; frame++) {
    // At frame 30 an enemy is destroyed, so that the measured frames include what follows from it.
    // The picture at frame 45 is taken after that.
    if (frame == Frames / 3) {
      Brawl::Enemy().health = 1;
      Destroy(Brawl::Enemy(), Brawl::Me());
    }
    // Frames are kept one by one and not reduced to the least, because the slow ones are what is
    // looked for. Saving the picture stays outside the measured span.
    frames.push_back(FrameCost::Of([&] {
      brawl.RunFrame();
      Renderer::WaitForCard();
    }));
    if (frame == Frames / 2) Display::SavePicture(BuiltPath("pictures/fight.png"));
  }
  // Sorted from fast to slow by the wall clock, which the places read below rely on: of 90 frames,
  // 45 is the middle, 81 has nine tenths before it and the last is the worst. The order in time is
  // lost here.
  std::ranges::sort(frames, {}, &FrameCost::wall);
  std::printf("  %d shots in %d frames\n", shots, Frames);
  std::printf("  the middle frame: %s\n", frames[Frames / 2].Told().c_str());
  std::printf("  nine in ten are under: %s\n", frames[Frames * 9 / 10].Told().c_str());
  std::printf("  the worst: %s\n", frames.back().Told().c_str());
  PrintPasses(15);
}
