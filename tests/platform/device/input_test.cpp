/*
 * Feeds made-up events or scripts into the input system and checks what a game sees frame by
 * frame. Events go in before a frame runs, and presses, releases and touch phases are then read
 * for that frame, so the order of feeding and running matters. The fixture's Frame does both for
 * exactly one frame.
 */
#include "device/input.h"

#include <doctest/doctest.h>

#include "device/device.h"
#include "device/input_script.h"
#include "device/keyboard.h"
#include "picture/display.h"
#include "support/test_game.h"

namespace {
struct Hands : EmptyGame {
  void Frame(const std::vector<InputEvent>& events = {}) {
    Input::Feed(events);
    Run(frameTime);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Hands, "A press or a tap shorter than a frame is not lost") {
  Frame({{InputEvent::KeyDown, Key::Space},
         {InputEvent::KeyUp, Key::Space},
         {InputEvent::FingerDown},
         {InputEvent::FingerUp}});
  // Both edges show in the same frame although the key is already up again.
  CHECK((Input::WasPressed(Key::Space) && Input::WasReleased(Key::Space) && !Input::IsDown(Key::Space)));
  CHECK(Input::Touches()[0].phase == TouchPhase::Began);
  Frame();
  CHECK(!Input::WasPressed(Key::Space));
  // The finger's end was held back for a frame, so that its beginning could be seen first.
  CHECK(Input::Touches()[0].phase == TouchPhase::Ended);
  Frame();
  CHECK(Input::Touches().empty());
}

TEST_CASE_FIXTURE(Hands, "Losing the focus lets go of keys and fingers, and the mouse turns nothing") {
  Frame({{InputEvent::KeyDown, Key::W}, {InputEvent::FingerDown}});
  Frame({{InputEvent::FocusLost}});
  // No KeyUp was fed; losing the focus makes the release itself.
  CHECK((!Input::HasFocus() && !Input::IsDown(Key::W) && Input::WasReleased(Key::W)));
  CHECK(Input::Touches()[0].phase == TouchPhase::Cancelled);
  Frame({{.kind = InputEvent::MouseMove, .moved = {50, 0}}});
  CHECK(Input::Axis(InputAxis::MouseX) == 0);
  Frame({{InputEvent::FocusGained}});
  CHECK((Input::HasFocus() && Input::Touches().empty()));
}

TEST_CASE_FIXTURE(Hands, "Key axes rise alike at any frame rate, and turn round at once") {
  for (const float rate : {30.f, 120.f}) {
    frameTime = 1 / rate;
    // Drops the keys still held from the round before.
    Input::Reset();
    Input::Feed({{InputEvent::KeyDown, Key::D}, {InputEvent::KeyDown, Key::DownArrow}});
    Run(0.1f);
    // 0.1 seconds are 3 frames at one rate and 12 at the other, and both must reach 0.8.
    CHECK(Input::Axis(InputAxis::Horizontal) == doctest::Approx(0.8));
    Input::Feed({{InputEvent::KeyUp, Key::D}, {InputEvent::KeyDown, Key::A}});
    Run(0.1f);
    // The axis starts from zero when the direction turns. Sliding down from 0.8 at the same pace,
    // it would only have reached 0.
    CHECK(Input::Axis(InputAxis::Horizontal) == doctest::Approx(-0.8));
    // Held for 0.2 seconds, the axis would be at 1.6 if it were not limited to 1.
    CHECK(Input::Axis(InputAxis::Vertical) == -1);
  }
}

TEST_CASE_FIXTURE(Hands, "On a phone the mouse is a finger and nothing else") {
  Device::kind = DeviceKind::Phone;
  Frame({{.kind = InputEvent::MouseMove, .place = {10, 20}, .moved = {5, 5}}});
  CHECK((Input::Events().empty() && Input::Axis(InputAxis::MouseX) == 0));
  Frame({{InputEvent::KeyDown, Key::Mouse0}});
  Frame({{.kind = InputEvent::MouseMove, .place = {15, 20}}});
  REQUIRE(Input::Touches().size() == 1);
  // The movement comes from the places, 15 less 10, as this event gives no movement of its own.
  CHECK(Input::Touches()[0].moved == Vector2{5, 0});
  CHECK(!Input::IsDown(Key::Mouse0));
}

TEST_CASE("Every key lies at one place and has that place's label") {
  std::map<Key, int> places;
  // Counts the places of each key, so a key that is missing fails below just like one that lies
  // twice.
  for (int scancode = 0; scancode < 512; scancode++) places[KeyAtScancode(scancode)]++;
  for (const Key key : Enumerators<Key>())
    if (key != Key::None && key < Key::Mouse0) CHECK_MESSAGE(places[key] == 1, NameOf(key));
  for (const auto& [key, label] : std::map<Key, std::string>{{Key::Z, "Z"},
                                                             {Key::Alpha9, "9"},
                                                             {Key::Tab, "Tab"},
                                                             {Key::Return, "Enter"},
                                                             {Key::Slash, "/"},
                                                             {Key::LeftArrow, "Left"},
                                                             {Key::Home, "Home"},
                                                             {Key::KeypadEnter, "Num Enter"},
                                                             {Key::Mouse1, "Right Mouse"},
                                                             {static_cast<Key>(999), ""}})
    CHECK(KeyLabel(key) == label);
}

TEST_CASE_FIXTURE(Hands, "A script plays keys, mouse, text and fingers at their times") {
  // A # starts a remark, except after type, where it belongs to the text.
  REQUIRE(InputScript::Play(
      "# a drive\n0.1 press W 0.5  # off we go\n0.2 look 300 0 0.2\n1 drag 10 20 110 20 0.5\n"
      "2 type gg #1\n3 touch 2 50 60\n3.1 touch 2 70 60\n3.5 lift 2"));
  float looked = 0;
  // The comma adds up the axis and then returns false, so the full 0.5 seconds run. W is held from
  // 0.1 to 0.6 and is therefore still down afterwards.
  RunUntil([&] { return looked += Input::Axis(InputAxis::MouseX), false; }, 0.5f);
  CHECK(looked == doctest::Approx(30));
  CHECK(Input::IsDown(Key::W));
  REQUIRE(RunUntil([] { return Input::WasReleased(Key::Mouse0); }, 1.1f));
  // The script counts y from the opposite edge of the screen to Input::Mouse, hence the height
  // less 20.
  CHECK(Input::Mouse() == Vector2{110, Display::Size().y - 20});
  CHECK(!Input::IsDown(Key::W));
  REQUIRE(RunUntil([] { return !Input::Events().empty(); }, 1));
  CHECK(Input::Events()[0].text == "gg #1");
  REQUIRE(RunUntil([] { return !Input::Touches().empty() && Input::Touches()[0].IsOver(); }, 2));
  CHECK(Input::Touches()[0].place.x == 70);
}

TEST_CASE_FIXTURE(Hands, "A script with a wrong line plays nothing") {
  // Each wrong line follows a good one. W must stay up, so a script has to be checked to its end
  // before any of it plays.
  for (const std::string wrong :
       {"soon down A", "1 jump", "1 down Banana", "1 click 5", "1 up A B", "1 lift 3"}) {
    CHECK_MESSAGE(!InputScript::Play("0 down W\n" + wrong), wrong);
    Frame();
    CHECK(!Input::IsDown(Key::W));
  }
}
