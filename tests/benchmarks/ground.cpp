// With PICTURES=folder, ground_views draws the ground of every map as drivers see it, from places that stay
// the same. What the ground costs there is printed.
#include <cstdio>
#include <cstdlib>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "benchmarks/frame_cost.h"
#include "environment/light_shafts.h"
#include "environment/map_scene.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "support/pictures.h"
#include "support/test_game.h"

namespace {
// On the first base's way out, beside a road, and on a slope looking back over the map.
std::vector<Pose> EyesOn(const MapScene& map) {
  // The place's own height is dropped and the ground's put in its stead. Ground::At is read
  // without a test, so a place given here must have ground under it.
  const auto above = [](Vector3 place, float height) {
    return Up * (Ground::At(place)->height + height) + OnPlane(place, Up);
  };
  std::vector<Pose> eyes;
  // Eye and goal both follow the ground, the goal 1 above it, so a view keeps its sense when the
  // ground between them rises or falls.
  const auto look = [&](Vector3 place, float height, Vector3 goal) {
    const Vector3 eye = above(place, height);
    eyes.push_back({eye, Along(above(goal, 1) - eye)});
  };
  const Pose base = map.TeamSpawns(0).front();
  // The goal is 30 ahead in the base's own directions, so the view turns with the base. front()
  // needs at least one spawn of team 0.
  look(base.position, 3, base * Vector3{0, 0, 30});
  const auto& points = map.Places().points;
  // Points that a map lacks, or that have no spawns, are passed over, so a map yields one to four
  // eyes. Point 1 is seen from 9 up, the others from 2.4.
  for (const size_t point : {0, 1, 2})
    if (point < points.size() && !points[point].spawns.empty())
      look(points[point].spawns[0], point == 1 ? 9 : 2.4f, points[point].place);
  return eyes;
}

std::vector<std::string> MatchMaps() {
  std::vector<std::string> maps;
  // Not named again, but it has to live while the landscapes are listed and looked up.
  const TestGame game;
  for (const std::string& name : Landscape::Names())
    if (Scenes::Exists(name) && !Assets::Find<Landscape>(name)->places.spawns.empty()) maps.push_back(name);
  return maps;
}

// With what grows there, which takes some frames.
void StandAt(TestGame& game, const Pose& eye) {
  // Run takes seconds, so the count of frames is turned into time.
  constexpr int Frames = 30;
  Camera::Main()->Object().MoveTo(eye);
  game.Run(Frames * game.frameTime);
}

// Leaves the quality at the given level. The loop over the maps sets Low again before it measures
// the next one.
void Shoot(TestGame& game, const std::string& name, QualityLevel level, const char* folder) {
  Quality::current = Quality::Of(level);
  // Counts along the order of EyesOn, so the same number means the same place in pictures of both
  // levels, as in folder/NEWMARS-Low-0.png if the level is so named.
  int number = 0;
  for (const Pose& eye : EyesOn(*MapScene::Current())) {
    StandAt(game, eye);
    Display::SavePicture(Text(folder, "/", name, "-", NameOf(level), "-", number++, ".png"));
  }
}
}  // namespace

BENCHMARK(ground_views) {
  const char* folder = std::getenv("PICTURES");
  const char* only = std::getenv("MAPS");
  // MAPS is a list with commas, such as MAPS=NEWMARS,Leviathan, and takes the place of what
  // MatchMaps would choose.
  for (const std::string& name : only ? Split(only, ",") : MatchMaps()) {
    TestGame game;
    const TestDisplay display(1280, 720);
    Quality::current = Quality::Of(QualityLevel::Low);
    // The span runs on through one frame and the wait for the card, so it ends with a finished
    // picture and not with the load alone.
    std::printf("  %-10s loads in %.0f ms\n", name.c_str(), LeastMilliseconds(1, [&] {
                  game.Load(name);
                  game.Run(game.frameTime);
                  Renderer::WaitForCard();
                }));
    SceneObject& object = Scenes::Active().Add("Eye");
    object.Add<Camera>([](Camera& camera) { camera.depth = 1000; });
    object.Add<LightShafts>();
    const auto eyes = EyesOn(*MapScene::Current());
    for (const Pose& eye : eyes) {
      Camera::Main()->Object().MoveTo(eye);
      // No game time passes between the move and this draw, so the frame carries what the new
      // place needs at once. StandAt then lets it settle before the steady cost is taken.
      const FrameCost leap = FrameCost::Of([] {
        Display::Draw();
        Renderer::WaitForCard();
      });
      StandAt(game, eye);
      std::printf("    after a leap: %.1f ms on all threads; then %s\n", leap.allThreads,
                  FrameCost::LeastOf(6,
                                     [] {
                                       Display::Draw();
                                       Renderer::WaitForCard();
                                     })
                      .Told()
                      .c_str());
    }
    PrintPasses(6);
    if (!folder) continue;
    // Pictures come last, after the costs of this map have been printed, so that saving them and
    // drawing at High stay out of the figures.
    for (const QualityLevel level : {QualityLevel::Low, QualityLevel::High}) Shoot(game, name, level, folder);
  }
}

// What a leap of the camera costs its first frames, as at a respawn. In a window, so under xvfb-run:
// elsewhere all that is new is painted in the first of them.
BENCHMARK(ground_leaps) {
  constexpr int Leaps = 8, Frames = 8;
  TestGame game;
  Display::OpenWindow();
  const TestDisplay display(640, 360);
  Quality::current = Quality::Of(QualityLevel::Low);
  game.Load("NEWMARS");
  Scenes::Active().Add("Eye").Add<Camera>([](Camera& camera) { camera.depth = 1000; });
  const Trackable listener;
  // The cost of the latest ground pass, and the reading taken when the pass before it ended.
  FrameCost ground, before;
  // A pass costs what was spent since the previous one was done, so the mark must move on at every
  // pass, not just at the one looked for. The name is compared as a string_view because two char
  // pointers would compare addresses.
  Renderer::passDone.Subscribe(listener, [&](const char* pass) {
    const FrameCost now = FrameCost::Now();
    if (pass == std::string_view("new ground")) ground = now.Since(before);
    before = now;
  });
  const auto eyes = EyesOn(*MapScene::Current());
  // One least cost for each frame after a leap, empty until the first leap fills it.
  std::vector<std::optional<FrameCost>> least(Frames);
  for (int leap = 0; leap < Leaps; leap++) {
    // The camera settles at the next eye and then jumps back to this one. With four eyes, leap 3
    // settles at eye 0 and jumps to eye 3, and eight leaps reach each eye twice.
    StandAt(game, eyes[(leap + 1) % eyes.size()]);
    Camera::Main()->Object().MoveTo(eyes[leap % eyes.size()]);
    // Frame 0 is compared with the frame 0 of other leaps, and so on, which keeps the course of
    // the cost after a leap visible.
    for (std::optional<FrameCost>& known : least) {
      game.Run(game.frameTime);
      known = known ? known->Least(ground) : ground;
    }
  }
  for (int frame = 0; frame < Frames; frame++)
    std::printf("  frame %d: new ground takes %s\n", frame, least[frame]->Told().c_str());
}
