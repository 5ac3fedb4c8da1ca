// What the chat's commands for developers show.
#include <doctest/doctest.h>

#include "camera/aim_ray.h"
#include "chat/chat_commands.h"
#include "hud/chat/chat.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_traffic.h"
#include "objects/scene.h"
#include "overlays/go_disable_by_id.h"
#include "physics/rigid_body.h"
#include "picture/camera.h"
#include "picture/ground.h"
#include "picture/renderer_test.h"
#include "picture/visual.h"
#include "room/players.h"
#include "support/staging.h"

namespace {
// A match where two robots stand at known places ahead, near at (0, 40) and far at (30, 40), with
// the aim on near. The tests type commands and read what the widgets then show.
struct Developer : HUDMatch {
  // Members are set in this order after the base, so Deploy() has run before the two calls of
  // Other() look for robots.
  Player& me;
  Player &near = Other(false, 0), &far = Other(false, 1);

  Developer() : HUDMatch({.bots = 7}), me(Deploy()) {
    // This puts everybody who isn't mine in one heap, so near and far have to get their own places
    // after it.
    for (Player* robot : Players::All())
      if (!robot->isMine) PutAhead(*robot, 100, 60);
    PutAhead(near, 0, 40);
    PutAhead(far, 30, 40);
    Run(0.3f);
    AimAt(*this, near.centerPosition);
  }
  // Runs on for 0.1 s after the command, so that the checks see its effect and not the state
  // before it.
  void Type(const std::string& line) {
    ChatCommands::HandleChatCommands(line);
    Run(0.1f);
  }
  bool Says(const char* where, const std::string& text) const {
    INFO(where, " says ", TextAt(where));
    return TextAt(where).find(text) != std::string::npos;
  }
};
}  // namespace

TEST_CASE_FIXTURE(Developer, "/aim tells what the crosshair is on, and how the nearest robot stands") {
  Type("/Aim");
  CHECK(Says("Description/Hit", near.profileName));
  const std::string robots = TextAt("Description/Robots");
  CAPTURE(robots);
  CHECK(robots.starts_with(near.profileName + "\nkin: False detc: True"));
  CHECK(robots.find(Text("HP: ", near.health)) != robots.npos);
  // Split gives one piece more than the separators it finds: two pieces mean that far is listed
  // once, with an angle that begins with 2.
  CHECK(Split(robots, far.profileName + " 2").size() == 2);  // some 26 degrees from the camera
  CHECK(Split(robots, "BOT").size() == 6);                   // the one described, and the four nearest
  // The same command in other letters closes the panel: case doesn't matter, and a second call
  // switches off.
  Type("/aim");
  CHECK_FALSE(IsOnScreen("Description/Hit"));

  Type("/taim 2");
  const Vector3 eye = Camera::Main()->Object().Position();
  // True if the camera hangs within 1 of the point 20 above this robot. My own robot is left out,
  // so a camera that stayed with it can't pass.
  const auto isBelow = [&](const Player* robot) {
    return !robot->isMine && Distance(robot->Object().Position() + Up * 20, eye) < 1;
  };
  CHECK(std::ranges::any_of(Players::All(), isBelow));  // of those that stand apart, or of the heap
  Type("/taim");
  CHECK(Distance(Camera::Main()->Object().Position(), me.Object().Position()) < 15);
}

TEST_CASE("figures for scale stand where robots come in while they are wanted") {
  HUDMatch match({.map = "NEWMARS"});
  SceneObject& figures = *Scenes::Active().Roots().front()->At("/Map/References");
  CHECK_FALSE(figures.IsActive());
  CHECK(figures.Children().empty());
  Chat::ToggleHumanRefs();
  CHECK(figures.IsActive());
  // Has to stop the test on failure, as the next line takes the first child. The figures are made
  // only by the first switching on; before it the list was empty.
  REQUIRE(figures.Children().size() == 12);
  const Vector3 place = figures.Children()[0]->Position();
  // doctest scales the tolerance by 1 plus the larger value, here 0.05 * 1.9 = 0.095, so heights
  // of about 0.81 to 1.0 pass.
  CHECK(place.y - Ground::At(place)->height == doctest::Approx(0.9f).epsilon(0.05));
  Chat::ToggleHumanRefs();
  CHECK_FALSE(figures.IsActive());
}

TEST_CASE_FIXTURE(Developer, "/deb tells what is steered, and names everybody") {
  Type("/deb");
  // W stays down until its KeyUp is fed, so the whole half second is steered straight ahead, which
  // reads as (0.00, 1.00).
  FeedFrame({{InputEvent::KeyDown, Key::W}});
  Run(0.5f);
  CHECK(Says("Plate/Text", "INPUT: (0.00, 1.00) FWD: "));
  FeedFrame({{InputEvent::KeyUp, Key::W}});
  Type("/deb");
  CHECK_FALSE(IsOnScreen("Plate/Text"));
}

TEST_CASE_FIXTURE(Developer, "l0 to l6 choose what is drawn, and /gd what is there at all") {
  Type("L4");
  CHECK_FALSE(RendererTest::Draws(me.figure->priority));
  CHECK(RendererTest::Draws(near.figure->priority));
  // Kept across the commands to tell two effects apart: l4 leaves the glow enabled, while l3
  // switches off the component itself.
  const MeshVisual& glow = *near.Object().At("Glow")->Find<MeshVisual>();
  CHECK(glow.IsEnabled());
  Type("l3");
  CHECK_FALSE(glow.IsEnabled());  // goes with its robot
  Type("l6");
  CHECK(RendererTest::Draws(RendererTest::Priority::Effect));

  // Plain numbers hide those objects, "*" hides all but the numbers after it, and no argument
  // shows all again. Each command replaces the one before: object 2, hidden by the first row, is
  // back in the second.
  const struct {
    const char* typed;
    bool showsSecond, showsThird;
  } rows[] = {
      {"/gd 2", false, true}, {"/gd * 2", true, false}, {"/gd 2 3", false, false}, {"/gd", true, true}};
  for (const auto& row : rows) {
    CAPTURE(row.typed);
    Type(row.typed);
    CHECK((GODisableByID::FindByID(2) != nullptr) == row.showsSecond);
    CHECK((GODisableByID::FindByID(3) != nullptr) == row.showsThird);
  }
}
