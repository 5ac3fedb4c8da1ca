/*
 * Runs frames without any camera and sends a texture through its stations, reading the results
 * back as snapshots. Both tests make a display right after the game, since drawing and reading
 * back need one.
 */
#include "picture/display.h"

#include <doctest/doctest.h>

#include "picture/texture.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"
#include "support/test_game.h"

TEST_CASE("the interface is drawn without a camera, debug windows over it, at the size of the moment") {
  TestGame game;
  const TestDisplay display(64, 32);
  const Trackable listener;
  std::string order;
  // Subscribed in the opposite order, so that the result can't come from the order of subscribing.
  Display::drawingOverInterface.Subscribe(listener, [&] { order += "over "; });
  Display::drawingInterface.Subscribe(listener, [&] { order += "interface "; });
  game.Run(game.frameTime);
  CHECK(order == "interface over ");
  CHECK(Display::Read().At(63, 31) == Snapshot::Pixel{0, 0, 0, 255});

  Display::Resize(20, 40);
  game.Run(game.frameTime);
  CHECK(Display::Read().width == 20);
  CHECK(Display::Read().height == 40);
}

TEST_CASE("a texture comes through pack, card and file unchanged, and shows its changes") {
  TestGame game;
  const TestDisplay display(8, 8);
  Texture made;
  made.width = 1;
  made.height = 2;
  made.pixels = {1, 2, 3, 4, 5, 6, 7, 8};
  game.Put("textures/two", made.Packed());
  game.Put("textures/torn", made.Packed().substr(0, 20));
  CHECK_FALSE(Assets::Find<Texture>("torn"));

  const TemporaryFolder folder;
  REQUIRE(Snapshot::Of(*Assets::Find<Texture>("two")).Save(folder.path + "/new/two.png"));
  CHECK(Snapshot::Load(folder.path + "/new/two.png")->At(0, 1) == Snapshot::Pixel{5, 6, 7, 8});
  CHECK_FALSE(Snapshot::Of(made).Save(folder.path + "/new/two.png/below_a_file.png"));

  made.pixels[0] = 99;
  // A snapshot of this texture was asked for once already, so a copy kept from then would show 1
  // instead of 99.
  made.Changed();
  CHECK(Snapshot::Of(made).At(0, 0).r == 99);
}
