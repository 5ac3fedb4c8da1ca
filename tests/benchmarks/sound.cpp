/*
 * Measures what share of a core 64 engine sounds take while the game runs: first without a device,
 * then mixed by a recorder, then with reverb and echo on top. The same sources play throughout, so
 * the figures can be compared.
 */
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "objects/scene.h"
#include "sound/listener.h"
#include "sound/mixer.h"
#include "sound/sound_source.h"
#include "support/recorder.h"
#include "support/test_game.h"

// Engines all around, muffled by their distance as other robots are.
static void PlaceEngines(int count) {
  for (int i = 0; i < count; i++) {
    const float distance = 10 + 4.f * i;
    SceneObject& object = Scenes::Active().Add("engine");
    // Each engine stands 37 degrees further round and 4 further out: engine 2 is at 74 degrees and
    // 18 away.
    object.local.position = About(Up, 37.f * i) * Forward * distance;
    SoundSource& source = object.Add<SoundSource>();
    source.sound = Sound::Named(i % 2 ? "engine_light" : "engine_heavy");
    source.group = i % 4 ? SoundGroup::World : SoundGroup::Loud;
    source.pitch = 0.8f + 0.01f * i;
    // The low-pass limit falls from 21550 at distance 10 to 10210 at 262, the last engine.
    source.lowPass = 22000 - 45 * distance;
    source.highPass = distance / 2;
    source.Play();
  }
}

BENCHMARK(sound) {
  constexpr float Seconds = 2;
  TestGame game;
  Listener& listener = Scenes::Active().Add("ears").Add<Listener>();
  PlaceEngines(64);
  const auto print = [](const char* what, const std::function<void()>& work) {
    // 40 ms of work for 2 seconds of game are 20 ms a second, or 2 %.
    std::printf("  64 sources %s: %.3f %% of a core\n", what, LeastMilliseconds(7, work) / Seconds / 10);
  };
  print("without a device", [&] { game.Run(Seconds); });
  // Created after the first measurement, which has to run without it.
  Recorder recorder(game);
  print("mixed", [&] { recorder.Record(Seconds); });
  listener.reverb = Reverb::Quarry;
  Mixer::loudEcho.wetMix = 0.25f;
  print("with reverb and echo", [&] { recorder.Record(Seconds); });
}
