// How whatever hurts a robot finds it and tells it so. Every machine sees a hit, and only one may report it.
#pragma once
#include "base/event.h"
#include "objects/layers.h"
#include "robot/moments.h"

struct Weapon;
class Collider;
class PlayerPartCollider;

class HitReports {
 public:
  // The machine that simulates the damager; for guided shots, the master.
  static bool ReportsHits(const Player& damager, const Weapon& weapon);
  static void Send(Player& victim, Player& damager, const HitReport& hit);
  // Before the victim has judged whether the hit counts.
  static inline Event<const Player& /*victim*/, const Player& /*damager*/, const HitReport&> sent;
};

LayerMask ShotLayers();                                // the world, robots' parts, and what lies about
PlayerPartCollider* PartOf(const Collider* collider);  // none unless it is a robot's
