// Switching the local robot between the view from behind, its sights and the driver's seat.
#include "assembly/antena_wobble.h"
#include "base/clock.h"
#include "camera/car_smooth_follow.h"
#include "core/ui_settings.h"
#include "input/pilot.h"
#include "robot/player.h"
#include "sound/mixer.h"
#include "tuning/camera_settings.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

namespace {
template <class T>
T OfTeam(const std::vector<T>& byTeam, int team) {
  return byTeam.empty() ? T{} : byTeam[std::clamp<int>(team, 0, byTeam.size() - 1)];
}

void PlaySightSound(const std::vector<std::string>& sounds, int team) {
  Mixer::Play(Sound::Named(OfTeam(sounds, team)), SoundGroup::Interface,
              OfTeam(GameSettings::Audio().adsSoundVolumesForTeam, team));
}

void StartAiming(Player& robot, CarSmoothFollow& camera) {
  robot.timeLastStartedAiming = Clock::Now();
  // What is near would not fit into the last zoom.
  Pilot& pilot = Pilot::Current();
  pilot.aimZoom = pilot.aimZoomSliderValueSmooth =
      std::min(pilot.aimZoom, GameSettings::General().maxScopeZoomVsDistance.At(camera.currentGunRange));
  PlaySightSound(GameSettings::Audio().adsInSoundsForTeam, robot.team);
  if (GameSettings::Camera().adsSnapToFOVOnZoomIn) camera.SnapFieldOfView();
}

void StopAiming(Player& robot, const CarSmoothFollow& camera) {
  robot.timeLastStoppedAiming = Clock::Now();
  robot.cameraPosWhenStoppedAiming = robot.Object().ToLocal(camera.Object().Position());
}

// They would sway before the lens.
void ShowOrnaments(Player& robot, bool isShown) {
  robot.Object().Walk(Which::InactiveToo, [&](SceneObject& object) {
    if (const AntenaWobble* antenna = object.Find<AntenaWobble>(); antenna && antenna->IsEnabled())
      object.SetActive(isShown);
    return false;
  });
}
}  // namespace

ActiveControlType Player::SetActiveControl(ActiveControlType requested) {
  using enum ActiveControlType;
  const CarGun* gun = ActiveCarGun();
  const ActiveControlType taken = requested == Gun && !(gun && gun->weaponObject) ? Vehicle : requested;
  // Also in the same mode: the player's choice or the robot's parts may be new.
  ShowOrnaments(*this, taken == Vehicle && !UISettings::Current().fpsMode);
  if (std::exchange(activeControl, taken) == taken) return taken;

  CarSmoothFollow& camera = CarSmoothFollow::Provide();
  if (std::exchange(aiming, taken == Gun)) StopAiming(*this, camera);
  if (taken == Gun) StartAiming(*this, camera);
  if (taken == Vehicle) PlaySightSound(GameSettings::Audio().adsOutSoundsForTeam, team);
  return taken;
}
