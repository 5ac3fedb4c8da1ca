#include <doctest/doctest.h>

#include "base/store.h"
#include "base/value.h"
#include "camera/car_smooth_follow.h"
#include "camera/look_angles.h"
#include "catalogue/movement.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "input/keybind_mapper.h"
#include "support/screen.h"
#include "support/test_view.h"

using doctest::Approx;

static Vector3 LookOf(const TestView& view) {
  return LookAngles(view.Follow().lerpedAngleOffset * Forward);
}

TEST_CASE("the mouse turns the view in the same frame") {
  const struct {
    std::string name;
    Vector2 counts;
    float sensitivity;
    bool isPaused;
    float pitch, yaw;
  } rows[] = {{"right", {900, 0}, 0.5f, false, 0, 90},
              {"down, a little slower", {0, -100}, 0.5f, false, 8, 0},
              {"more sensitive", {-100, 0}, 2, false, 0, -40},
              {"never over the top", {0, 9000}, 0.5f, false, -88, 0},
              {"paused", {900, 0}, 0.5f, true, 0, 0}};
  TestView view;
  view.StartOnFloor(Robots::Assault);
  for (const auto& row : rows) {
    CAPTURE(row.name);
    view.Look(0, 0);
    UISettings::Set("SENSITIVITY", row.sensitivity);
    ScreenState::Current().paused = row.isPaused;
    view.MoveMouse(row.counts, view.frameTime);
    CHECK(LookOf(view).x == Approx(row.pitch).epsilon(0.002));
    CHECK(LookOf(view).y == Approx(row.yaw).epsilon(0.002));
  }
}

TEST_CASE("with acceleration, one move of the hand turns equally far at any frame rate") {
  for (const float framesPerSecond : {30.f, 120.f}) {
    TestView view(framesPerSecond);
    view.StartOnFloor(Robots::Assault);
    UISettings::Set("ACCELERATION", 1.f);
    view.MoveMouse({900, 0}, 0.2f);
    CHECK(LookOf(view).y == Approx(144).epsilon(0.01));
  }
}

TEST_CASE("tilt and a gun's handed-over recoil turn the view") {
  TestView view;
  view.StartOnFloor(Robots::Assault);
  view.Follow().AddToLookDelta({-3, 0, 0});
  view.Run(0.1f);
  CHECK(LookOf(view).x == Approx(-3).epsilon(0.002));
  for (const bool usesGyro : {false, true}) {
    UISettings::Set("USE_GYRO", usesGyro);
    FeedFrame({{.kind = InputEvent::Tilt, .tiltRate = {0, -2, 0}}});
    CHECK(LookOf(view).y == Approx(usesGyro ? 2 : 0).epsilon(0.01));
  }
}

TEST_CASE("a finger turns the view by inches; on one kind of phone it has to have moved first") {
  for (const std::string platform : {"Android", "iOS"}) {
    TestView view;
    view.StartOnFloor(Robots::Assault);
    Device::kind = DeviceKind::Phone;
    Device::Pretend().platformName = platform;
    Device::Pretend().dpi = 160;
    UISettings::Set("SENSITIVITY", 0.5f);
    view.Look(0, 0);
    for (int step = 0; step < 3; step++)
      FeedFrame({{.kind = step ? InputEvent::FingerMove : InputEvent::FingerDown,
                  .place = {700.f + 80 * step, 300}}});
    // Two moves of half an inch each, or one of a quarter.
    CHECK(LookOf(view).y == Approx(platform == "iOS" ? 17.6 : 70.4).epsilon(0.02));
    Device::kind = DeviceKind::Desktop;
  }
}

TEST_CASE("a look beyond the movement part's limits is eased back") {
  Movement part;
  part.yAngleLimit = 40;
  part.xAngleMax = 30;
  part.xAngleMin = -10;
  part.angleLimitSoften = 5;
  const Rotation robot = About(Up, 170);
  CHECK(WithinSoftLimits({0, -110, 0}, robot, part, 0.1f).y == Approx(-130));
  CHECK(WithinSoftLimits({-50, 170, 0}, robot, part, 1).x == Approx(-30));
  CHECK(WithinSoftLimits({50, 170, 0}, robot, part, 1).x == Approx(10));
}

TEST_CASE("stored bindings count, and those that name no key don't") {
  TestGame game;
  SealedStore().Write("control_0", int(Key::J));
  SealedStore().Write("control_1", 0);
  SealedStore().Write("control_2", 9999);
  CHECK(KeybindMapper::KeyOf(Controls::Jump) == Key::J);
  CHECK(KeybindMapper::KeyOf(Controls::UseFrontAddon) == Key::Q);
  CHECK(KeybindMapper::KeyOf(Controls::UseBackAddon) == Key::E);
}

TEST_CASE("the robot jumps on its new key only") {
  TestView view;
  view.StartOnFloor(Robots::Assault);
  KeybindMapper::BindKeybind(Controls::Jump, Key::J);
  Strike(Key::Space);
  CHECK(view.robot->timeLastJumped < 0);
  Strike(Key::J);
  CHECK(view.robot->timeLastJumped > 0);
}
