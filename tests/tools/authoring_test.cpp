// Tools whose results go into the game's content.
#include <doctest/doctest.h>

#include "authoring/ao_vertex_baker.h"
#include "base/log.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "picture/camera.h"
#include "picture/visual.h"
#include "pictures/texture_utilities.h"
#include "support/gun_range.h"
#include "support/screen.h"
#include "support/test_garage.h"

TEST_CASE("a spray pattern that was clicked is read back, and shows where it was clicked") {
  TestGame game;
  game.Load("spray-pattern");
  game.Run(0.1f);
  // A copy, so that the catalogue's gun keeps its own pattern.
  Weapon gun = PlayerCustomizables::Get(WeaponType::MachineGun);
  const Trackable listener;
  Log::written.Subscribe(listener, [&](LogLevel, const std::string& line) {
    // The tool gives its result through the log. Any line with such a number in it counts, and the
    // last one stays.
    if (line.find("f,") != line.npos) gun.recoilPatternString = line;
  });
  // Shots climb steadily but jump back to the left after every seventh, so swapped axes or a wrong
  // order would show. Shot 20 lies at 0.3 across and 0.8 up.
  const auto placeOf = [](int shot) { return Vector3{0.05f * float(shot % 7), 0.04f * float(shot), -0.05f}; };
  for (int shot = 0; shot < gun.shotsPerCharge; shot++) {
    const Vector3 pixel = Camera::Main()->ToScreen(placeOf(shot));
    ClickAt({pixel.x, pixel.y});
  }
  CHECK(TextAt("Texts/Bullet") == Text("BULLET: ", gun.shotsPerCharge, "/", gun.shotsPerCharge));
  gun.BuildRecoilPattern();
  REQUIRE(std::ssize(gun.recoilPattern) == gun.shotsPerCharge);
  for (const int shot : {0, 1, 20}) {
    // The board is 10 wide, and stands for 20 degrees.
    const Vector3 degrees = gun.recoilPattern[shot], place = placeOf(shot);
    // Two degrees to a unit, and up is negative: shot 20 reads -1.6 and 0.6.
    CHECK(degrees.x == doctest::Approx(-2 * place.y).epsilon(0.02));
    CHECK(degrees.y == doctest::Approx(2 * place.x).epsilon(0.02));
  }
}

TEST_CASE("a gun kicks along its recorded pattern where the rules ask for it") {
  GunRange range;
  PlayerCustomizables::Rules().useRecoilPatterns = true;
  // A reference this time, since the gun on the range has to find the new pattern in the
  // catalogue.
  Weapon& gun = PlayerCustomizables::Get(WeaponType::MachineGun);
  gun.recoilPatternString = "0f,0f\n-2f,1f\n-4f,2f\n";
  gun.BuildRecoilPattern();
  Pilot::Current().SetShooting(true);
  REQUIRE(range.RunUntil([&] { return range.shots.size() == 3; }, 2));
  const Vector3 kick = range.Gun().recoilAngles;
  CHECK(kick.x < -1);
  // All entries lie on one line, with a sideways kick of half the upward one. The ratio therefore
  // holds between two entries too, and the test needn't know how far the kick has come by the
  // third shot.
  CHECK(kick.y == doctest::Approx(-kick.x / 2).epsilon(0.01));
}

TEST_CASE("corners of a wall are dark where another wall meets them, and white with nothing near") {
  TestGame game;
  const auto put = [](const char* mesh, Vector3 place, Vector3 size) -> SceneObject& {
    SceneObject& object = Scenes::Active().Add(mesh);
    object.local.position = place;
    object.localScale = size;
    object.layer = Layers::Number("RaycastAO");
    object.Add<MeshVisual>([&](MeshVisual& visual) { visual.mesh = Assets::Find<Mesh>(mesh); });
    return object;
  };
  SceneObject& floor = put("Quad", {}, {1, 1, 1});
  // The quad stands upright by itself; the turn lays it flat.
  floor.local.rotation = Euler({90, 0, 0});
  AOVertexBaker& baker = floor.Add<AOVertexBaker>();
  // This only asks for a bake, which happens in the frames that follow. It is set anew before each
  // one.
  baker.Execute = true;
  game.Run(0.1f);
  CHECK_MESSAGE(baker.savedColors.empty(), "it wants a collider");

  floor.Add<ShapeCollider>();
  // The wall's near face is at x = 0.55, just 0.05 beyond the floor's edge at 0.5. The corners on
  // the other side are more than 1 m away from it.
  put("Cube", {0.6f, 0, 0}, {0.1f, 4, 4}).Add<BoxCollider>();
  baker.Execute = true;
  game.Run(0.1f);
  REQUIRE(baker.savedColors.size() == 4);
  const Asset<Mesh> quad = baker.newMeshWithAO;
  for (size_t corner = 0; corner < 4; corner++) {
    const float light = baker.savedColors[corner].r;
    // The corners are in the mesh's own space, but the turn was about x, so the sign tells the
    // side in the scene too.
    if (quad->corners[corner].position.x > 0)
      CHECK(light < 0.999f);
    else
      CHECK(light > 0.999f);
  }
  CHECK(baker.newGOs.at(0)->Position().x == doctest::Approx(-3));
  // With no reach at all even the near wall must leave the corners white, and exactly so.
  baker.AOFalloffDistance = 0;
  baker.Execute = true;
  game.Run(0.1f);
  for (const Color& color : baker.savedColors) CHECK(color.r == 1);
}

TEST_CASE(
    "the robot on show in the garage is shaded beside itself, and a second time in place of the first") {
  TestGame game;
  game.Load("Main");
  OpenGarage(game);
  for (int time = 0; time < 2; time++) {
    GarageBake::BakeAO();
    game.Run(0.1f);
    const std::vector<AOVertexBaker*> bakers = GarageBake::Bakers();
    REQUIRE(bakers.size() > 10);
    // Counted over all scenes: bakers left from the first time would make the second count too
    // high.
    CHECK(Scenes::AllOf<AOVertexBaker>().size() == bakers.size());
    const auto isHull = [](AOVertexBaker* baker) { return baker->Object().name.starts_with("body"); };
    AOVertexBaker& hull = **std::ranges::find_if(bakers, isHull);
    CHECK(hull.flippeds.size() == 1);
    hull.raycastCount = 8;
    // Baked once more, now with eight rays. The shares below are bounded on both sides, since a
    // hull all dark or all light would mean that the rays hit everything or nothing.
    hull.Execute = true;
    game.Run(0.1f);
    const auto isDark = [](const Color& color) { return color.r < 0.9f; };
    const float darkShare = float(std::ranges::count_if(hull.savedColors, isDark)) / hull.savedColors.size();
    CHECK(darkShare > 0.3f);
    CHECK(darkShare < 0.9f);
  }
}

TEST_CASE("normal maps go from one way of storing them to the other and back") {
  std::vector<Color> colors = {{0.2f, 0.4f, 0.6f, 0.8f}};
  TextureUtilities::RGBA2DTXnm(colors);
  // Red moves to alpha and green stays, while red and blue become 1. The old blue and alpha are
  // lost, so the way back can only fill them with 1: 0.6 and 0.8 don't return.
  CHECK(colors[0] == Color{1, 0.4f, 1, 0.2f});
  TextureUtilities::DTXnm2RGBA(colors);
  CHECK(colors[0] == Color{0.2f, 0.4f, 1, 1});
  const auto texture = TextureUtilities::TextureFromColor(2, 2, {1, 0.4f, 1, 0.2f}, false);
  CHECK(TextureUtilities::DTXnm2RGBA(*texture, true)->pixels[0] == texture->pixels[3]);
}
