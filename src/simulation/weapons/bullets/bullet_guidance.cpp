// How a missile finds its target.
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/weapon.h"
#include "robot/player.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/guided_shots.h"
#include "weapons/guns/gun_shot.h"

namespace {
// Half the lead that would meet the target: a missile that took all of it would be shaken off by any swerve.
Vector3 LeadPoint(const Player& target, Vector3 from, float speed) {
  return target.centerPosition + target.Velocity() * (Distance(from, target.centerPosition) / speed / 2);
}

// Metres above its target at which a missile aims, so as to clear cover and come down on it. It climbs no
// further than it can turn back from.
float PopUp(float age, float distance) {
  constexpr float Begins = .3f, Ends = .7f, NeededToDive = 35, Steepness = .8f;
  return age > Begins && age < Ends ? std::max(0.f, distance - NeededToDive) * Steepness : 0;
}
}  // namespace

void Bullet::Steer() {
  constexpr float CatchesDecoyWithin = 5, CorrectionRate = 6;
  const float seconds = Clock::FrameTime(), speed = ProjectileSpeed(*weapon);
  correction = Damp(correction, Vector3{}, CorrectionRate, seconds);
  if (!targetPlayer->IsOnMap()) return KillBullet();
  if (const std::optional<Vector3> decoy = GuidedShots::Current().DecoyFor(*this)) {
    const Vector3 way = *decoy - flight.position;
    flight.velocity = Unit(way) * speed;
    if (Length(way) < CatchesDecoyWithin) KillBullet();
    return;
  }
  Vector3 way = LeadPoint(*targetPlayer, flight.position, speed) - flight.position;
  if (weapon->guidedTowardsGroundTargets) way.y += PopUp(flight.age, Length(way));
  flight.velocity = Toward(flight.velocity, Unit(way) * speed, weapon->maxGuidedAcceleration * seconds);
}

void Bullet::Correct(Vector3 position, Vector3 velocity) {
  correction += flight.position - position;
  SetPositionAndVelocity(position, velocity, false);
}
