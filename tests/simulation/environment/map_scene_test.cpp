/*
 * Loads maps and checks what MapScene offers of them: the picture from above, spawns, drop places,
 * and paths that fit the ground. MapScene::Current belongs to the loaded scene, so a reference to
 * it is good only until the next load. The last case leaves the real maps and sets one prop at a
 * time on a test field to see how a cart slides along it.
 */
#include "environment/map_scene.h"

#include <doctest/doctest.h>

#include "objects/scene.h"
#include "physics/paths.h"
#include "picture/ground.h"
#include "picture/snapshot.h"
#include "picture/visual.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/test_game.h"

TEST_CASE("The picture from above shows things where InPicture says, and is drawn once") {
  TestGame game;
  game.Load("NEWMARS");
  MapScene& map = *MapScene::Current();
  SceneObject& cloud = Scenes::Active().Add("Cloud");  // as white as the roof below
  cloud.MoveTo({{174, 40, -40}, About(Up, 130)});
  Visual::Place("dome", cloud);
  // The cloud hangs over the first of the sandy places below. If it were drawn, that place would
  // look as white as the roof and fail.
  cloud.Add<MinimapObject>();
  map.PictureFromAbove();  // too early to be drawn
  const TestDisplay display(64, 36);
  const auto texture = map.PictureFromAbove();
  const Snapshot picture = Snapshot::Of(*texture);
  const auto redness = [&](Vector3 place) {
    // InPicture gives shares of the picture. Both are multiplied by the width, so the picture has
    // to be square.
    const Vector2 at = map.InPicture(place) * float(picture.width);
    const Snapshot::Pixel pixel = picture.At(int(at.x), int(at.y));
    // White gives about 0, and the less blue there is to the red, the nearer it comes to 1.
    return 1 - float(pixel.b) / pixel.r;
  };
  // A white roof that has no twin: mirrored or turned, the picture would show sand there.
  const Vector3 dome{-178, 0, -38};
  // Where the roof would appear if x were mirrored, if z were, or if the two were swapped.
  for (const Vector3 sand : {Vector3{178, 0, -38}, {-178, 0, 38}, {-38, 0, -178}})
    CHECK(redness(sand) > 2 * redness(dome));
  // Leaving the cloud out of the picture must not leave it switched off.
  CHECK(cloud.IsActive());
  CHECK(map.PictureFromAbove() == texture);
}

TEST_CASE("By night, too, the picture from above is light enough to find one's way") {
  TestGame game;
  game.Load("NightShift");
  const TestDisplay display(64, 36);
  const Snapshot picture = Snapshot::Of(*MapScene::Current()->PictureFromAbove());
  size_t sum = 0;
  for (const Snapshot::Pixel pixel : picture.pixels) sum += pixel.g;
  CHECK(sum / picture.pixels.size() > 40);
}

TEST_CASE("No path lies where a robot would die, and the places go with their map") {
  TestGame game;
  const auto hasPathAt = [](Vector3 place) {
    return Paths::Nearest(place + Up * Ground::At(place)->height, 4).has_value();
  };
  game.Load("NEWMARS");
  const Vector3 southernPlain{-36, 0, -235};
  // Shows on one map that the question can be answered with yes, so that the no on the next map
  // means something.
  CHECK(hasPathAt(southernPlain));
  game.Load("FirstLight");
  CHECK(!hasPathAt(southernPlain));
  CHECK(MapScene::Current()->TeamSpawns(1).empty());
  game.Put("scenes/Nothing", "{}");
  game.Load("Nothing");
  CHECK(!MapScene::Current());
}

TEST_CASE("Who drives up fast to a part of a battle royale doesn't slide on into the lava") {
  constexpr int Draws = 400;
  constexpr float Overrun = 6;
  TestGame game;
  game.Load("Blackstair");
  const MapScene& map = *MapScene::Current();
  int found = 0;
  for (int i = 0; i < Draws; i++)
    if (const std::optional<Vector3> place = map.DropPlace(1)) {
      found++;
      // Six to either side stands for the way a robot slides before it stops.
      for (const float side : {-Overrun, Overrun}) CHECK(IsSafe(map.Places(), *place + Right * side));
    }
  // DropPlace may find nothing, so over 100 of the 400 draws must succeed for the checks above to
  // carry weight.
  CHECK(found > Draws / 4);
}

TEST_CASE("A vehicle that scrapes along a prop keeps its speed") {
  constexpr float Speed = 12, HalfCart = .9f;
  struct Prop {
    std::string shape;
    float yaw, halfWidth, halfLength;
  };
  for (const Prop& prop : {Prop{"container", 0, 1.3f, 3},
                           {"container_o", 0, 1.3f, 3},
                           {"pipes", 180, .7f, 6},
                           {"wall", 0, 1.5f, 6},
                           {"block", 90, 6.4f, 8},
                           {"block", 270, 6.4f, 8}}) {
    CAPTURE(prop.shape);
    TestGame game;
    const auto field = std::make_shared<Landscape>(*Assets::Find<Landscape>("TestField"));
    // The field is a copy, so the loaded asset keeps its own things for others who use it.
    field->things = {{prop.shape, "neutral", {{{}, About(Up, prop.yaw)}}, true}};
    Assets::Find<Template>("Map")->Place({}, [&](SceneObject& map) { map.Find<Ground>()->map = field; });
    const Rotation course = About(Up, -8);
    // The cart starts .3 clear of the prop's side and heads 8 degrees towards it, so it touches
    // after about .3 / tan(8) = 2.1 and scrapes along from there.
    RigidBody& cart = PlaceCart({{prop.halfWidth + HalfCart + .3f, 0, -prop.halfLength}, course});
    cart.SetVelocity(course * Forward * Speed);
    CHECK(game.RunUntil([&] { return cart.Exact().position.z > prop.halfLength + 2; }, 3));
    CHECK(Length(cart.Velocity()) > Speed * .7f);
    // Still on its own side of the prop, so it did not get past by going through or over it.
    CHECK(cart.Exact().position.x > prop.halfWidth);
  }
}
