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
  float explosiveOrHitDamage = 0, damageMult = 1;
  bool damageAroundPart = false;
  int shotID = 0;
};

struct RobotHit {
  Player& victim;
  Player& damager;
  const HitReport& hit;
  float damage;
};

struct Death {
  Player& victim;
  Player* killer;
  WeaponType weaponType;
  Vector3 position;
  bool criticalHit;
};

// Cut, masked and free of tags. A team's line reaches only those who may read it.
struct ChatMessage {
  Player& sender;
  std::string text;
  bool botChat, teamChat;
  Color nameColor;
};

struct PointsEarned {
  std::string reason;
  int points;
};
