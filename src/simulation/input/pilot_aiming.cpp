// Going into the sights, zooming, and leaving them.
#include "base/clock.h"
#include "base/easing.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/input.h"
#include "input/keybind_mapper.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

using enum ActiveControlType;

constexpr float ZoomPerNotch = 0.15f, ZoomTime = 0.08f;

// Who looks through the sights already goes on while the next gun comes up.
static bool CanAim(const Player& robot) {
  const CarGun* gun = robot.ActiveCarGun();
  return robot.IsAlive() && gun && (robot.aiming || gun->gunReadyToAim || gun->recharging);
}

static void WantSights(Pilot& pilot, bool areWanted) {
  pilot.SetActiveControlType(pilot.firstPersonMode ? (areWanted ? FPGun : FP) : (areWanted ? Gun : Vehicle));
}

// A held key keeps asking, since the gun may not be ready
// yet. One that is up leaves a touch button's wish alone.
static void ReadAimKey(Pilot& pilot, const Player& robot) {
  if (!robot.IsAlive()) return;
  if (UISettings::Current().toggleAds) {
    if (KeybindMapper::WasPressed(Controls::AimDownSights)) pilot.ToggleAiming();
  } else if (const bool isDown = KeybindMapper::IsDown(Controls::AimDownSights);
             isDown || KeybindMapper::WasReleased(Controls::AimDownSights)) {
    WantSights(pilot, isDown);
  }
}

void Pilot::ToggleAiming() {
  if (!Player::LocalPlayer || ScreenState::Current().arrangingHud) return;
  const ActiveControlType control = Player::LocalPlayer->activeControl;
  WantSights(*this, control == (firstPersonMode ? FP : Vehicle));
}

void Pilot::SetActiveControlType(ActiveControlType type, bool force) {
  Player* robot = Player::LocalPlayer;
  if (!robot) return;
  if (type == Gun && !CanAim(*robot)) type = Vehicle;
  if (type == Vehicle && robot->activeControl == Gun && !force) {
    // The zoom gets a head start, so that the robot doesn't flash up magnified.
    if (!IsQueueStopADS()) timeToStopADS = Clock::Now() + GameSettings::Camera().timeToDelayExitADS;
    return;
  }
  timeToStopADS = -1;
  robot->SetActiveControl(type);
}

void Pilot::UpdateAiming() {
  const Player* robot = Player::LocalPlayer;
  if (!robot) return;
  const bool isExitDue = IsQueueStopADS() && Clock::Now() >= timeToStopADS;
  if (isExitDue || (!robot->IsAlive() && robot->activeControl != Vehicle))
    SetActiveControlType(Vehicle, true);

  if (MatchManager::Instance && MatchManager::Instance->matchFinished) {
    if (robot->activeControl != Vehicle) SetActiveControlType(Vehicle);
  } else if (const ScreenState& screens = ScreenState::Current(); !screens.typing && !screens.CoversMatch()) {
    ReadAimKey(*this, *robot);
    if (robot->aiming && !IsQueueStopADS()) aimZoom = Clamp01(aimZoom + ZoomPerNotch * Input::Wheel());
  } else if (Input::WasReleased(KeybindMapper::KeyOf(Controls::AimDownSights)) &&
             !UISettings::Current().toggleAds) {
    WantSights(*this, false);
  }
  aimZoomSliderValueSmooth =
      Spring(aimZoomSliderValueSmooth, aimZoom, aimZoomSpeed, ZoomTime, Clock::FrameTime());
}
