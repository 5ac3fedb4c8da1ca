/*
 * Times the effects of a busy match twice: first with no display, then with one, where the quads
 * are also gathered and made into triangles. Each time the bare game is timed first and
 * subtracted, so it must run before the Skirmish fills the scene. Skirmish puts its lasting
 * streams into the active scene when it is built, and Fight adds the short bursts before each
 * frame. Clearing the scene therefore calls for a new Skirmish.
 */
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "objects/scene.h"
#include "picture/effects/effect_pass.h"
#include "picture/effects/quads.h"
#include "picture/particles.h"
#include "support/pictures.h"
#include "support/test_game.h"

// What a full match has going: dust at the wheels of 20 robots, hits in every frame, two explosions a second.
class Skirmish {
 public:
  Skirmish() {
    for (int i = 0; i < 80; i++)
      Scenes::Active().Add("wheel").Add<Particles>([&](Particles& dust) {
        dust.Object().local.position = PlaceOf(i);
        dust.effect = "WheelSkidParticles";
      });
  }

  // Three bursts a frame are 180 a second at 60 frames, and every thirtieth frame adds an
  // explosion. The counter has gone up by then, so at frame 30 the bursts are at place 30 and the
  // explosion at 31.
  void Fight() {
    for (const char* name : {"Hit_Terrain", "Hit_Vehicle", "MuzzleFlash_Fire"})
      Effects::Play(name, {PlaceOf(frame), Along(Up, Forward)});
    if (frame++ % 30 == 0) Effects::Play("Explosion", {PlaceOf(frame), Along(Up, Forward)});
  }

 private:
  int frame = 0;
  // Places repeat after 40 numbers, so the 80 streams stand in pairs. Number 13 lies at x -9 and z
  // 70.
  static Vector3 PlaceOf(int number) { return {number % 10 * 6.f - 27, 0, number % 8 * 8.f + 30}; }
};

BENCHMARK(effects) {
  constexpr int Frames = 300;
  TestGame game;
  const auto perFrame = [&](const std::function<void()>& work) {
    return LeastMilliseconds(4,
                             [&] {
                               for (int i = 0; i < Frames; i++) work();
                             }) /
           Frames;
  };
  const double idle = perFrame([&] { game.Run(game.frameTime); });
  Skirmish skirmish;
  const std::function<void()> play = [&] {
    skirmish.Fight();
    game.Run(game.frameTime);
  };
  std::printf("  80 streams and 180 effects a second, headless: %.4f ms a frame\n", perFrame(play) - idle);

  Scenes::Clear();
  const TestDisplay display(16, 16);
  const double empty = perFrame([&] { game.Run(game.frameTime); });
  skirmish = Skirmish();
  EffectQuads quads;
  std::vector<EffectCorner> vertices;
  std::vector<std::uint32_t> indices;
  const std::function<void()> show = [&] {
    play();
    quads.Begin({.pose = {Up * 3}}, AllLayers);
    GatherEffects(quads);
    quads.MakeTriangles(vertices, indices);
  };
  const double shown = perFrame(show) - empty;
  std::printf("  played, sorted and made into triangles: %.2f ms a frame for %zu quads\n", shown,
              quads.All().size());
}
