/*
 * Draws one crowded scene and compares the whole picture with a stored reference. The scene text
 * supplies ground, shapes, lamp, ribbon and lasting effects, and the test adds decals, tracks and
 * an explosion in code. Since effects change with time, the picture depends on the frame time and
 * on the exact order and length of the runs.
 */
#include <doctest/doctest.h>

#include "objects/scene.h"
#include "picture/decals.h"
#include "picture/particles.h"
#include "picture/ribbons.h"
#include "support/pictures.h"
#include "support/test_game.h"

// The camera looks down by 19 degrees from a height of 4.5, so its middle line meets height 0
// about 13 units ahead, near z = 4 and amid the objects.
static constexpr const char* Gallery = R"({"objects": [
  {"name": "Ground", "components": [{"Ground": {"map": "TestField"}}]},
  {"name": "Camera", "position": [0, 4.5, -9], "rotation": [19, 0, 0], "components": [{"Camera": {}}]},
  {"position": [-4.5, 0, 2], "rotation": [0, 140, 0], "components": [
    {"Visual": {"shape": "body_standard_v2", "coat": {"paint": "earth"}}}]},
  {"position": [4.5, 0, 2], "rotation": [0, 220, 0], "components": [
    {"Visual": {"shape": "body_zovoze_mini", "coat": {"paint": "alien"}}}]},
  {"position": [4.5, 1, 2], "rotation": [-90, 0, 0], "components": [{"Particles": {"effect": "ForceField"}}]},
  {"position": [-7, 0, 9], "rotation": [0, 60, 0], "components": [{"Visual": {"shape": "body_btr_wreck"}}]},
  {"position": [-7, 1, 9], "rotation": [-90, 0, 0], "components": [{"Particles": {"effect": "WreckFire"}}]},
  {"position": [-4, 1, -2], "components": [{"Lamp": {"color": "#40a0ff", "brightness": 4, "range": 5}}]},
  {"components": [{"LineRibbon": {"points": [[-3.5, 1.4, 1], [2.4, 1.4, 2]], "width": 0.15,
                                  "colors": [[0, "#ff4010"], [1, "#ffe040"]]}}]}
]})";

TEST_CASE("Lights, materials, particles and decals look as they did") {
  TestGame game;
  const TestDisplay display(640, 360);
  game.frameTime = .1f;
  game.Put("scenes/gallery", Gallery);
  game.Load("gallery");
  Decals& decals = Scenes::Active().Add("marks").Add<Decals>();
  decals.Add({3, .03f, -2.5f}, 4, 8, Up);
  decals.Add({1, .03f, -4}, 1.2f, 0, Up);
  // Consecutive pieces share an edge, which keeps the track free of gaps. The square of i bends
  // it: from i = 0 to 16 it runs from z = -5 to 3 and drifts 1.5 to the right.
  const auto edge = [](float x, int i) {
    const Vector3 middle{x + i * i * .006f, .02f, i * .5f - 5};
    return TrackEdge{
        middle - Right * .25f, middle + Right * .25f, {.05f, .02f, .012f, .8f}, static_cast<float>(i)};
  };
  for (const float x : {-2.f, -.6f})
    for (int i = 0; i < 16; i++) decals.AddTrack(edge(x, i), edge(x, i + 1));
  // Ten steps of .1 let the lasting effects build up first. The explosion then gets only three
  // steps, so that it is caught in the middle of its course.
  game.Run(1);
  Effects::Play("Explosion", {{9, 0, 20}, Along(Up, Forward)});
  game.Run(.3f);
  CHECK(DifferenceFromReference("gallery") < .01f);
}
