/*
 * Aims and fires a bot's gun, and rates its guns against each other. Update turns the look toward
 * a point ahead of the target, spoiled by mistakes that wander, and then lets WorkTrigger fire in
 * bursts. Look, mistake and timers carry over from call to call and move by the frame time, so
 * Update belongs in each frame. Flight time underlies both the lead and the worth of a gun.
 */
#include "bots/bot_gunner.h"

#include "base/easing.h"
#include "base/random.h"
#include "bots/bot_skill.h"
#include "catalogue/movement.h"
#include "catalogue/weapon.h"
#include "robot/player.h"
#include "weapons/bullets/ballistics.h"
#include "weapons/guns/car_gun.h"

namespace {
float FlightTime(const Weapon& weapon, float distance) {
  const float start = weapon.MuzzleVelocity(), gain = weapon.acceleration;
  if (weapon.hitscanInstantRaycast || weapon.closeRangeDamage || start <= 0) return 0;
  if (gain <= 0) return distance / start;
  // Solves distance = start * t + gain * t² / 2 for t, as if the speed had no cap.
  const float speeding = (std::sqrt(start * start + 2 * gain * distance) - start) / gain;
  if (weapon.maxVelocity <= start) return speeding;
  // Past the top speed the rest is flown evenly. From 100, gaining 50 up to 150, a distance of 425
  // takes 1 second for the first 125 and 2 for the other 300.
  const float burn = std::min(speeding, (weapon.maxVelocity - start) / gain);
  return burn + (distance - (start + gain * burn / 2) * burn) / weapon.maxVelocity;
}

float ShotsPerSecond(const Weapon& weapon) {
  const float rate = weapon.RPM * weapon.shotsPerBurst / 60;
  if (rate <= 0) return 0;
  // Spreads the reload over the charge: 2 shots a second, with 3 seconds of reload per 6 shots,
  // come to 1 a second.
  if (weapon.usesReload()) return 1 / (1 / rate + weapon.reloadTime / std::max(weapon.shotsPerCharge, 1));
  return std::min(rate, weapon.overheatDecreaseRate + rate / 2);
}

float Readiness(const CarGun& gun) {
  constexpr float Blocked = 0.1f, WorthWaiting = 1.2f;
  if (gun.overheated) return Blocked;
  if (!gun.recharging) return 1;
  // A gun that is ready in 0.6 seconds counts 0.55, and one that needs 1.2 or more counts 0.1.
  return Blend(1, Blocked, Clamp01((gun.timeRechargeWillFinish - Clock::Now()) / WorthWaiting));
}

// Beyond it, fire only gives the bot away and empties its gun.
float Reach(const Weapon& weapon) {
  constexpr float Melee = 10, Least = 60;
  return weapon.closeRangeDamage ? Melee : std::max(Least, 1.5f * weapon.offlinePlayerAttackDistance);
}

Vector3 WithinTurretLimits(Vector3 angles, const Player& robot) {
  const Movement& part = *robot.movement;
  const Vector3 hull = EulerOf(robot.Object().WorldRotation());
  // A positive pitch points down, and there xAngleMin is the limit.
  const float pitchLimit = std::fabs(NormalizeAngle(angles.x - hull.x) > 0 ? part.xAngleMin : part.xAngleMax);
  return {TowardAngle(hull.x, angles.x, pitchLimit), TowardAngle(hull.y, angles.y, part.yAngleLimit), 0};
}
}  // namespace

Vector3 LeadPoint(const Weapon& weapon, Vector3 gun, Vector3 target, Vector3 targetVelocity) {
  constexpr int Refinements = 3;
  Vector3 point = target;
  // Flight time depends on the point and the point on flight time, hence the rounds. For a shot at
  // 100 a second and a target 100 away crossing at 10, the lead is 10 at first, then about 10.05.
  for (int round = 0; round < Refinements; round++) {
    const float time = FlightTime(weapon, Distance(gun, point));
    point = target + targetVelocity * time - BulletGravity * (weapon.gravityModifier * time * time / 2);
  }
  return point;
}

float DamagePerSecond(const Weapon& weapon, float distance) {
  constexpr float RobotRadius = 1.2f, Unsteadiness = 0.3f, DodgeSeconds = 0.5f;
  // Scatter costs nothing until it is wider than a robot. With 0.6 degrees in all it is about 1.05
  // at 100, and at 200 it cuts the worth to about 57 percent.
  const float scatter = distance * std::sin((weapon.minSpread + Unsteadiness) / DegreesPerRadian);
  // Half a second of flight halves the worth, and a full second leaves a fifth.
  const float warning = FlightTime(weapon, distance) / DodgeSeconds;
  const float damage = weapon.explosive ? weapon.directHitDamage : weapon.damageCurve.At(distance);
  return damage * weapon.projectilesPerShot * ShotsPerSecond(weapon) / std::max(1.f, scatter / RobotRadius) /
         (1 + warning * warning);
}

int BestGunSlot(const Player& robot, float distance) {
  constexpr float Habit = 1.35f;  // switching costs time
  // Stays the choice if no gun is worth more than 0.
  int best = robot.activeCarGunIndex;
  float most = 0;
  for (int slot = 0; slot < std::ssize(robot.carGuns); slot++) {
    const CarGun& gun = *robot.carGuns[slot];
    if (!gun.enabledForUse || gun.weapon->isNone() || gun.weapon->punch) continue;
    const float worth = DamagePerSecond(*gun.weapon, distance) * Readiness(gun) *
                        (slot == robot.activeCarGunIndex ? Habit : 1);
    if (worth <= most) continue;
    most = worth;
    best = slot;
  }
  return best;
}

void BotGunner::Update(const Player& robot, const Player* targetInSight, const BotSkill& skill) {
  constexpr float RelaxRate = 4, FarAhead = 100;
  const Vector3 gun = robot.ActiveCarGun()->Object().Position();
  const float distance = targetInSight ? Distance(gun, targetInSight->centerPosition) : FarAhead;
  // AimAt comes before the test of reach, so the gun follows a target that is still too far to
  // shoot at.
  bool hasShot = false;
  if (targetInSight)
    hasShot = AimAt(robot, *targetInSight, skill) && distance < Reach(*robot.ActiveCarGun()->weapon);
  else
    look = Damp(look, robot.Object().WorldRotation(), RelaxRate, Clock::FrameTime());
  gunTarget = gun + look * Forward * distance;
  aiming = targetInSight && distance > skill.sightsFrom;
  WorkTrigger(hasShot, skill);
}

void BotGunner::Wander(const Player& robot, const BotSkill& skill) {
  constexpr float Rate = 6, HardestShake = 20;
  // A new mistake is drawn a few times a second and the present one slides toward it, so the aim
  // drifts instead of jumping.
  if (mistakeLasts.Every(Chance().Real(0.25f, 0.5f))) {
    const float shake = skill.shakeError * std::min(Length(robot.accelerationSmoothed), HardestShake);
    nextMistake = {Chance().InSphere() * (skill.aimError + shake), Chance().Real(-1, 1) * skill.leadError};
  }
  mistake = {Damp(mistake.angles, nextMistake.angles, Rate, Clock::FrameTime()),
             Damp(mistake.leadSeconds, nextMistake.leadSeconds, Rate, Clock::FrameTime())};
}

// Says whether the gun points near enough to be fired.
bool BotGunner::AimAt(const Player& robot, const Player& target, const BotSkill& skill) {
  constexpr float AttentionSpan = 0.1f, NearEnough = 15;
  Wander(robot, skill);
  if (attention.Every(AttentionSpan)) updateAim = Chance().Real() < skill.attention;

  const CarGun& gun = *robot.ActiveCarGun();
  const Vector3 from = gun.Object().Position();
  const Vector3 way = LeadPoint(*gun.weapon, from, target.centerPosition, target.Velocity()) +
                      target.Velocity() * mistake.leadSeconds - from;
  // The hand trails behind what moves and the gun climbs as it fires; a practised one allows for both.
  const float lag = 1 / (skill.gunTurnRate * skill.attention);
  // At a turn rate of 5 and an attention of 0.8 the lag is 0.25 seconds: with full practice and 20
  // a second between them, the bot aims 5 further ahead.
  const Vector3 ahead = way + (target.Velocity() - robot.Velocity()) * (lag * skill.practice);
  const Vector3 angles = EulerOf(Along(ahead)) + mistake.angles - gun.recoilAnglesVisual * skill.practice;
  if (updateAim)
    look = Damp(look, Euler(WithinTurretLimits(angles, robot)), skill.gunTurnRate, Clock::FrameTime());
  // Measured against the way without lag, recoil or the mistake in angles, and also when the look
  // wasn't updated.
  return Angle(look * Forward, way) < NearEnough;
}

void BotGunner::WorkTrigger(bool hasShot, const BotSkill& skill) {
  constexpr float DecisionInterval = 0.3f;
  if (!hasShot) {
    burst.Stop();
  } else if (burst.IsRunning()) {
    // Started anew as long as the burst lasts, so the interval counts from its end.
    decision.Start(DecisionInterval);  // the pause after it
  } else if (decision.Every(DecisionInterval) && Chance().Real() < skill.fireChance) {
    burst.Start(Chance().Real(0.5f, 1.2f));
  }
  shooting = burst.IsRunning();
}
