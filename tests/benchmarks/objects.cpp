/*
 * Measures what objects and components cost by themselves, with next to no work in them. The three
 * steps build on one another: the frames run over the objects just placed, and the removal clears
 * those same objects.
 */
#include <cstdio>

#include "base/clock.h"
#include "benchmarks/benchmark.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "support/test_game.h"

class Idle : public Component {
  MEMBERS(Idle);
  FIELD(float, weight) = 1;
};
COMPONENT(Idle);

class Turning : public Component {
  MEMBERS(Turning);
  FIELD(float, speed) = 90;

 private:
  void Update() override { Object().local.rotation = About(Up, speed * Clock::Now()); }
};
COMPONENT(Turning);

static void PlaceObjects(int count) {
  for (int i = 0; i < count; i++) {
    SceneObject& object = Scenes::Active().Add("thing");
    object.Add<Idle>();
    object.Add<Idle>();
    // Of 20000 objects 2000 get a Turning, which has an Update. The other 58000 components are
    // Idle and have none.
    if (i % 10 == 0)
      object.Add<Turning>();
    else
      object.Add<Idle>();
  }
}

BENCHMARK(objects) {
  constexpr int Objects = 20000, Frames = 60;
  EmptyGame game;
  std::printf("  placing %d objects with 3 components: %.1f ms\n", Objects,
              LeastMilliseconds(1, [] { PlaceObjects(Objects); }));
  const double frames = LeastMilliseconds(5, [&] { game.Run(Frames * game.frameTime); });
  std::printf("  a frame of them, a tenth with an update: %.3f ms\n", frames / Frames);
  // Timed once, since a second round would find the scene already empty.
  std::printf("  removing them: %.1f ms\n", LeastMilliseconds(1, Scenes::Clear));
}
