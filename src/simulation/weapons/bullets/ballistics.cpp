/*
 * The arithmetic of shots: their flight step by step, how long they last, what a blast does at a
 * distance, and the nearest point on a stretch of line.
 */
#include "weapons/bullets/ballistics.h"

#include "base/easing.h"
#include "catalogue/weapon.h"

// Heading and speed are relative to the gun, so its own motion does not count towards the weapon's
// top speed.
Ballistics Ballistics::Launch(Vector3 position, Vector3 velocity, Vector3 gunVelocity) {
  return {position, velocity, Unit(velocity - gunVelocity), Length(velocity - gunVelocity)};
}

void Ballistics::Advance(const Weapon& weapon, float seconds) {
  age += seconds;
  float gain = weapon.acceleration * seconds;
  if (weapon.maxVelocity > 0) {
    // Only the part of the step after the delay accelerates: with a delay of 0.5, a step from 0.48
    // to 0.52 burns for 0.02.
    const float burning = std::clamp(age - weapon.accelerationDelay, 0.f, seconds);
    gain = burning > 0 ? std::min(weapon.acceleration * burning, weapon.maxVelocity - speed) : 0;
  }
  const float gravity = weapon.hitscanInstantRaycast ? 0 : weapon.gravityModifier;
  const Vector3 change = heading * gain + BulletGravity * (gravity * seconds);
  // Half the change gives the mean velocity of the step, so position must be moved before velocity
  // is updated.
  position += (velocity + change / 2) * seconds;
  velocity += change;
  speed += gain;
}

float LifetimeOfShot(const Weapon& weapon, bool isOwn) {
  if (weapon.timeToLive > 0)
    return !isOwn && weapon.timeToLiveNotMine > 0 ? weapon.timeToLiveNotMine : weapon.timeToLive;
  if (weapon.firesLikeMortar) return 8;
  if (weapon.explosive) return 5;
  if (weapon.UsesGuidedBullets()) return 10;
  if (!isOwn) return 1;
  return weapon.hitscanInstantRaycast ? 1.5f : 4;
}

// Damage falls evenly from the centre: from 50 to 10 over a radius of 4, a distance of 1 gives 40.
// Without a radius it is the least damage.
float BlastDamage(const Weapon& weapon, float distance) {
  const float nearness = weapon.explosionRadius > 0 ? 1 - distance / weapon.explosionRadius : 0;
  return Blend(weapon.minExplosiveDamage, weapon.maxExplosiveDamage, std::clamp(nearness, 0.f, 1.f));
}

Vector3 PointDistanceOnLine(Vector3 lineStart, Vector3 lineEnd, Vector3 point) {
  const Vector3 line = lineEnd - lineStart;
  const float share = Dot(point - lineStart, line) / Dot(line, line);
  // If both ends coincide, the share is not a number, the comparison fails and the start is
  // returned.
  return share > 0 ? lineStart + line * std::min(share, 1.f) : lineStart;
}
