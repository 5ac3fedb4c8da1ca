// LABELS real_time
#include <doctest/doctest.h>

#include "camera/aim_ray.h"
#include "camera/look_angles.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "device/device.h"
#include "hud/hud.h"
#include "input/keybind_mapper.h"
#include "matchmaking/network_manager.h"
#include "robot/player.h"
#include "support/full_menu.h"
#include "support/local_backend.h"
#include "tutorial/tutorial.h"

namespace {
// A game in which the main menu has just been opened for a player who hasn't done the tutorial.
// The tests go on in pairs: Says waits for a lesson's words, then a key or touch carries it out.
// Win plays the closing fight for both kinds of device.
struct Newcomer : TestGame {
  LocalBackend backend;
  // Where the firing finger is now; Fire sets it and TurnToEnemy drags it along.
  Vector2 finger;

  explicit Newcomer(DeviceKind device = DeviceKind::Desktop) {
    Device::kind = device;
    HUD::PlaceEvenUnseen();
    OpenMainMenu(*this, true);
    AcceptPrivacy();
    AwaitAnswers();
    Run(0.1f);
  }
  // The kind of device is shared by the whole program, so tests that follow a phone would
  // otherwise run as one.
  ~Newcomer() { Device::kind = DeviceKind::Desktop; }

  bool Says(const std::string& words, float mostSeconds = 12) {
    // Looks into both kinds of popup each frame and is content with part of the text. It returns
    // false when the time is up, so callers wrap it in REQUIRE where the lesson must come.
    return RunUntil(
        [&] {
          for (const char* popup : {"Timed", "Confirm"})
            if (IsOnScreen(popup) && TextAt(popup).find(words) != std::string::npos) return true;
          return false;
        },
        mostSeconds);
  }

  void Begin() {
    Click("Tutorial/Window/Start");
    REQUIRE(Says("Welcome to the battlefield", 30));
    CHECK(ScreenState::Current().wantsCursor);
    Run(0.5f);
    Click("Confirm/Window/Continue");
  }

  void Hold(const std::vector<InputEvent>& down, const std::vector<InputEvent>& up, float seconds = 0.6f) {
    // The keys go down in one frame, stay down while the time runs, and come up in another.
    FeedFrame(down);
    Run(seconds);
    FeedFrame(up);
  }
  void HoldKey(Key key, float seconds = 0.6f) {
    Hold({{InputEvent::KeyDown, key}}, {{InputEvent::KeyUp, key}}, seconds);
  }

  // Keeps the crosshair on the nearest enemy: with the mouse, or with the finger that fires.
  void TurnToEnemy() {
    // Each frame makes up 0.3 of the missing angle: 10 degrees become 7, then 4.9, so the aim
    // closes in without swinging past.
    constexpr float Steadiness = 0.3f, PixelsPerDegree = 4, MouseCounts = 10;
    const Player& me = *Player::LocalPlayer;
    const auto distance = [&](const Player* enemy) {
      // The dead rank last, so if the nearest one found is dead, nobody is left to aim at.
      return enemy->IsAlive() ? Distance(enemy->centerPosition, me.centerPosition) : NoLimit;
    };
    const auto enemy = std::ranges::min_element(me.enemyList, {}, distance);
    // The end of the list must be ruled out before the enemy is read, since an empty list gives
    // just that.
    if (!me.IsAlive() || enemy == me.enemyList.end() || !(*enemy)->IsAlive()) return;
    const Ray sight = CrosshairRay();
    const Vector3 missing = LookAngles((*enemy)->centerPosition - sight.start) - LookAngles(sight.direction);
    const Vector2 turn = Vector2{NormalizeAngle(missing.y), -missing.x} * Steadiness;
    if (Device::kind == DeviceKind::Desktop) {
      Input::Feed({{.kind = InputEvent::MouseMove, .moved = turn * MouseCounts}});
    } else {
      // The mouse reports how far it moved, but a finger reports where it is, so the turns have to
      // add up.
      finger = finger + turn * PixelsPerDegree;
      Input::Feed({{.kind = InputEvent::FingerMove, .place = finger}});
    }
  }

  void Fire(bool isDown) {
    const bool isTouch = Device::kind == DeviceKind::Phone;
    // Only pressing puts the finger on the button; letting go happens wherever aiming has dragged
    // it.
    if (isTouch && isDown) finger = PixelOf("Fighting/Fire");
    const InputEvent touch{.kind = isDown ? InputEvent::FingerDown : InputEvent::FingerUp, .place = finger};
    FeedFrame({isTouch ? touch : InputEvent{isDown ? InputEvent::KeyDown : InputEvent::KeyUp, Key::Mouse0}});
    // The hook aims before each frame until the fire is released. It holds this object, so
    // Fire(true) needs a Fire(false) after it.
    beforeFrame = nullptr;
    if (isDown) beforeFrame = [this] { TurnToEnemy(); };
  }

  void Win() {
    REQUIRE(Says("Kill 3 enemies"));
    Fire(true);
    // Waits up to 24 times ten seconds for each message. Dying in between is no failure: the robot
    // is sent in again and the fight goes on. If the tries run out, the count of kills below shows
    // it.
    for (const char* words : {"Kill 3 enemies. 1/3", "Kill 3 enemies. 2/3", "Tutorial completed!"})
      for (int i = 0; i < 24 && !Says(words, 10); i++) {
        if (!IsOnScreen("Spawn/Frame/Deploy")) continue;
        // The fire is let go before the click on Deploy and taken up again once the robot is in.
        Fire(false);
        Click("Spawn/Frame/Deploy");
        Run(0.5f);
        Fire(true);
      }
    Fire(false);
    CHECK(Player::LocalPlayer->kills >= 3);
    Click("Confirm/Window/Continue");  // meant for an enemy
    Run(2.5f);
    // A click right after the victory must not close the message, which has to be there still
    // after 2.5 seconds.
    REQUIRE(IsOnScreen("Confirm"));
    if (Device::kind == DeviceKind::Phone) {
      Click("Confirm/Window/Continue");
    } else {
      Strike(Key::Space);  // a jump away from the others
      Run(2);
      Strike(Key::Escape);
      CHECK(ScreenState::Current().paused);
      HUD::Instance->LeaveToMainMenu();
    }
    REQUIRE(RunUntil([] { return IsOnScreen("Pages/Home"); }, 30));
    Run(0.2f);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Newcomer, "a newcomer learns by keys and mouse, wins, and is not asked again") {
  // A changed key, so that the lesson further down must name G and not the default.
  KeybindMapper::BindKeybind(Controls::Turbo, Key::G);
  Begin();
  REQUIRE(Says("W, A, S and D"));
  HUD::Instance->TogglePause();
  Run(0.1f);
  // Leaving is refused during the tutorial: the lesson stays up and the chat says why.
  HUD::Instance->LeaveToMainMenu();
  Run(0.1f);
  CHECK(IsOnScreen("Timed"));
  CHECK(TextAt("Chat/Lines/Rows") == "You must finish the tutorial before exiting to the main menu.");
  Run(700);  // longer than any match
  // One of the four keys named is enough for this lesson.
  HoldKey(Key::D);
  REQUIRE(Says("mouse"));
  HoldKey(Key::Mouse0);
  REQUIRE(Says("secondary"));
  HoldKey(Key::Alpha2);
  REQUIRE(Says("primary"));
  HoldKey(Key::Alpha1);
  REQUIRE(Says("right click"));
  HoldKey(Key::Mouse1);
  REQUIRE(Says("Press G to boost"));
  HoldKey(Key::G);
  Win();
  CHECK_FALSE(IsOnScreen("Popups/Tutorial"));
  CHECK_FALSE(Session::Current().inTutorial);
}

TEST_CASE("a newcomer learns by touch; who leaves early is asked again, and plays on without lessons") {
  Newcomer game(DeviceKind::Phone);
  game.Begin();
  const auto finger = [](InputEvent::Kind kind, Vector2 place) {
    return InputEvent{.kind = kind, .place = place};
  };
  const auto touch = [&](Vector2 from, Vector2 to) {
    FeedFrame({finger(InputEvent::FingerDown, from)});
    // A drag when the places differ, and a long press of 0.6 seconds when they are the same.
    game.Hold({finger(InputEvent::FingerMove, to)}, {finger(InputEvent::FingerUp, to)});
  };
  REQUIRE(game.Says("left side"));
  touch({200, 200}, {200, 400});
  REQUIRE(game.Says("right side"));
  // Nothing is touched after the lesson on the right side, so it has to give way to this one by
  // itself.
  REQUIRE(game.Says("shoot button"));
  CHECK(PanelAt("Tutorial/Highlight").Holds(PixelOf("Fighting/Fire")));
  touch(PixelOf("Fighting/Fire"), PixelOf("Fighting/Fire"));
  // doctest runs the case afresh for each subcase, so the lessons above are gone through twice.
  SUBCASE("to the end") {
    for (const char* weapon : {"secondary", "primary"}) {
      REQUIRE(game.Says(weapon));
      // The same swipe of 120 pixels to the left serves for both weapons: the first changes to the
      // secondary, the next back to the primary.
      touch(PixelOf("Vehicle/Weapon"), PixelOf("Vehicle/Weapon") - Vector2{120, 0});
    }
    for (const char* way : {"zoom into", "zoom back out"}) {
      REQUIRE(game.Says(way));
      touch(PixelOf("Fighting/Aim"), PixelOf("Fighting/Aim"));
    }
    REQUIRE(game.Says("turbo"));
    touch(PixelOf("Fighting/Turbo"), PixelOf("Fighting/Turbo"));
    game.Win();
  }
  SUBCASE("left early") {
    NetworkManager::LeaveRoomSafe();
    REQUIRE(game.RunUntil([] { return IsOnScreen("Popups/Tutorial"); }, 30));
    Click("Tutorial/Window/Decline");
    // Declining counts as having completed it.
    CHECK(Tutorial::TutorialCompleted());
    CHECK_FALSE(Session::Current().inTutorial);
  }
}
