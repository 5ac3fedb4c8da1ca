// A flat field to shoot on, which notes every hit that is reported and where every shot ends.
#pragma once
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "player/damage/damage_formula.h"
#include "support/physics_yard.h"
#include "support/test_game.h"
#include "support/test_robots.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/hit_reports.h"

// Listens from its construction on. Whether a hit is splash is settled as it arrives, by the
// catalogue entry of its weapon. A report points to its victim and holds no copy, so read it while
// that robot exists.
struct HitLog : Trackable {
  struct Report : HitReport {
    const Player* victim;
    bool isSplash;
  };
  std::vector<Report> reports;
  std::vector<Vector3> ends;

  HitLog() {
    HitReports::sent.Subscribe(*this, [this](const Player& victim, const Player&, const HitReport& hit) {
      reports.push_back({hit, &victim, IsSplash(hit, PlayerCustomizables::Get(hit.weaponType))});
    });
    Bullet::struck.Subscribe(*this, [this](const BulletHit& end) { ends.push_back(end.hit.point); });
  }
};

struct Range : TestGame, HitLog {
  explicit Range(float framesASecond = 60) {
    frameTime = 1 / framesASecond;
    PlaceFloor();
  }
};

// Only the way of direction counts, not its length; the speed comes from the weapon's muzzle
// velocity.
inline Bullet& FireAlong(Player& owner, WeaponType type, Vector3 from, Vector3 direction) {
  return Bullet::Fire({owner, type, from, Unit(direction) * PlayerCustomizables::Get(type).MuzzleVelocity()});
}

// Aims from centre to centre at where the target is now, with no allowance for its motion.
inline Bullet& FireAt(Player& owner, WeaponType type, const Player& target) {
  return FireAlong(owner, type, owner.centerPosition, target.centerPosition - owner.centerPosition);
}
