// What the person at this machine asks of their robot's movement.
#include "camera/free_spectator.h"
#include "core/screen_state.h"
#include "device/device.h"
#include "device/input.h"
#include "input/joystick.h"
#include "input/keybind_mapper.h"
#include "input/pilot.h"
#include "robot/player.h"
#include "tuning/control_settings.h"
#include "tuning/game_settings.h"
#include "widgets/focus.h"

static Player* LivingRobot() {
  Player* robot = Player::LocalPlayer;
  return robot && robot->IsAlive() && !ScreenState::Current().arrangingHud ? robot : nullptr;
}

static bool KeysDrive() {
  return Device::kind == DeviceKind::Desktop && !ScreenState::Current().typing &&
         !FreeSpectator::Spectating();
}

DrivingStick Pilot::Stick() const {
  if (stick) return {*stick};
  if (FreeSpectator::Spectating()) return {};
  if (const Joystick& touched = Joystick::Current(); touched.joystickUsed)
    return {Length(touched.axis) > GameSettings::Controls().joystickDeadZone ? touched.axis : Vector2{},
            true};
  // A control that was reached with Tab takes the arrows itself.
  if (ScreenState::Current().typing || KeyboardFocus::Holder()) return {};
  return {{Input::Axis(InputAxis::Horizontal), Input::Axis(InputAxis::Vertical)}};
}

void Pilot::Jump() {
  if (Player* robot = LivingRobot()) robot->Jump();
}

void Pilot::UseTurbo() {
  if (Player* robot = LivingRobot()) robot->TryUseTurbo();
}

void Pilot::SetHandBrake(bool isPulled) {
  isPulled &= !ScreenState::Current().arrangingHud;
  handbrakeButtonDown = isPulled;
  if (Player* robot = Player::LocalPlayer) robot->handBraking = isPulled;
}

// A key that is up leaves a button on the screen alone.
void Pilot::ReadDrivingKeys() {
  const Key jump = KeybindMapper::KeyOf(Controls::Jump),
            handBrake = KeybindMapper::KeyOf(Controls::Handbrake);
  if (Input::WasReleased(jump)) jumpButtonDown = false;
  if (Input::WasReleased(handBrake) || (ScreenState::Current().typing && Input::IsDown(handBrake)))
    SetHandBrake(false);
  if (!KeysDrive()) return;
  // It may have been held since before the robot came in.
  if (!handbrakeButtonDown && Input::IsDown(handBrake)) SetHandBrake(true);
  if (ScreenState::Current().paused) return;
  if (KeybindMapper::WasPressed(Controls::Turbo)) UseTurbo();
  if (Input::WasPressed(jump)) {
    jumpButtonDown = Input::IsDown(jump);
    Jump();
  }
}
