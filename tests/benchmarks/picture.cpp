// Twenty robots in view on a map, from behind the first.
#include <cstdio>

#include "benchmarks/benchmark.h"
#include "benchmarks/frame_cost.h"
#include "environment/map_scene.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "picture/visual.h"
#include "support/pictures.h"
#include "support/test_game.h"

// The y of the place is a height over the ground, and x and z must have ground below them.
static Vector3 OnGround(Vector3 place) {
  return {place.x, Ground::At(place)->height + place.y, place.z};
}

static void LineUpAsInAMatch() {
  const Pose start{{-92, 0, -74}, About(Up, 45)};
  int number = 0;
  for (const Figure* robot : Scenes::AllOf<Figure>()) {
    // The first robot stands at the start, the others further and further ahead. The offset grows
    // with the distance and so keeps to a wedge: robot 1 is 10.2 away and 2 * 0.12 * 10.2 = 2.4
    // aside, robot 3 is 18.6 away and 11.2 aside.
    const float away = number ? 6 + 4.2f * number : 0, aside = (number * 7 % 11 - 5) * 0.12f * away;
    robot->Object().MoveTo({OnGround(start * Vector3{aside, 0, away}), About(Up, 45.f + number++ * 73)});
  }
  Camera& camera = *Camera::Main();
  camera.fieldOfView = 64;
  // The eye is 7.2 behind the first robot and looks at a spot 9 ahead of it. Both follow the
  // ground there.
  const Vector3 eye = OnGround(start * Vector3{1.2f, 3.3f, -7.2f});
  camera.Object().MoveTo({eye, Along(OnGround(start * Vector3{0.4f, 2.2f, 9}) - eye)});
}

// The wait makes the time that of a finished picture, not just of handing the work to the card.
static void DrawAndWait() {
  Display::Draw();
  Renderer::WaitForCard();
}

// Every fourth robot gets a lamp, five of twenty. They are turned off at the end, so that what is
// measured next is not lit by them.
static void PrintWithLamps(const std::vector<Figure*>& robots, int runs) {
  Display::WarmUp();
  const double warmUp = LeastMilliseconds(1, DrawAndWait);
  std::vector<Lamp*> lamps;
  for (size_t i = 0; i < robots.size(); i += 4) lamps.push_back(&robots[i]->Object().Add<Lamp>());
  // Taken before the repeated frames, since the cost of the first frame with lamps can be seen
  // only once.
  const double first = LeastMilliseconds(1, DrawAndWait);
  std::printf("    with %zu lamps %s; the first such frame %.0f, after %.0f to warm up\n", lamps.size(),
              FrameCost::LeastOf(runs, DrawAndWait).Told().c_str(), first, warmUp);
  for (Lamp* lamp : lamps) lamp->SetEnabled(false);
}

BENCHMARK(picture) {
  TestGame game;
  game.Load("showroom");
  game.Run(game.frameTime);
  LineUpAsInAMatch();
  const std::vector<Figure*> robots = Scenes::AllOf<Figure>();
  // Milliseconds for 1000 rounds are microseconds for one, so the result is printed as it is. No
  // display has been made yet, and nothing is drawn here.
  std::printf("  culling, and asking 20 robots whether they are seen: %.2f us\n", LeastMilliseconds(5, [&] {
                for (int frame = 0; frame < 1000; frame++) {
                  Display::Cull();
                  for (const Figure* robot : robots) robot->IsSeen();
                }
              }));

  DrawOnAllCores();
  const TestDisplay display(1280, 720);
  for (const auto& [level, runs] : {std::pair{QualityLevel::Low, 15}, {QualityLevel::Medium, 3}}) {
    Quality::current = Quality::Of(level);
    const std::string name(NameOf(level));
    // The first frame after a change of level is kept apart, as it may carry work that later
    // frames are spared.
    const double first = LeastMilliseconds(1, DrawAndWait);
    const FrameCost steady = FrameCost::LeastOf(runs, DrawAndWait);
    std::printf("  %s: %s; %d triangles in %d calls; the first frame %.0f ms\n", name.c_str(),
                steady.Told().c_str(), Renderer::triangles, Renderer::calls, first);
    PrintPasses(runs);
    Display::SavePicture(BuiltPath("pictures/match-" + name + ".png"));
    // Comes last for this level, when the picture and the passes without lamps have already been
    // recorded.
    if (level == QualityLevel::Low) PrintWithLamps(robots, runs);
  }
}

// As the showroom opens: close to the robots, which fill much of the picture.
BENCHMARK(showroom_picture) {
  constexpr int Runs = 15;
  TestGame game;
  game.Load("showroom");
  game.Run(1);
  DrawOnAllCores();
  const TestDisplay display(1280, 720);
  Quality::current = Quality::Of(QualityLevel::Low);
  // Another frame of the game, now that display and quality are set, so that the measuring does
  // not begin with the change itself.
  game.Run(game.frameTime);
  std::printf("  Low: %s\n", FrameCost::LeastOf(Runs, DrawAndWait).Told().c_str());
  PrintPasses(Runs);
}

BENCHMARK(combining) {
  TestGame game;
  game.Load("showroom");
  game.Run(game.frameTime);
  LineUpAsInAMatch();
  const TestDisplay display(1280, 720);
  Quality::current = Quality::Of(QualityLevel::Low);
  for (const bool combines : {false, true}) {
    // Set on all robots before the frames are timed. The least of 15 leaves out a slow first frame
    // in which pieces are put together.
    for (Figure* robot : Scenes::AllOf<Figure>()) robot->combinesPieces = combines;
    const double frame = LeastMilliseconds(15, DrawAndWait);
    std::printf("  %s: %.1f ms a frame, %d calls\n", combines ? "combined" : "piece by piece", frame,
                Renderer::calls);
  }
}

// Of the drivers' views from the free spawns, the one that shows the most triangles.
static Pose MostOpenView(Camera& camera) {
  // Draws the view from each free spawn and keeps the one with the most triangles, the earlier one
  // if two are equal. Without spawns it is a default Pose. The camera is left at the last spawn
  // tried, so the caller has to move it to the result.
  Pose fullest;
  int most = 0;
  for (const Pose& spawn : MapScene::Current()->FreeSpawns()) {
    // The offset is in the spawn's own directions: 4 up from it and tipped by 8 degrees.
    const Pose eye = spawn * Pose{Up * 4, About(Right, 8)};
    camera.Object().MoveTo(eye);
    DrawAndWait();
    if (Renderer::triangles > most) std::tie(most, fullest) = std::pair(Renderer::triangles, eye);
  }
  return fullest;
}

BENCHMARK(map_picture) {
  constexpr int Runs = 15;
  TestGame game;
  const TestDisplay display(1280, 720);
  Quality::current = Quality::Of(QualityLevel::Low);
  // Timed once and through to the wait, so loading, the first frame and the card's work are all in
  // it.
  std::printf("  NEWMARS up to its first picture: %.0f ms\n", LeastMilliseconds(1, [&] {
                game.Load("NEWMARS");
                game.Run(game.frameTime);
                Renderer::WaitForCard();
              }));
  std::printf("  its picture from above: %.0f ms\n", LeastMilliseconds(1, [] {
                MapScene::Current()->PictureFromAbove();
                Renderer::WaitForCard();
              }));

  Camera& camera = *Camera::Main();
  camera.Object().MoveTo(MostOpenView(camera));
  // Three steps that can be compared: default values without bloom, the map camera's own grading
  // without bloom and motion blur, and that same grading with both at full. The second against the
  // third shows what the two effects cost.
  Grading asPlayed = camera.grading, plain{.bloom = 0};
  asPlayed.bloom = asPlayed.motionBlur = 0;
  Grading withEffects = asPlayed;
  withEffects.bloom = withEffects.motionBlur = 1;
  for (const auto& [name, grading] :
       {std::pair{"ungraded", plain}, {"graded", asPlayed}, {"with bloom and motion blur", withEffects}}) {
    camera.grading = grading;
    const double frame = LeastMilliseconds(Runs, DrawAndWait);
    std::printf("  most open view, %s: %.1f ms a frame, %d triangles\n", name, frame, Renderer::triangles);
    PrintPasses(Runs);
  }
}
