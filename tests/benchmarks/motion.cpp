/*
 * Times animation alone, on rigs made of bare objects and a graph written here as JSON. The graph
 * has to be put in place before the rigs look it up.
 */
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "motion/animator.h"
#include "motion/animator_graph.h"
#include "objects/scene.h"
#include "support/test_game.h"

BENCHMARK(motion) {
  constexpr int Rigs = 20, Bones = 12, Frames = 600;
  EmptyGame game;
  std::vector<std::string> tracks;
  // One track for each bone. Its object, b0 to b11, must match the names given to the children
  // below.
  for (int bone = 0; bone < Bones; bone++)
    tracks.push_back(Text(R"({"object": "b)", bone, R"(", "moves": "rotation", "isRelative": true,
                             "keys": [[0, [0, 0, 0]], [0.3, [20, 5, 0]], [0.7, [-20, 0, 5]], [1, [0, 0, 0]]]})"));
  // x stays at 0.3, short of the second entry at 1, so both entries have a share and the clip is
  // worked out twice.
  game.Put("animators/Spider",
           Text(R"({"numbers": {"x": 0.3}, "clips": {"Walk": {"loops": true, "tracks": [)", Join(tracks, ","),
                R"(]}},
      "layers": [{"states": [{"name": "Walk", "blendBy": ["x"], "blend": [{"clip": "Walk"}, {"clip": "Walk", "at": [1, 0]}]}]}]})"));
  for (int rig = 0; rig < Rigs; rig++) {
    SceneObject& object = Scenes::Active().Add("spider");
    for (int bone = 0; bone < Bones; bone++) object.AddChild(Text("b", bone));
    object.Add<Animator>().states = Assets::Find<AnimatorGraph>("Spider");
  }
  std::printf("  %d rigs of %d bones, blending two clips: %.3f ms a frame\n", Rigs, Bones,
              LeastMilliseconds(5, [&] { game.Run(Frames * game.frameTime); }) / Frames);
}
