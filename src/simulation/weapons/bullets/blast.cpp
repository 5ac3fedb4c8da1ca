// Whom an explosion hurts, and how much.
#include "assembly/player_part_collider.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "physics/collider.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/hit_reports.h"

// To the middle of the nearest part that the blast touches; none where it touches none.
static std::optional<float> DistanceInBlast(const Player& robot, Vector3 position, float radius) {
  // Robots well out of reach are dropped here without walking their parts. With a radius of 5 and
  // dimensions of length 6, a centre more than 17 away ends the search.
  if (Distance(robot.centerPosition, position) > radius + Length(robot.dimensionsCached) * 2) return {};
  std::optional<float> nearest;
  for (const PlayerPartCollider* part : robot.activePPCs) {
    if (!part || !part->collider || !part->collider->IsRunning()) continue;
    // Reach is measured to the collider's surface, but the result is the distance to the part's
    // own position. It can therefore exceed the radius: a surface at 4.5 and a position at 6 pass
    // a radius of 5 and return 6.
    if (Distance(part->collider->Nearest(position), position) > radius) continue;
    const float distance = Distance(part->Object().Position(), position);
    if (!nearest || distance < *nearest) nearest = distance;
  }
  return nearest;
}

static bool IsSheltered(const Player& robot, Vector3 position) {
  // One line to the robot's centre decides, so a part that sticks out of cover doesn't count.
  return GameSettings::General().blockExplosionsThroughWalls && !IsWayClear(position, robot.centerPosition);
}

void Bullet::ExplosionDoPlayerDamage(Player& owner, Vector3 position, WeaponType weaponType,
                                     const PlayerPartCollider* playerPartHit, int shotID) {
  const Weapon& weapon = PlayerCustomizables::Get(weaponType);
  for (Player* robot : Players::All()) {
    if (!robot->IsOnMap()) continue;
    // The robot that was struck takes the full direct damage, without the tests for reach and
    // shelter.
    const bool isDirect = playerPartHit && playerPartHit->player == robot;
    float damage = weapon.directHitDamage;
    if (!isDirect) {
      const std::optional<float> distance = DistanceInBlast(*robot, position, weapon.explosionRadius);
      if (!distance || IsSheltered(*robot, position)) continue;
      damage = BlastDamage(weapon, *distance);
    }
    // The shooter is hurt by the own blast too, at a share set in the general settings.
    if (robot == &owner) damage *= GameSettings::General().explosiveDamageOwnPlayerPercent;
    HitReports::Send(*robot, owner,
                     {.weaponType = weaponType,
                      .worldHitPoint = position,
                      .explosiveOrHitDamage = damage,
                      .damageAroundPart = true,
                      .shotID = shotID});
  }
}
