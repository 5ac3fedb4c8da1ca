/*
 * Draws small scenes with the real renderer and judges the pixels that come back, often by
 * comparing two snapshots between which one thing has changed. Studio sets up a plain black
 * picture, a camera at the origin and a log watcher that fails the test on errors. Shoot() runs
 * one frame and reads it; where a test gives drawing commands, it calls Display::Draw() itself
 * before the next frame. Renderer::calls is read right after a picture, since the next one
 * replaces it. Quality::current outlives a test, so Studio sets it anew each time.
 */
#include <doctest/doctest.h>

#include <ranges>

#include "base/files.h"
#include "base/log.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/commands.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/particles.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "picture/visual.h"
#include "support/pictures.h"
#include "support/test_game.h"

namespace {
int Brightness(Snapshot::Pixel pixel) {
  return (pixel.r + pixel.g + pixel.b) / 3;
}

// A camera at the origin before a black background, and nothing that a test didn't put there.
struct Studio : TestGame, Trackable {
  // display and camera are made before this body runs, as members are, so the camera can be set up
  // here. Bloom and dark corners are off because both would change the colours that tests read at
  // single pixels.
  Studio() {
    Quality::current = Quality::Of(QualityLevel::Medium);
    camera.background = Color{0, 0, 0};
    camera.grading.bloom = camera.grading.darkCorners = 0;
    Log::written.Subscribe(*this, [](LogLevel level, const std::string& line) {
      if (level == LogLevel::Error || line.find("OpenGL") != line.npos) FAIL_CHECK(line);
    });
  }

  // The colour goes into the pane's own values, which win over its material and the shared ones.
  // Size scales a quad of 1 by 1 around its middle, so {2, 2, 1} reaches 1 to each side.
  MeshVisual& AddPane(Vector3 place, Vector3 size, Color color) {
    SceneObject& object = Scenes::Active().Add("Pane");
    object.MoveTo(place);
    object.localScale = size;
    MeshVisual& pane = object.Add<MeshVisual>();
    pane.mesh = Assets::Find<Mesh>("Quad");
    pane.material = std::make_shared<Material>();
    pane.values["color"] = color;
    return pane;
  }

  Snapshot Shoot() {
    Run(frameTime);
    return Display::Read();
  }

  // The pixel is worked out before the frame is drawn, so the place must lie in the picture and
  // the camera must already stand where it is wanted.
  Snapshot::Pixel SeenAt(Vector3 place) {
    const Vector3 pixel = camera.ToScreen(place);
    return Shoot().At(int(pixel.x), int(pixel.y));
  }

  TestDisplay display{96, 64};
  Camera& camera = Scenes::Active().Add("Camera").Add<Camera>();
};

// Checks ask for more than 150, though half of 255 is 128: values are brightened by a curve on
// their way to the screen.
constexpr Color Red{0.5f, 0, 0}, Green{0, 0.5f, 0};
}  // namespace

TEST_CASE_FIXTURE(Studio, "lamps, coats, outlines and the materials of meshes look as they did") {
  Put("scenes/Gallery", *ReadFile(SourcePath("tests/platform/picture/coats_and_meshes.json")));
  Load("Gallery");
  Display::Resize(480, 240);
  Shoot();
  CHECK(DifferenceFromReference("coats_and_meshes") < 0.005f);
}

TEST_CASE_FIXTURE(Studio,
                  "a thing is drawn where the camera says, at any render scale, and only on its layers") {
  const Vector3 place{3, 1.5f, 8};
  AddPane(place, {1, 1, 1}, Red).Object().layer = Layers::Number("Effect");
  camera.Object().TurnTo(Euler({5, 10, 30}));
  for (const auto& [scale, flatSize] : {std::pair{1.f, 0.f}, {0.5f, 0}, {2, 0}, {0, 0}, {1, 4}}) {
    INFO(scale, " ", flatSize);
    Quality::current.renderScale = scale;
    camera.flatSize = flatSize;
    CHECK(SeenAt(place).r > 150);
    // The pane reaches 0.5 up from its middle, so one unit up is background at any scale.
    CHECK(SeenAt(place + Up).r == 0);
  }
  camera.hiddenLayers = {"Effect"};
  CHECK(SeenAt(place).r == 0);
}

TEST_CASE_FIXTURE(
    Studio, "a mesh takes its own values, else its material's, else the shared ones, and no other mesh's") {
  const Vector3 left{-2, 0, 5}, right{2, 0, 6};
  AddPane(left, {2, 2, 1}, Red);
  MeshVisual& plain = AddPane(right, {2, 2, 1}, {});
  // AddPane has set a colour; without it the lookup can fall through to the material and the
  // shared values.
  plain.values.clear();
  CHECK(SeenAt(right).b > 200);
  SharedValues::Set("color", Color{0, 0, 0.5f});
  CHECK(SeenAt(right).r == 0);
  CHECK(SeenAt(left).b == 0);
  plain.material = std::make_shared<Material>(Material{.values = {{"color", Green}}});
  CHECK(SeenAt(right).b == 0);
  CHECK(SeenAt(right).g > 150);
}

TEST_CASE_FIXTURE(Studio, "commands are drawn for one frame") {
  const Placement place{{{0, -1, 6}}};
  const auto order = [&] {
    Commands::DrawShapes(Assets::Find<Model>("body_standard"), std::span(&place, 1));
  };
  const Snapshot empty = Shoot();
  order();
  // Draw() draws without running the game on, so the orders of this frame are still there to be
  // seen.
  Display::Draw();
  CHECK(ShareThatDiffers(Display::Read(), empty) > 0.02f);
  Run(frameTime);
  Commands::DrawMesh(Assets::Find<Mesh>("Cube"), std::make_shared<Material>(), {{{0, 2, 6}}},
                     {{"color", Red}});
  Display::Draw();
  CHECK(Display::Read().At(48, 50).r > 150);
  CHECK(ShareThatDiffers(Shoot(), empty) == 0);
}

TEST_CASE_FIXTURE(Studio, "copies of a shape share calls, and each looks as it does alone") {
  // Shadows would need calls of their own and spoil the count.
  Quality::current.shadowDistance = 0;
  const Asset<Model> crate = Assets::Find<Model>("crate");
  std::vector<Placement> places;
  // The first in each row of ten is mirrored: 10 mirrored and 90 plain. A call takes up to 64
  // copies, so the plain ones need two, and the mirrored ones can't join them.
  for (int i = 0; i < 100; i++)
    places.push_back({{{float(i % 10) * 3 - 14, float(i / 10) * 3 - 14, 30}}, {i % 10 ? 1.f : -1.f, 1, 1}});
  Commands::DrawShapes(crate, places);
  Display::Draw();
  const Snapshot together = Display::Read();
  CHECK(Renderer::calls == 3);  // 64, 26, and the mirrored ones

  Run(frameTime);
  // The rim grows by a millionth for each copy: too little to see, about 0.0001 at most, but
  // enough to keep two copies from sharing a call.
  for (float nuance = 0; const Placement& place : places)
    Commands::DrawShapes(crate, std::span(&place, 1), {.rim = nuance += 1e-6f});
  Display::Draw();
  CHECK(Renderer::calls == 100);
  CHECK(ShareThatDiffers(Display::Read(), together) == 0);
}

TEST_CASE_FIXTURE(Studio, "instanced meshes share calls, but none reaches past what stands between them") {
  constexpr int Panes = 9, Between = 4;
  const auto film = std::make_shared<Material>(Material{.blending = Blending::Cover});
  std::vector<MeshVisual*> panes;
  for (int i = 0; i < Panes; i++) {
    const Color color = i == Between ? Color{0, .5f, 0, .5f} : Color{.5f, 0, 0, .5f};
    // Pane 0 is the farthest, at 9, and pane 8 the nearest, at 5. See-through panes must be laid
    // from far to near, so the green one splits the red ones into 0 to 3 and 5 to 8: three calls
    // with its own.
    panes.push_back(&AddPane({float(i) / 2 - 2, 0, 9 - float(i) / 2}, {2, 2, 1}, color));
    panes.back()->material = film;
  }
  const Snapshot apart = Shoot();
  CHECK(Renderer::calls == Panes);
  for (MeshVisual* pane : panes) pane->isInstanced = true;
  CHECK(ShareThatDiffers(Shoot(), apart) == 0);
  CHECK(Renderer::calls == 3);
}

TEST_CASE_FIXTURE(Studio, "no hole shows in the ground, whichever way a map draws it, also after a leap") {
  camera.background = Color{0, 1, 0};
  for (const char* map : {"Needles", "NEWWINTER"}) {
    Ground& ground = LayGround(map);
    ground.drawInstanced = ground.map->name == "Needles";
    for (int look = 0; look < 5; look++) {
      Quality::current = Quality::Of(look % 3 ? QualityLevel::Low : QualityLevel::High);
      const Vector3 place = About(Up, float(look) * 77) * Forward * (30 + float(look) * 60);
      const Vector3 eye = place + Up * (ground.map->HeightAt(place) + 25);
      // It looks about 50 degrees down from 25 above the ground, so that ground should fill the
      // picture and pure green can only be background.
      camera.Object().MoveTo({eye, Along(About(Up, float(look) * 50) * Vector3{0, -1.2f, 1})});
      const Snapshot seen = Shoot();
      INFO(map, " ", look);
      CHECK(std::ranges::none_of(seen.pixels,
                                 [](Snapshot::Pixel pixel) { return pixel.g > 200 && pixel.r < 60; }));
    }
    // The leap comes last, so the next map is laid while the camera is still far out, and its
    // first look leaps back.
    camera.Object().MoveTo(Vector3{1e6f, 50, -1e6f});
    Shoot();
    ground.Object().Discard();
    Run(frameTime);
  }
}

TEST_CASE_FIXTURE(Studio, "grass is as dark as the hollow that it grows in") {
  const Landscape& map = *LayGround("NEWWINTER").map;
  const GroundPicture picture = map.Picture();
  const auto lightOf = [&](int pixel) { return picture.shape[size_t(pixel) * 4 + 2]; };
  // The result is iterators into a view that is already gone, which is allowed, as iota's
  // iterators carry their value themselves.
  const auto [darkest, lightest] =
      std::ranges::minmax_element(std::views::iota(0, picture.size * picture.size), {}, lightOf);
  camera.farthest = 20;
  const auto brightnessAt = [&](int pixel) {
    // From a pixel's middle to the map's units: pixel 0 of 4 on a map of 100 gives (0.125 - 0.5) *
    // 100 = -37.5.
    const auto way = [&](int at) { return ((float(at) + .5f) / float(picture.size) - .5f) * map.grid.size; };
    const Vector3 above{way(pixel % picture.size), 500, way(pixel / picture.size)};  // nothing else differs
    const Placement tuft{{above}, {6, 6, 6}};
    camera.Object().MoveTo(tuft.pose.position + Vector3{0, 1, -6});
    Run(frameTime);
    // Ordered after the frame has run, since an order holds for one frame only.
    Commands::DrawShapes(Assets::Find<Model>("tuft"), {&tuft, 1});
    Display::Draw();
    int sum = 0;
    for (const Snapshot::Pixel seen : Display::Read().pixels) sum += Brightness(seen);
    return sum;
  };
  const int inSun = brightnessAt(*lightest);
  CHECK(inSun > 0);
  CHECK(float(brightnessAt(*darkest)) < float(inSun) * .9f);
}

TEST_CASE_FIXTURE(Studio, "smoke thins out towards a wall, but not on Low, and what lies on one doesn't") {
  Put("effects", R"(
      effect fog {
        burst n=1 hides sprite=smoke size=1 stays
      }
      effect stain {
        burst n=1 flat sprite=smoke size=1 stays
      })");
  Particles& cloud = Scenes::Active().Add("Cloud").Add<Particles>([](Particles& fog) {
    fog.effect = "fog";
    fog.isOnFloor = false;
    fog.Object().MoveTo(Forward * 6);
  });
  MeshVisual& wall = AddPane({}, {40, 40, 1}, Red);
  const auto smokeBefore = [&](float gap, QualityLevel level) {
    Quality::current = Quality::Of(level);
    wall.Object().MoveTo(Forward * (6 + gap));  // smoke is drawn a little nearer than it is
    // Green measures the smoke alone, as the red wall has none.
    return int(Shoot().At(48, 32).g);
  };
  // The wall is 3 behind the smoke here, too far to thin it, so this is the measure for the rest.
  const int thick = smokeBefore(3, QualityLevel::Medium);
  CHECK(thick > 30);
  CHECK(smokeBefore(-.3f, QualityLevel::Medium) < thick / 2);
  CHECK(smokeBefore(-.3f, QualityLevel::High) < thick / 2);
  CHECK(smokeBefore(-.3f, QualityLevel::Low) > thick / 2);
  cloud.Clear();
  cloud.effect = "stain";
  cloud.Play();
  CHECK(smokeBefore(.1f, QualityLevel::Medium) > thick / 2);
}

TEST_CASE_FIXTURE(Studio, "ground takes its colours from another picture of the map, if it has one") {
  const auto picture = Texture::Blank(2, 2);
  // The first row is red and green, the second blue and black. Both looks go to negative z, where
  // the first row lies, a quarter of the map aside, which is the middle of a pixel.
  picture->pixels = {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 0, 0, 0, 255};
  Ground& ground = LayGround("TestField");
  ground.basemap = picture;
  const auto seenAt = [&](Vector3 place) {
    camera.Object().MoveTo({place + Up * (ground.map->HeightAt(place) + 20), Along(-Up, Forward)});
    return Shoot().At(48, 32);
  };
  const float aside = ground.map->grid.size / 4;
  const Snapshot::Pixel left = seenAt({-aside, 0, -aside}), right = seenAt({aside, 0, -aside});
  CHECK(left.r > left.g + 60);
  CHECK(right.g > right.r + 60);
}

TEST_CASE_FIXTURE(Studio, "the shadow that a thing leaves to the map is its own, and goes with it") {
  Display::Resize(240, 160);
  Ground& ground = LayGround("TestField");
  const Vector3 place = Up * ground.map->HeightAt({});
  camera.Object().MoveTo({place + Vector3{0, 7, -7}, Euler({45, 0, 0})});
  const Snapshot empty = Shoot();
  std::vector<Visual*> things;
  for (const float aside : {-2.f, 2.f}) {
    things.push_back(&Visual::Place("crate", Scenes::Active().Add("Thing")));
    things.back()->Object().MoveTo(place + Right * aside);
  }
  const Snapshot both = Shoot();
  CHECK(ShareThatDiffers(both, empty) > 0.02f);
  // From here the map holds the shadows, and the picture must stay nearly the same; a thing that
  // is switched off still has to take its shadow along.
  for (Visual* thing : things) thing->LeaveShadowToMap();
  CHECK(ShareThatDiffers(Shoot(), both) < 0.001f);
  things[0]->SetEnabled(false);
  const Snapshot one = Shoot();
  CHECK(ShareThatDiffers(one, both) > 0.01f);
  things[0]->SetEnabled(true);
  CHECK(ShareThatDiffers(Shoot(), both) < 0.001f);
  for (Visual* thing : things) thing->SetEnabled(false);
  CHECK(ShareThatDiffers(Shoot(), empty) == 0);
}

TEST_CASE_FIXTURE(Studio, "shadows look the same however the camera came to them") {
  Display::Resize(240, 160);
  Ground& ground = LayGround("MarsBase");
  const auto lookFrom = [&](Vector3 place) {
    place.y = ground.map->HeightAt(place) + 14;
    camera.Object().MoveTo({place, Euler({50, 30, 0})});
    return Shoot();
  };
  // Round the yard, where much stands about.
  for (int stop = 1; stop <= 6; stop++) {
    Snapshot driven;
    Vector3 place;
    for (int step = 0; step < 6; step++) {
      // Steps of 9 degrees on a circle of 55. The first stop begins at 54 degrees and each later
      // one 9 after the last step, so it is one long drive.
      place = About(Up, float(stop * 6 + step) * 9) * Forward * 55;
      driven = lookFrom(place);
    }
    // One frame with shadows of another size leaves nothing to reuse from the drive, so the next
    // look at the same place draws them from scratch.
    const int pixels = std::exchange(Quality::current.shadowPixels, 500);
    lookFrom(place);
    Quality::current.shadowPixels = pixels;
    CHECK(ShareThatDiffers(lookFrom(place), driven) < 0.002f);
  }
}

TEST_CASE_FIXTURE(Studio, "a combined figure takes few calls and looks the same, whatever its pieces do") {
  constexpr int FramesToJoin = 8;
  Display::Resize(240, 160);
  SceneObject& robot = Scenes::Active().Add("Robot");
  robot.MoveTo({{0, -1.5f, 7}, About(Up, 140)});
  Figure& figure = robot.Add<Figure>();
  std::vector<SceneObject*> parts;
  for (const char* shape :
       {"body_standard", "weapon_minigun", "weapon_minigun", "movement_helicopter_human"}) {
    Visual& visual = Visual::Place(shape, robot);
    REQUIRE(visual.shape);
    visual.Unfold();
    visual.Object().local.position = {1.5f - float(parts.size()), float(parts.size()) / 2, 0};
    parts.push_back(&visual.Object());
  }
  // takesFrames tells that a change breaks the joined figure up: the first picture then takes more
  // than 3 calls, until the pieces are joined again within FramesToJoin frames.
  struct Change {
    std::string name;
    bool takesFrames;
    std::function<void()> make;
  };
  const Change changes[] = {{"shown", false, [] {}},
                            {"turned", false,
                             [&] {
                               parts[1]->local.rotation = Euler({40, 70, 0});
                             }},
                            {"mirrored", true, [&] { parts[0]->localScale.x = -1; }},
                            {"fired", false, [&] { parts[2]->SetActive(false); }},
                            {"loaded", false, [&] { parts[2]->SetActive(true); }},
                            {"see-through", false, [&] { figure.coat.opacity = 0.5f; }}};
  for (Snapshot before = Snapshot(); const auto& [name, takesFrames, make] : changes) {
    INFO(name);
    make();
    const Snapshot atOnce = Shoot();
    CHECK((Renderer::calls > 3) == takesFrames);
    for (int frame = 0; frame < FramesToJoin; frame++) Shoot();
    const Snapshot combined = Shoot();
    CHECK(ShareThatDiffers(atOnce, combined) < 0.0005f);
    const int fewCalls = Renderer::calls;
    // Each change must show in the picture, else the comparisons would prove nothing; before
    // starts empty, so the first one passes by being drawn at all.
    CHECK(combined.pixels != std::exchange(before, combined).pixels);
    figure.combinesPieces = false;
    CHECK(ShareThatDiffers(Shoot(), combined) < 0.0005f);
    CHECK(fewCalls <= 3);
    CHECK(Renderer::calls > 4);
    figure.combinesPieces = true;
    Shoot();
  }
}

TEST_CASE_FIXTURE(Studio, "parts that a robot puts on in the garage are whole in their first picture") {
  constexpr int FramesToJoin = 16;
  SceneObject& robot = Scenes::Active().Add("Robot");
  robot.MoveTo(Vector3{0, -1, 4});
  robot.Add<Figure>();
  const auto shootLater = [&] {
    for (int frame = 0; frame < FramesToJoin; frame++) Shoot();
    return Shoot();
  };
  Visual::Place("body_standard", robot);
  shootLater();
  for (const char* shape : {"turret_bulbous", "weapon_minigun", "movement_helicopter_human"})
    Visual::Place(shape, robot);
  // Taken before shootLater(), which runs 17 frames and so gives the figure time to finish
  // joining.
  const Snapshot atOnce = Shoot();
  CHECK(ShareThatDiffers(atOnce, shootLater()) < 0.0005f);
}

TEST_CASE_FIXTURE(Studio, "a robot that takes the place of one that is gone is seen at once") {
  constexpr int FramesToJoin = 8, Lives = 5;
  const auto place = [] {
    SceneObject& robot = Scenes::Active().Add("Robot");
    robot.MoveTo(Vector3{0, -1, 6});
    robot.Add<Figure>();
    Visual::Place("body_standard", robot);
    return &robot;
  };
  SceneObject* robot = place();
  for (int frame = 0; frame < FramesToJoin; frame++) Shoot();
  const Snapshot first = Shoot();
  for (int life = 0; life < Lives; life++) {
    robot->Destroy();
    Shoot();
    robot = place();
    CHECK(ShareThatDiffers(Shoot(), first) < 0.0005f);
  }
}

TEST_CASE_FIXTURE(Studio, "a lamp lights a figure with a part of which all pieces move") {
  SceneObject& robot = Scenes::Active().Add("Robot");
  robot.MoveTo(Vector3{0, -1, 6});
  robot.Add<Figure>();
  Visual::Place("body_standard", robot);
  Visual& wheels = Visual::Place("movement_standard_wheels", robot);
  wheels.Unfold();
  // The premise of the test: once unfolded, the wheels keep no triangles of their own at this
  // level, as all of them sit in moving pieces.
  REQUIRE(wheels.shape->levels[NearDetail].indices.empty());
  const Snapshot unlit = Shoot();
  camera.Object().Add<Lamp>().range = 20;
  CHECK(ShareThatDiffers(Shoot(), unlit) > 0.01f);
}

TEST_CASE_FIXTURE(Studio, "one sees through no gap where levels of the ground meet") {
  LayGround("NEWMARS");
  Display::Resize(320, 120);
  Quality::current = Quality::Of(QualityLevel::Low);
  // Set after the level, which would overwrite it; at full scale a thin gap isn't smoothed away.
  Quality::current.renderScale = 1;
  Quality::current.detailBias = 0.05f;
  camera.background = Color{0, 1, 0};
  camera.fieldOfView = 30;
  for (const float yaw : {20, 110, 200, 290}) {
    INFO(yaw);
    // The view is 30 degrees high and tilted 26 down, so even its top row looks 11 degrees below
    // the horizon, and green can only come through a gap.
    camera.Object().MoveTo({Up * 45, Euler({26, yaw, 0})});
    CHECK(std::ranges::count_if(Shoot().pixels,
                                [](Snapshot::Pixel pixel) { return pixel.g > pixel.r + 100; }) == 0);
  }
}

TEST_CASE_FIXTURE(Studio, "a skinned mesh follows its bones by their weights, also out of its own bounds") {
  MeshVisual& pane = AddPane({0, 0, 5}, {1, 1, 1}, Red);
  // A copy, since the quad is an asset that other panes use too.
  const auto mesh = std::make_shared<Mesh>(*pane.mesh);
  mesh->restPoses = {{}, {Up}};
  for (Mesh::Corner& corner : mesh->corners) corner.weights = {51, 204}, corner.bones = {0, 1};
  pane.mesh = mesh;
  CHECK(SeenAt({0, 0, 5}).r > 150);  // without bones, at rest

  SceneObject& bone = Scenes::Active().Add("Bone");
  pane.bones = {pane.Object(), bone};
  pane.Object().MoveTo(Vector3{-20, 0, 5});
  // Weights of 51 and 204 out of 255 are 0.2 and 0.8. The bone rests at Up, so it carries the pane
  // to {7.5, 0, 5}: 0.2 * -20 + 0.8 * 7.5 = 2 is where the pane shows, far from its own object,
  // which is out of view.
  bone.MoveTo(Vector3{7.5f, 1, 5});
  CHECK(SeenAt({2, 0, 5}).r > 150);
  CHECK(SeenAt({0, 0, 5}).r == 0);
}

TEST_CASE_FIXTURE(Studio, "the texture quality softens surfaces, and they come back") {
  Display::Resize(240, 160);
  Visual::Place("body_standard", Scenes::Active().Add("Robot")).Object().MoveTo(Vector3{0, -1, 2.6f});
  const Snapshot full = Shoot();
  Quality::current.textureHalvings = 2;
  const float changed = ShareThatDiffers(Shoot(), full);
  CHECK(changed > 0.002f);
  CHECK(changed < 0.2f);
  Quality::current.textureHalvings = 0;
  CHECK(Shoot().pixels == full.pixels);
}

TEST_CASE_FIXTURE(Studio,
                  "a figure that is looked at closely keeps whole pictures where the settings halve them") {
  Display::Resize(240, 160);
  SceneObject& robot = Scenes::Active().Add("Robot");
  robot.MoveTo(Vector3{0, -1, 2.6f});
  Figure& figure = robot.Add<Figure>();
  figure.coat.camo = "camo_leaf";
  Visual::Place("body_standard", robot);
  const Snapshot full = Shoot();
  Quality::current.textureHalvings = 2;
  // Without this the later checks would pass even if the halving never reached the figure.
  CHECK(ShareThatDiffers(Shoot(), full) > 0.002f);
  figure.wearsWholePictures = true;
  Run(1);
  CHECK(ShareThatDiffers(Shoot(), full) < 0.0005f);
  figure.coat.camo = "";
  Shoot();
  figure.coat.camo = "camo_leaf";
  Run(1);
  CHECK(ShareThatDiffers(Shoot(), full) < 0.0005f);
}

TEST_CASE_FIXTURE(Studio, "an outline shows through a wall, and an opacity of 0 hides a figure") {
  SceneObject& robot = Scenes::Active().Add("Robot");
  robot.MoveTo(Vector3{0, -1, 7});
  Figure& figure = robot.Add<Figure>();
  const Snapshot empty = Shoot();
  Visual::Place("body_standard", robot);
  CHECK(ShareThatDiffers(Shoot(), empty) > 0.02f);
  figure.coat.opacity = 0;
  CHECK(ShareThatDiffers(Shoot(), empty) == 0);

  figure.coat.opacity = 1;
  // The pane is as black as the background, so hiding the robot behind it gives the empty picture
  // again.
  AddPane({0, 0, 2}, {9, 9, 1}, {0, 0, 0});
  CHECK(ShareThatDiffers(Shoot(), empty) == 0);
  figure.outline = Green;
  CHECK(std::ranges::count_if(Shoot().pixels,
                              [](Snapshot::Pixel pixel) { return pixel.g > 120 && pixel.r < 20; }) > 30);
}

TEST_CASE_FIXTURE(
    Studio,
    "a disabled camera draws to a texture on demand, with a clear background, and it can be blurred") {
  // It spans heights 0 to 4 and so shows in the upper half only: row 24 of 32 is red, and row 8
  // shows the clear background.
  AddPane({0, 2, 5}, {4, 4, 1}, Red);
  camera.SetEnabled(false);
  camera.background->a = 0;
  const auto picture = Texture::Blank(32, 32), soft = Texture::Blank(16, 16);
  camera.DrawTo(*picture);
  const Snapshot seen = Snapshot::Of(*picture);
  CHECK(seen.At(16, 24).r > 150);
  CHECK(seen.At(16, 24).a == 255);
  CHECK(seen.At(16, 8).a == 0);

  Commands::Blur(*picture, *soft, 5);
  // Row 6 of 16 lies just below the pane's edge at row 8, so the red there has been spread by the
  // blur.
  CHECK(Snapshot::Of(*soft).At(8, 6).r > 10);
  CHECK(Snapshot::Of(*soft).At(8, 6).r < 100);

  camera.target = Texture::Blank(16, 16);
  camera.SetEnabled(true);
  CHECK(Brightness(Shoot().At(48, 48)) == 0);
  CHECK(Snapshot::Of(*camera.target).At(8, 12).r > 150);
}

TEST_CASE_FIXTURE(Studio, "each part of the grading does its work") {
  const Vector3 within{-1, 0, 5}, beside{0.3f, 0, 5};
  // It spans x = -10 to 0: within lies on the pane, and beside is background just past its edge.
  MeshVisual& pane = AddPane({-5, 0, 5}, {10, 20, 1}, {0.2f, 0, 0});
  const Grading plain = camera.grading;
  const int red = SeenAt(within).r;
  // Turns red into 0 and blue into 1, whatever comes in. At half strength that leaves half of the
  // red and a blue of 128.
  Put("cubes/Swap", R"({"red": [[0, 0], [1, 0]], "blue": [[0, 1], [1, 1]]})");

  camera.grading.exposure = 2;
  CHECK(SeenAt(within).r > red + 20);
  (camera.grading = plain).saturation = 0;
  CHECK(SeenAt(within).r == SeenAt(within).g);
  (camera.grading = plain).cube = Assets::Find<ColorCube>("Swap");
  camera.grading.cubeStrength = 0.5f;
  CHECK(std::abs(SeenAt(within).r - red / 2) <= 2);
  CHECK(std::abs(SeenAt(within).b - 128) <= 2);
  (camera.grading = plain).blur = 1;
  CHECK(SeenAt(beside).r > 10);

  (camera.grading = plain).adaptation.strength = 1;
  Run(0.5f);
  const int adapted = SeenAt(within).r;
  CHECK(adapted > red + 20);
  Camera& front = Scenes::Active().Add("Front").Add<Camera>();  // as the garage's is before the menu's
  front.depth = 1;
  // So bright that an eye shared by both cameras would close, and the picture below would get
  // darker.
  front.background = Color{9, 9, 9};
  front.grading.adaptation.strength = 1;
  Run(0.5f);
  front.SetEnabled(false);
  CHECK(std::abs(SeenAt(within).r - adapted) <= 3);
  camera.SetEnabled(false);
  camera.SetEnabled(true);  // as one that follows another, whose eye it must not inherit
  CHECK(SeenAt(within).r == red);
  camera.grading.adaptation.limits = {0.5f, 1};
  camera.grading.adaptation.speeds = {1000, 1000};
  camera.grading.adaptation.spring = 1000;
  CHECK(SeenAt(within).r == red);

  camera.grading = plain;
  pane.values["color"] = Color{9, 9, 9};
  CHECK(SeenAt(beside).g == 0);
  camera.grading.bloom = 1;
  CHECK(SeenAt(beside).g > 10);
}

TEST_CASE_FIXTURE(Studio,
                  "mist lies low and thickens with distance, and haze takes the colours that it is given") {
  const Vector3 low{-2, -1, 10}, high{2, 9, 20}, far{30, -1, 100};
  // Sizes grow with distance, so the panes look about equally large: 2 at 10, 4 at 20, 20 at 100.
  for (const Vector3 place : {low, high, far}) AddPane(place, Vector3{1, 1, 1} * (place.z / 5), Red);
  Lighting& light = camera.lighting.emplace();
  light.haze = 0;
  const Snapshot::Pixel clear = SeenAt(high);
  light.fog.mistColor = {0, 0, 1};
  light.fog.mist = {1, 0};
  light.fog.mistHeights = {0, 5};
  // high stands above 5, where the mist ends; low lies in it at 10, half of the full 20, and keeps
  // some red; far is beyond 20 and loses it.
  light.fog.mistFull = 20;
  CHECK(SeenAt(high) == clear);
  CHECK(SeenAt(low).b > 50);
  CHECK(SeenAt(low).r > 50);
  CHECK(SeenAt(far).r < 10);

  light.fog = {};
  light.haze = 1;
  light.fog.tints = Gradient({{0, {0, 1, 0}}, {1, {0, 0, 1}}});
  // low is nearer than 20 and takes the first tint, green; far has reached 100 and takes the last,
  // blue.
  light.fog.tintedFrom = {20, 100};
  light.fog.ownColor = 1;
  CHECK(SeenAt(low).g > 150);
  CHECK(SeenAt(low).b < 50);
  CHECK(SeenAt(far).b > 150);
  CHECK(SeenAt(far).g < 50);
}

TEST_CASE_FIXTURE(Studio, "motion blur smears the rim of the picture only while the camera turns") {
  for (int bar = -9; bar <= 9; bar++) AddPane({float(bar), 0, 8}, {0.5f, 20, 1}, Red);
  const Snapshot sharp = Shoot();
  camera.grading.motionBlur = 1;
  CHECK(ShareThatDiffers(Shoot(), sharp) == 0);
  camera.Object().TurnTo(About(Up, 4));
  Shoot();
  // The camera is back where sharp was taken, so the difference comes from the turn between the
  // two frames alone.
  camera.Object().TurnTo({});
  CHECK(ShareThatDiffers(Shoot(), sharp) > 0.05f);
}

TEST_CASE_FIXTURE(Studio, "an edge that is nearly level or upright runs on without steps") {
  MeshVisual& pane = AddPane({}, {40, 40, 1}, Red);
  for (const float roll : {6, -6, 84, 96, 186}) {
    CAPTURE(roll);
    const Rotation turn = About(Forward, roll);
    // Moved by half of its 40 along its own up, the pane has its lower edge through the middle of
    // the picture.
    pane.Object().MoveTo({Forward * 5 + turn * Up * 20, turn});
    const Snapshot seen = Shoot();
    const bool isLevel = std::abs((turn * Right).x) > 0.5f;
    // The two pixels lie on opposite sides of the edge, so the brighter one is fully covered.
    const float full = std::max(seen.At(20, 4).r, seen.At(76, 60).r);
    // Counts covered pixels across the edge, with fractions where it is smoothed. Turned by 6
    // degrees, the edge moves by tan 6 = 0.105 a line; stairs would stand still and then jump by
    // 1.
    const auto pixelsCovered = [&](int line) {
      float sum = 0;
      for (int i = -20; i < 20; i++)
        sum += (isLevel ? seen.At(48 + line, 32 + i) : seen.At(48 + i, 32 + line)).r;
      return sum / full;
    };
    float largestStep = 0;
    for (int line = -20; line < 20; line++)
      largestStep = std::max(largestStep, std::abs(pixelsCovered(line + 1) - pixelsCovered(line)));
    // A picture without an edge would have no steps at all and must not pass.
    CHECK(largestStep > 0.05f);
    CHECK(largestStep < 0.3f);
  }
}
