/*
 * Loads the showroom without and then with a display, and takes the meshes that have bones for its
 * banners. There must be none at first, and later one for each banner among the map's things. Over
 * 30 frames the first bone has to stay at its object while the last one moves.
 */
#include <doctest/doctest.h>

#include "objects/scene.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/visual.h"
#include "support/pictures.h"
#include "support/test_game.h"

static std::vector<MeshVisual*> ClothsOfShowroom(TestGame& game) {
  game.Load("showroom");
  std::vector<MeshVisual*> cloths = Scenes::AllOf<MeshVisual>();
  std::erase_if(cloths, [](const MeshVisual* visual) { return visual->bones.empty(); });
  return cloths;
}

TEST_CASE("every pole flies a banner whose tail moves while it stays tied, but only where one can see it") {
  TestGame game;
  CHECK(ClothsOfShowroom(game).empty());

  const TestDisplay display(8, 8);
  const std::vector<MeshVisual*> cloths = ClothsOfShowroom(game);
  REQUIRE(std::ssize(cloths) ==
          std::ranges::count(Ground::Current()->map->things, "banner", &MapThing::shape));
  Display::Close();  // they need not be drawn to fly
  const MeshVisual& cloth = *cloths.at(0);
  Box swept;
  for (int frame = 0; frame < 30; frame++) {
    game.Run(game.frameTime);
    // Gathers all places of the last bone, so the box's diagonal tells how far the tail strayed.
    swept.Grow(cloth.bones.back()->Position());
    CHECK(Distance(cloth.bones.front()->Position(), cloth.Object().Position()) < 0.01f);
  }
  CHECK(Length(swept.Size()) > 0.2f);
}
