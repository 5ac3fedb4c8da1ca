/*
 * Collects what disturbs the view and works out its effect for the current frame. Add, AddShot and
 * Flinch only record a cause; Advance ages the records, drops those that have run out and writes
 * turn, shift and pan. Blasts and buzzes are summed as angles, while shots are chained as
 * rotations. Advance should run once a frame, as each call moves phases and easing on by the given
 * seconds. Recoil curves are held as plain pointers, so they must outlive the effects that use
 * them.
 */
#include "camera/camera_shake.h"

#include <numbers>

#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "core/debug_values.h"
#include "tuning/camera_recoil.h"
#include "tuning/camera_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float LeastPower = 0.001f, FullPower = 100, LeastShare = 0.01f, NearestDistance = 5;
constexpr float EffectDuration = 3, ShotDuration = 2;
constexpr float WaveDegreesPerPower = 0.075f, RattleDegreesPerPower = 0.5f, RattleDecay = 8;
constexpr float TurboBuzzRate = 60, HoverBuzzRate = 100;      // radians a second
constexpr float BuzzPeriod = std::numbers::pi_v<float> / 10;  // whole turns of both
constexpr float RecoilFieldOfView = 50;                       // that the curves are authored for
constexpr float PanDecay = 24, PanRate = 35;

float ShareAt(float distance) {
  const float full = GameSettings::Camera().explosionEffectMinDistance;
  // Falls with the square of the distance: where the full effect reaches 5 units, a quarter is
  // left at 10.
  return distance <= full ? 1 : full * full / (distance * distance);
}

Vector3 AtRandom(float most) {
  return {Chance().Real(-most, most), Chance().Real(-most, most), Chance().Real(-most, most)};
}

float HalfHeight(float fieldOfView) {
  return std::tan(fieldOfView / 2 / DegreesPerRadian);
}
}  // namespace

bool CameraShake::Add(const Jolt& jolt, Vector3 feltAt) {
  // Written as a negation so that a power of NaN is refused too; it would otherwise spoil the
  // summed turn until the effect ran out.
  if (!(jolt.power >= LeastPower) || !std::isfinite(jolt.power) || !IsFinite(jolt.position)) return false;
  const float least = jolt.curves ? jolt.curves->minMagnitudeToShow : LeastShare;
  // Without curves the limit of 0.01 is reached at ten times the distance of full effect. Power
  // plays no part in this test.
  if (jolt.fixedDistance < 0 && ShareAt(Distance(jolt.position, feltAt)) < least) return false;
  explosionEffects.push_back({jolt, Clock::Now(), int(Clock::FrameNumber())});
  return true;
}

void CameraShake::AddShot(const CameraRecoil* recoil, bool isAiming) {
  panAngle = NormalizeAngle(panAngle + Chance().Real(30, 90));
  // Turning Right about Forward keeps the pan in the plane of the picture, with a length of 0.4 to
  // 1.
  panGoal = About(Forward, std::max(panAngle, 0.f)) * Right * Chance().Real(0.4f, 1);
  if (recoil) shots.push_back({recoil, Clock::Now(), int(Clock::FrameNumber()), isAiming});
}

void CameraShake::Flinch(float mostDegrees) {
  // Replaces an earlier flinch rather than adding to it, and leaves out roll.
  flinchAngles = Scale(AtRandom(mostDegrees), {1, 1, 0});
}

void CameraShake::Advance(const Situation& situation, float seconds) {
  // Has to be cleared first, since both effects and shots add to it below.
  shift = {};
  std::erase_if(explosionEffects,
                [](const Effect& one) { return Clock::Since(one.startTime) > EffectDuration; });
  Vector3 angles = AdvanceBuzz(situation, seconds);
  for (Effect& effect : explosionEffects) angles += AdvanceEffect(effect, situation.place, seconds);
  // Half the usual field of view halves these angles, so they cross about as much of the picture.
  // Flinch and recoil join later and are not scaled here.
  angles *= situation.fieldOfView / situation.usualFieldOfView;
  DebugValues::Current().shakingAngles = angles;
  turn = AdvanceShots(situation, seconds) * Euler(angles + AdvanceFlinch(seconds));
}

Vector3 CameraShake::AdvanceEffect(Effect& effect, Vector3 place, float seconds) {
  const CameraSettings& settings = GameSettings::Camera();
  const Jolt& jolt = effect.jolt;
  const float age = Clock::Since(effect.startTime);
  const bool isFixed = jolt.fixedDistance > 0;
  const float share =
      ShareAt(isFixed ? jolt.fixedDistance : std::max(Distance(place, jolt.position), NearestDistance));

  if (jolt.curves) {
    const float strength =
        share * std::min(1.f, jolt.power / FullPower) * settings.globalScreenShakeMultiplierScriptables;
    shift += jolt.curves->GetPositionAtTimeSinceShot(age, true) * strength;
    return jolt.curves->GetEulerAnglesAtTimeSinceShot(age, true, effect.frame) * strength;
  }
  const float power = jolt.power * settings.globalScreenShakeMultiplier;
  if (!jolt.isWave) {
    // While time stands still, new random angles would keep the picture trembling.
    if (seconds <= 0) return {};
    // With share and multiplier at 1, power 2 rattles by up to 1 degree at first and 0.14 after a
    // quarter of a second.
    return AtRandom(share * power * RattleDegreesPerPower * std::exp(-RattleDecay * age));
  }

  // It slows down as it dies away.
  effect.phase += seconds * 100 * settings.screenShakeWaveSpeed * std::pow(0.65f, 5 * age);
  const float left = std::pow(settings.screenShakeWaveExponent, 15 * age * settings.screenShakeDecaySpeed);
  // The phase is summed frame by frame because its rate changes with age; sine of rate times age
  // would jump about.
  return jolt.axis * ((isFixed ? 1 : share) * power * WaveDegreesPerPower * left * std::sin(effect.phase));
}

Vector3 CameraShake::AdvanceBuzz(const Situation& situation, float seconds) {
  // In this period the two buzzes make 3 and 5 whole turns, so wrapping causes no jump and the
  // time stays small enough for a precise sine.
  buzzTime = std::fmod(buzzTime + seconds, BuzzPeriod);
  const float roll = situation.turboBuzz * std::sin(buzzTime * TurboBuzzRate) +
                     situation.hoverBuzz * std::sin(buzzTime * HoverBuzzRate);
  return Forward * (roll * GameSettings::Camera().globalScreenShakeMultiplier);
}

Vector3 CameraShake::AdvanceFlinch(float seconds) {
  const GameGraphicsSettings& graphics = GameSettings::Graphics();
  // The shown angles chase a goal that itself sinks to zero, so a flinch swells and fades without
  // a jump.
  flinchShown = Damp(flinchShown, flinchAngles, graphics.flinchAnglesSmoothSpeed, seconds);
  flinchAngles = Damp(flinchAngles, {}, graphics.flinchAnglesDampToZeroSpeed, seconds);
  return flinchShown;
}

Rotation CameraShake::AdvanceShots(const Situation& situation, float seconds) {
  panGoal = Damp(panGoal, {}, PanDecay, seconds);
  pan = Damp(pan, panGoal, PanRate, seconds);

  // Zoomed in, the same kick would cross much more of the picture.
  const float felt =
      Blend(situation.fieldOfView, RecoilFieldOfView, GameSettings::Camera().fovRecoilLerpToOne);
  // The cap keeps a wide view from enlarging the kick. With no blending, a field of view of 25
  // degrees leaves about 0.48 of it.
  const float strength =
      std::min(1.f, HalfHeight(felt) / HalfHeight(RecoilFieldOfView)) * situation.recoilFactor;
  std::erase_if(shots, [](const GunShot& shot) { return Clock::Since(shot.timeShot) > ShotDuration; });
  Rotation kick;
  for (const GunShot& shot : shots) {
    const float age = Clock::Since(shot.timeShot);
    kick = kick *
           Euler(shot.recoil->GetEulerAnglesAtTimeSinceShot(age, !shot.aiming, shot.frameShot) * strength);
    shift += shot.recoil->GetPositionAtTimeSinceShot(age, !shot.aiming);
  }
  return kick;
}
