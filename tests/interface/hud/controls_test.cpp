/*
 * Puts fingers on a phone's touch controls and checks whether they steer the stick, turn the view
 * or do neither. The fixture lays out the touch layout without a HUD; the tests then feed finger
 * events, one a frame, and read the stick's axis and the camera's yaw. What a finger works is
 * settled by where it comes down, and its later moves keep to that. Fingers are told apart by
 * number, so one touch needs the same number from down to up.
 */
#include <doctest/doctest.h>

#include "camera/car_smooth_follow.h"
#include "camera/look_angles.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "hud/arranging/customizable_hud_item.h"
#include "input/joystick.h"
#include "input/pilot.h"
#include "objects/template.h"
#include "support/screen.h"
#include "support/test_view.h"

using doctest::Approx;

namespace {
void Finger(InputEvent::Kind kind, int finger, Vector2 place) {
  FeedFrame({{.kind = kind, .place = place, .finger = finger}});
}

// ACCELERATION is 0 and the screen has 100 dpi, which makes the turn proportional to the finger's
// way: the tests count on 0.704 degrees a pixel. Device::kind outlives the fixture, so the
// destructor sets Desktop again, or later tests would start as a phone.
struct Phone : TestView {
  Phone() {
    Device::kind = DeviceKind::Phone;
    Device::Pretend().dpi = 100;
    UISettings::Set("ACCELERATION", 0.f);
    UISettings::Set("BUTTON_OPACITY", 1.f);
    Put("templates/Controls",
        R"({"from": "kit/Screen", "children": [{"name": "Touch", "from": "hud/Touch"}]})");
    StartOnFloor(Robots::Assault);
    Pilot::Current().stick.reset();
    // All of the game's own show, since there is no HUD to choose from them.
    Assets::Find<Template>("Controls")->Place(Origin, [](SceneObject& screen) {
      SceneObject& touch = *screen.At("Touch");
      for (const auto& component : touch.Components())
        if (component->Type().name == "TouchControls") component->SetEnabled(false);
      touch.At("Moving")->SetActive(true);
    });
    Run(0.1f);
  }
  ~Phone() { Device::kind = DeviceKind::Desktop; }
  float Yaw() const { return LookAngles(Follow().angleOffset * Forward).y; }
};
}  // namespace

TEST_CASE_FIXTURE(Phone, "a finger steers the stick or turns the view, by where it comes down") {
  const Vector2 home = PixelOf("Stick"), aside{400, 400}, open{800, 400};
  const float reach = PanelAt("Stick").OnScreen().Size().x / 2, degreesPerReach = reach * 0.704f;
  // A pull is the finger's way to the right in reaches, a reach being half the stick's width. A
  // floating stick centres on the finger, so 0.5 gives 0.5, and 4 is cut to 1. The static one
  // counts from its own middle: 0.25 off at the start plus 0.5 gives 0.75.
  const struct {
    std::string name;
    bool isStatic;
    Vector2 from;
    float pull, axis, yaw;
  } rows[] = {{"floating", false, aside, 0.5f, 0.5f, 0},
              {"floating, dragged out of its area", false, aside, 4, 1, 0},
              {"static, from its own middle", true, home + Vector2{reach / 4, 0}, 0.5f, 0.75f, 0},
              {"beside the static one", true, aside, 1, 0, degreesPerReach},
              {"on the open view", false, open, 1, 0, degreesPerReach},
              {"on the fire button", false, PixelOf("Fire"), -1, 0, -degreesPerReach},
              {"on a control that blocks", false, PixelOf("Jump"), -1, 0, 0}};
  for (const auto& row : rows) {
    CAPTURE(row.name);
    UISettings::Set("STATIC_JOYSTICK", row.isStatic);
    // The yaw is measured from zero, so the turn of the row before has to be undone.
    Look(0, 0);
    const Vector2 to = row.from + Vector2{row.pull * reach, 0};
    Finger(InputEvent::FingerDown, 0, row.from);
    Finger(InputEvent::FingerMove, 0, to);
    CHECK(Joystick::Current().axis.x == Approx(row.axis));
    CHECK(Yaw() == Approx(row.yaw).epsilon(0.01));
    Finger(InputEvent::FingerUp, 0, to);
    CHECK(Joystick::Current().axis == Vector2{});
    // Once the finger is lifted, a floating stick's base has faded, while a static one stays
    // solid.
    CHECK((PanelAt("Stick/Base").Manner().tint.a > 0.9f) == row.isStatic);
  }
}

TEST_CASE_FIXTURE(Phone, "a trigger on the stick's side leaves the stick to the other thumb") {
  PanelAt("Fire").Object().Find<CustomizableHUDItem>()->MoveTo({0.2f, 0.7f});
  FeedFrame({});
  const Vector2 fire = PixelOf("Fire");
  Finger(InputEvent::FingerDown, 0, fire);
  Finger(InputEvent::FingerDown, 1, {300, 400});
  Finger(InputEvent::FingerMove, 1, {600, 400});
  CHECK(Joystick::Current().axis == Vector2{1, 0});
  Finger(InputEvent::FingerMove, 0, fire + Vector2{50, 0});
  // 50 pixels at 0.704 degrees each.
  CHECK(Yaw() == Approx(35.2).epsilon(0.01));
}

TEST_CASE_FIXTURE(Phone, "a thumb that waits for the stick steers as soon as there is one") {
  SceneObject& stick = PanelAt("Stick").Object();
  stick.SetActive(false);
  Finger(InputEvent::FingerDown, 0, {300, 300});
  stick.SetActive(true);
  FeedFrame({});
  Finger(InputEvent::FingerMove, 0, {600, 300});
  CHECK(Joystick::Current().axis == Vector2{1, 0});
  stick.SetActive(false);  // as for the scores
  Run(0.1f);
  stick.SetActive(true);
  FeedFrame({});
  // Finger 0 is still down, so the stick takes it up again without a new event.
  CHECK(Joystick::Current().axis == Vector2{1, 0});
  CHECK(Yaw() == Approx(0));
}

TEST_CASE_FIXTURE(Phone, "a finger on the open view silences the one on the fire button") {
  const Vector2 fire = PixelOf("Fire");
  Finger(InputEvent::FingerDown, 0, fire);
  Finger(InputEvent::FingerDown, 1, {800, 400});
  Finger(InputEvent::FingerMove, 0, fire - Vector2{50, 0});
  CHECK(Yaw() == Approx(0));
  Finger(InputEvent::FingerUp, 1, {800, 400});
  Finger(InputEvent::FingerMove, 0, fire - Vector2{100, 0});
  // Only the second 50 pixels count, since the first were made while finger 1 lay on the open
  // view.
  CHECK(Yaw() == Approx(-35.2).epsilon(0.01));
}

TEST_CASE_FIXTURE(Phone,
                  "the stick drives the robot, keeps its finger, and rests while controls are arranged") {
  Finger(InputEvent::FingerDown, 0, {200, 200});
  Finger(InputEvent::FingerMove, 0, {200, 400});
  Finger(InputEvent::FingerDown, 1, {300, 100});
  Run(2);
  CHECK(Velocity().z > 8);
  CHECK(PixelOf("Base/Knob").y > 240);
  ScreenState::Current().arrangingHud = true;
  Run(frameTime);
  // The finger is still down, yet arranging the HUD lets go of the stick.
  CHECK(Joystick::Current().axis == Vector2{});
}
