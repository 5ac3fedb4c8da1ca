/*
 * Plays a whole conquest match through the interface, first with mouse and keys and then by touch
 * alone, with the same steps on both devices. The match object advances time, while a small input
 * helper turns each step into either a key or a press on a named button. The steps build on each
 * other: the robot must be deployed before it can drive and fight, and the scores, the free camera
 * and the vote follow from there. Waits that later steps depend on are REQUIREs, so a failed one
 * ends the test instead of causing a string of misleading failures.
 */
#include <doctest/doctest.h>

#include "chat/player_chat.h"
#include "environment/map_scene.h"
#include "hud/hud.h"
#include "input/pilot.h"
#include "locomotion/turbo.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "picture/display.h"
#include "robot/player.h"
#include "support/test_hud.h"
#include "weapons/guns/car_gun.h"

namespace {
// Does each thing as the device offers it, and never touches what the device lacks.
class Hands {
 public:
  explicit Hands(DeviceKind device) : isPhone(device == DeviceKind::Phone) {}

  // Only one of the two arguments counts on a given device, so each call has to pair a key and a
  // button that do the same thing.
  void Use(Key key, std::string_view button) const { isPhone ? Click(button) : Strike(key); }

  // Presses without releasing. The place and the key are remembered because LetGo must lift the
  // same finger or key, at the place to which the pull has brought it. With a keyboard the pull
  // has no effect and the pointer rests in the middle of the display.
  void Hold(Key key, std::string_view button, Vector2 pull = {}) {
    place = isPhone ? PixelOf(button) : Display::Size() * 0.5f;
    held = isPhone ? Key::None : key;
    FeedFrame({{isPhone ? InputEvent::FingerDown : InputEvent::KeyDown, held, place}});
    // The finger lands in one frame and moves in the next, so the stick sees a touch on itself
    // that is then pulled away, here by as many pixels as the caller asks.
    if (isPhone) FeedFrame({{InputEvent::FingerMove, held, place = place + pull}});
  }
  void LetGo() const { FeedFrame({{isPhone ? InputEvent::FingerUp : InputEvent::KeyUp, held, place}}); }

  // A tap on the weapon button already stands for R in DriveAndFight, so on a phone the second gun
  // takes a pull of 100 pixels to the left from that same button.
  void TakeSecondGun() const {
    if (!isPhone) return Strike(Key::Alpha2);
    Drag(PixelOf("Vehicle/Weapon"), PixelOf("Vehicle/Weapon") - Vector2{100, 0});
  }

 private:
  bool isPhone;
  Key held = Key::None;
  Vector2 place;
};

// The result is taken before the extra 0.6 seconds run, so it tells whether the stage came within
// 15 seconds, not whether it still holds afterwards. The extra time lets the new stage settle
// before anything is pressed in it.
bool Reaches(HUDMatch& match, HUDStage stage) {
  const bool isReached = match.RunUntil([&] { return HUD::Instance->Stage() == stage; }, 15);
  match.Run(0.6f);
  return isReached;
}

void DriveAndFight(HUDMatch& match, Hands& hands, Player& me) {
  hands.Hold(Key::W, "Moving/Stick", {0, 200});
  CHECK(match.RunUntil([&] { return Length(me.Velocity()) > 5; }, 20));
  hands.LetGo();
  hands.Use(Key::LeftShift, "Fighting/Turbo");
  CHECK(Turbo::Current().IsUsingTurbo());

  // Bound before the guns are switched, so the checks on the charge and on recharging concern the
  // first gun.
  CarGun& gun = *me.ActiveCarGun();
  hands.Hold(Key::Mouse0, "Fighting/Fire");
  CHECK(match.RunUntil([&] { return gun.shotsRemainingInCharge < gun.ShotsPerCharge(); }, 2));
  hands.LetGo();
  hands.Hold(Key::Mouse1, "Fighting/Aim");
  CHECK(match.RunUntil([&] { return me.aiming; }, 2));
  hands.LetGo();
  hands.Use(Key::R, "Vehicle/Weapon");
  CHECK(gun.recharging);
  hands.TakeSecondGun();
  CHECK(me.activeCarGunIndex == 1);
  me.PublishScore(50000);
  hands.Use(Key::F, "Vehicle/Ability");
  CHECK(me.AbilityCooldownLeft() > 0);
}

void ReadScores(Hands& hands) {
  // Shares of the list's width and height, with the height counted from the bottom: half way
  // across and 95% of the way up, which falls in the topmost row.
  constexpr Vector2 FirstRow{0.5f, 0.95f};
  hands.Use(Key::Tab, "Corner/Scores");
  FeedFrame({});
  CHECK_FALSE(IsOnScreen("Frame/Chosen"));
  ClickAt(PixelOf("Board/Right/List", FirstRow));
  CHECK(TextAt("Frame/Chosen/Name") == HUDMatch::Other(false).profileName);
  Click("Chosen/Mute");
  CHECK(PlayerChat::IsMuted(HUDMatch::Other(false)));
  ClickAt(PixelOf("Board/Left/List", FirstRow));  // the own
  // Choosing the own row takes away the frame that the other player's row had opened.
  CHECK_FALSE(IsOnScreen("Frame/Chosen"));
  hands.Use(Key::Tab, "Scores/Frame/Close");
  CHECK_FALSE(IsOnScreen("Board"));
}
}  // namespace

TEST_CASE("a match is played from the choice of a side to the vote, by mouse and keys or by touch alone") {
  for (const DeviceKind device : {DeviceKind::Desktop, DeviceKind::Phone}) {
    CAPTURE(int(device));
    HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 3}, device);
    Hands hands(device);
    Player& me = *Player::LocalPlayer;
    Click("Human/Join");
    match.Run(0.5f);
    REQUIRE(me.team == HumanTeam);
    ConquestPoint& point = *MatchManager::Instance->conquestPoints[0];
    // The point is given to the human side first, because the robot is to be deployed there by a
    // click on the map.
    point.Take({0, HumanTeam});
    match.Run(0.1f);
    ClickAt(PixelOf("Map/Picture", MapScene::Current()->InPicture(point.Object().Position())));
    hands.Use(Key::Space, "Spawn/Frame/Deploy");
    REQUIRE(Reaches(match, HUDStage::Driving));
    // Being within 80 of the point shows that the click on the map decided where the robot
    // started.
    CHECK(Distance(me.Object().Position(), point.Object().Position()) < 80);
    DriveAndFight(match, hands, me);
    ReadScores(hands);

    hands.Use(Key::Escape, "Corner/Pause");
    // The same button leads to the free camera and back. Only the way out asks a question, and the
    // way back is tried once the robot is ready, so that it can be alive within 2 seconds.
    Click("Pause/Frame/FreeCamera");
    Click("Question/Window/Agree");
    REQUIRE(Reaches(match, HUDStage::FreeCamera));
    REQUIRE(match.RunUntil([] { return HUD::SecondsUntilRobotIsReady() <= 0; }, 10));
    hands.Use(Key::Escape, "Corner/Pause");
    Click("Pause/Frame/FreeCamera");
    REQUIRE(match.RunUntil([&] { return me.IsAlive(); }, 2));

    // The player is on the human side, so a win for the aliens has to show as a loss.
    match.End(AlienTeam);
    REQUIRE(match.RunUntil([] { return IsOnScreen("Roundup/Total"); }, 12));
    CHECK(IsOnScreen("Roundup/Loss"));
    Click("Continue");
    Click("Maps/Third");
    // Votes count from zero, so the third map is number 2.
    CHECK(MatchManager::OwnVote() == 2);
  }
}
