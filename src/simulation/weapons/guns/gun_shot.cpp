/*
 * Checks the numbers of a shot and works out its projectiles from them. A Spray seeds its own
 * generator from the shot, so stepping through it with the same weapon figures gives the same
 * directions in the same order. Each direction has a forward part of 1 and strays to the sides by
 * a share of the sine of the spread.
 */
#include "weapons/guns/gun_shot.h"

#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"

bool GunShot::IsPossible() const {
  constexpr float FarthestPlace = 20000, FastestGun = 2000, WidestSpread = 180;
  // What is no number fails each of these.
  const float length = Length(muzzleForward);
  return Length(firePosition) < FarthestPlace && Length(gunVelocity) < FastestGun && length > 0 &&
         length < FarthestPlace && std::abs(spread) <= WidestSpread;
}

Spray::Spray(const Weapon& weapon, const GunShot& shot)
    : weapon(weapon),
      random(shot.randomSeed),
      aim(Along(shot.muzzleForward)),
      width(std::sin(shot.spread / DegreesPerRadian)),
      firstID(shot.bulletID) {
  random.Next();  // the first number follows the seed too closely
}

std::optional<Spray::Round> Spray::Next() {
  const int number = index++;
  if (weapon.useGridSprayPattern) {
    const Vector2 sides = weapon.gridProjectilesPerSide;
    const int columns = int(std::ceil(sides.x)), rows = int(std::ceil(sides.y));
    if (rows < 1 || number >= columns * rows) return {};
    // With sides of 3 by 2, number 5 is column 2, row 1: aside is 2.5 - 1.5 = 1 and up is 1.5 - 1
    // = .5. Rounds of one column share a bullet ID.
    const int column = number / rows, row = number % rows;
    return Toward(column + .5f - sides.x / 2, row + .5f - sides.y / 2, column);
  }
  if (number >= weapon.projectilesPerShot) return {};
  constexpr int Steps = 1000;
  // Aside is drawn before up. Swapping the two would change where a given seed sends its rounds.
  const float aside = float(random.Range(0, 2 * Steps) - Steps) / Steps;
  const float up = float(random.Range(0, 2 * Steps) - Steps) / Steps;
  return Toward(aside, up, number);
}

Spray::Round Spray::Toward(float aside, float up, int idOffset) const {
  // Added as unsigned, an ID near the top of the range wraps round instead of overflowing.
  return {aim * Vector3{width * aside, width * up, 1}, int(unsigned(firstID) + unsigned(idOffset))};
}

std::optional<Vector3> MortarDirection(Vector3 from, Vector3 target, float speed, float gravity) {
  const Vector3 level = OnPlane(target - from, Up);
  const float away = Length(level), height = target.y - from.y, squared = speed * speed;
  const float spare = squared * squared - gravity * (gravity * away * away + 2 * height * squared);
  // Below zero, no angle reaches the target at this speed. Otherwise two do, and adding the root
  // picks the steeper.
  if (spare < 0) return {};
  return Unit(level * gravity + Up * (squared + std::sqrt(spare)));
}

float ProjectileSpeed(const Weapon& weapon) {
  return weapon.MuzzleVelocity() * PlayerCustomizables::Rules().weaponMuzzleVelocityMultiplier;
}
