/*
 * Schedules a camera shake for when the blast's wave arrives: a distance of 100 at a velocity of
 * 50 takes 2 seconds.
 */
#include "effects/shock_wave.h"

#include "camera/car_smooth_follow.h"
#include "effects/distant_sound.h"
#include "tuning/camera_recoil.h"
#include "tuning/camera_settings.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"

void SendShockWave(Vector3 place, float power) {
  // Without power, or without a camera to shake, nothing is scheduled.
  if (power <= 0 || !CarSmoothFollow::Instance) return;
  CarSmoothFollow::Instance->ExplosionAfterTime(
      DistanceFromCamera(place) / std::max(1.f, GameSettings::Audio().shockwaveVelocity),
      {.position = place,
       .power = power,
       .curves = CameraRecoil::Named(GameSettings::Camera().explosionScriptable)});
}
