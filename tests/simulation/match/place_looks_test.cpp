/*
 * Draws one marker of a match at a time into a small picture and judges it by its colours alone.
 * The scene, the camera and the object that carries the marker are built anew for every subcase,
 * as doctest runs the body again from the top. A change of owner, team or flag holder shows only
 * after another frame, which both helpers run before they read the display.
 */
#include "match/place_looks.h"

#include "match/modes/flag/ctf_flag.h"
#include "match/modes/flag/flag_looks.h"
#include "network/rooms/room_client.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "refereed.h"
#include "support/pictures.h"
#include "support/test_robots.h"

TEST_CASE("a point's ring, a zone's fence and the border are seen, each in its colour") {
  TestGame game;
  const TestDisplay display(64, 64);
  // At 25 units a view of 5 degrees is about 2.2 units high, so the marker fills much of it, and
  // the black background adds no colour.
  game.Put("scenes/Night", R"({"objects": [{"position": [0, 0.8, -25], "components": [
                                 {"Camera": {"depth": 1000, "background": "#000000", "fieldOfView": 5}}]}]})");
  game.Load("Night");
  // The mean of blue minus red over all 4096 pixels: black and grey count 0, blue lifts it, red
  // lowers it.
  const auto blueOverRed = [&] {
    game.Run(game.frameTime);
    int sum = 0;
    for (const Snapshot::Pixel pixel : Display::Read().pixels) sum += pixel.b - pixel.r;
    return sum / (64 * 64);
  };
  SceneObject& place = Scenes::Active().Add("Place");

  SUBCASE("ring") {
    // The robot stands 100 units aside, outside the narrow view, and can't colour the picture.
    PlaceOwnRobot(Robots::Assault, {{100, 0, 0}});
    ConquestPoint& point = place.Add<ConquestPoint>();
    ShowConquestPoint(point);
    point.ownerTeamValue = 0;
    CHECK(blueOverRed() < -20);
    point.ownerTeamValue = 1;
    CHECK(blueOverRed() > 20);
  }
  SUBCASE("fence") {
    ShowEdgeOf(Box::Around({}, {20, 20, 20}), NoTeam, place);
    CHECK(blueOverRed() < -20);
  }
  SUBCASE("a base, which one leaves through its own light") {
    Player& own = PlaceOwnRobot(Robots::Assault, {{100, 0, 0}});
    ShowEdgeOf(Box::Around({}, {20, 20, 20}), AlienTeam, place);
    CHECK(blueOverRed() > 20);
    own.team = AlienTeam;
    // For its own side the light is all but gone, so the mean comes back close to 0.
    CHECK(std::abs(blueOverRed()) < 5);
  }
  SUBCASE("the flag's light, which stands above it and not before its carrier") {
    const auto isLit = [&] {
      game.Run(game.frameTime);
      return std::ranges::any_of(Display::Read().pixels, [](Snapshot::Pixel pixel) { return pixel.g > 60; });
    };
    const Player& own = PlaceOwnRobot(Robots::Assault, {{100, 0, 0}});
    RoomClient::PlayOffline();
    RoomClient::Create({});
    // The flag is sunk by 6, so that the camera looks at what is almost 7 units above it.
    place.MoveTo({Up * -6, About(Up, 90)});
    CTFFlag& flag = place.Add<CTFFlag>();
    flag.SetEnabled(false);  // it needs a match
    ShowFlag(flag);
    CHECK(isLit());
    RoomState::Set(&RoomState::FlagHolder, own.playerID);
    CHECK_FALSE(isLit());
  }
  SUBCASE("border") {
    place.localScale = {20, 20, 20};
    ShowBorder(place);
    CHECK(blueOverRed() > 20);
  }
}
