/*
 * Turns this frame's mouse movement, or on a phone the movement of the fingers, into a turn of the
 * view, and adds the tilt of the device if the player has chosen that. Read scales the sum by
 * sensitivity, acceleration and zoom. The fingers are remembered between frames with the role they
 * got on coming down, so Read has to run in each frame, even during a pause.
 */
#include "input/look_input.h"

#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "device/input.h"
#include "input/joystick.h"
#include "tuning/camera_settings.h"
#include "tuning/control_settings.h"
#include "tuning/game_settings.h"
#include "widgets/canvas.h"

namespace {
constexpr float DegreesPerInch = 70.4f, DpiOnIOS = 320;
constexpr float TunedFrameTime = 1 / 60.f;  // so that a move of the hand turns equally far at any frame rate

float Sensitivity(bool isInSights) {
  const UISettings& chosen = UISettings::Current();
  const ControlSettings& controls = GameSettings::Controls();
  const float onPhone = isInSights ? controls.aimSensMultiplierMobile : controls.ADSAimSensMultiplierMobile;
  return (isInSights ? chosen.aimSensitivity : chosen.sensitivity) *
         (Device::kind == DeviceKind::Phone ? onPhone : controls.pcAimSensMultiplier);
}

float Acceleration(Vector3 moved, float seconds) {
  // A frame without length would divide by zero below.
  if (seconds <= 0) return 0;
  const ControlSettings& controls = GameSettings::Controls();
  // The move is rescaled to a frame of 1/60 s and capped before the multipliers. A move of 4 in
  // 1/30 s counts as 2, just like a move of 2 in 1/60 s.
  return std::min(Length(moved) * TunedFrameTime / seconds, controls.maxAimAccel) *
         UISettings::Current().acceleration * controls.aimAccelerationMultiplier;
}

Vector3 Tilted(float seconds) {
  const UISettings& chosen = UISettings::Current();
  if (!chosen.useGyro) return {};
  const Vector3 rate = Input::TiltRate();
  return Vector3{-rate.x, -rate.y, 0} * (chosen.gyroSensitivity * seconds / TunedFrameTime);
}

bool IsIOS() {
  return Device::PlatformName() == "iOS";
}

const Touch* TouchOf(int finger) {
  const auto found = std::ranges::find(Input::Touches(), finger, &Touch::finger);
  return found == Input::Touches().end() ? nullptr : &*found;
}
}  // namespace

Vector3 LookInput::Read(bool isInSights, float zoom, float seconds) {
  // Read before the pause is checked: a finger is taken up only in the frame in which it comes
  // down, so one that landed during the pause would otherwise be ignored until it is lifted.
  const Vector3 moved = GetLookDelta();
  if (ScreenState::Current().paused) return {};
  // The tilt gets the sensitivity but no acceleration, which depends on the hand's move alone.
  Vector3 turn = (moved + Tilted(seconds)) * Sensitivity(isInSights) + moved * Acceleration(moved, seconds);
  turn.x *= GameSettings::Camera().xMouseTouchDeltaMultiplier;
  return turn * zoom;
}

Vector3 LookInput::GetLookDelta() {
  if (Device::kind == DeviceKind::Phone) return GetLookDeltaFromTouches();
  return {-Input::Axis(InputAxis::MouseY), Input::Axis(InputAxis::MouseX), 0};
}

Vector3 LookInput::GetLookDeltaFromTouches() {
  TrackFingers();
  const bool isAnyOnView = std::ranges::count(fingers, Role::OnOpenView, &Finger::role) > 0;
  Vector2 pixels;
  for (Finger& finger : fingers) {
    // TrackFingers has just dropped each finger that has no touch, so there is one to find.
    const Touch& touch = *TouchOf(finger.id);
    if (touch.phase == TouchPhase::Began || touch.moved == Vector2{}) continue;
    // Comes after the test for no movement, so that the flag is used up by the first real move and
    // not by a finger at rest.
    if (std::exchange(finger.skipsFirstMove, false)) continue;
    if (finger.role == (isAnyOnView ? Role::OnOpenView : Role::OnFireButton)) pixels = pixels + touch.moved;
  }
  const float dpi = IsIOS() ? DpiOnIOS : Device::Dpi();
  // Pixels over dots per inch are inches: 320 pixels at 320 dpi make one inch, or 70.4 degrees
  // before sensitivity.
  return Vector3{-pixels.y, pixels.x, 0} * (DegreesPerInch / dpi);
}

void LookInput::TrackFingers() {
  std::erase_if(fingers, [](const Finger& finger) {
    const Touch* touch = TouchOf(finger.id);
    // A touch that begins under a known number is a new one. Its old entry goes, or the finger
    // would be listed twice after the loop below.
    return !touch || touch->phase == TouchPhase::Began;
  });
  const CameraSettings& camera = GameSettings::Camera();
  const bool skips = IsIOS() ? camera.waitForTouchFirstMoveIOS : camera.waitForTouchFirstMoveAndroid;
  for (const Touch& touch : Input::Touches())
    if (touch.phase == TouchPhase::Began) fingers.push_back({touch.finger, RoleOf(touch), skips});
  // The joystick may hold a finger that came down elsewhere. Such a finger stays blocked until it
  // is lifted, even if the joystick lets go of it.
  for (Finger& finger : fingers)
    if (Joystick::Current().IsHeldBy(finger.id)) finger.role = Role::Blocked;
}

// Every control but the trigger keeps its finger to itself.
LookInput::Role LookInput::RoleOf(const Touch& touch) {
  const std::vector<Panel*> under = AllUnderPoint(touch.place);
  if (!under.empty())
    return std::ranges::all_of(under, [](const Panel* panel) { return panel->Object().name == "Fire"; })
               ? Role::OnFireButton
               : Role::Blocked;
  return Joystick::Current().IsTouchInsideJoystickArea(touch.place, touch.finger) ? Role::Blocked
                                                                                  : Role::OnOpenView;
}
