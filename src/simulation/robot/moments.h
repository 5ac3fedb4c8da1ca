// What the events of Player tell.
#pragma once
#include <string>

#include "base/space.h"
#include "catalogue/part_types.h"

class Player;

// A hit as whoever saw it reports it.
struct HitReport {
  WeaponType weaponType{};
  int hitIndex = 0;  // of the part
  Vector3 worldHitPoint, worldHitNormal, bulletStartPosition;
  float explosiveOrHitDamage = 0;  // 0 leaves it to the weapon's curve
  bool damageAroundPart = false;
  int shotID = 0;
};

// A hit that counts, before the master has taken it off the victim.
struct RobotHit {
  Player& victim;
  Player& damager;
  const HitReport& hit;
  float damage;           // below 0 it heals
  float partFactor = 1;   // below 1 it has met armour
  float angleFactor = 1;  // below 1 it has glanced off
  bool isSplash = false;
};

// What the master says that a hit of this machine's robot has cost another.
struct DamageDealt {
  Player& victim;
  WeaponType weaponType;
  Vector3 worldHitPoint;
  float onHealth, onShield;
  float runningTotal;  // of the hits on this victim that followed each other closely
  bool beginsTotal;
};

// The victim is a wreck by now. Where it is this machine's robot, its respawnDelayTime is set.
struct Death {
  Player& victim;
  Player* killer;  // none where it has left; the victim where nobody else is to blame
  WeaponType weaponType;
  Vector3 position;
  bool criticalHit;
};

// A line of the points feed, translated where it is meant to be.
struct PointsEarned {
  static constexpr Color Pale{0.925f, 0.925f, 0.925f, 1}, White{1, 1, 1, 1};
  std::string reason;
  int points;  // 0: the text stands alone
  float scale = 0.8f;
  Color color = Pale;
  float delay = 0;
  std::string headline{};  // for the top of the screen, if it is worth that
};
