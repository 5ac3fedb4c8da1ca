/*
 * Decides which machine may report a hit, hands the report to listeners and then to the victim,
 * and holds what shots need for finding a robot: the layers they can meet and the step from a
 * collider to its part.
 */
#include "weapons/bullets/hit_reports.h"

#include "assembly/player_part_collider.h"
#include "catalogue/weapon.h"
#include "network/rooms/room_client.h"
#include "objects/per_game.h"
#include "physics/collider.h"
#include "robot/player.h"

namespace {
struct Shootable {
  LayerMask layers = Layers::Mask(
      {"Default", "LocalPlayer", "NonLocalPlayer", "IgnoreRaycastFromLocalPlayer", "Wheel", "DroppedItem"});
};
}  // namespace

bool HitReports::ReportsHits(const Player& damager, const Weapon& weapon) {
  if (damager.IsOnDisplay()) return false;
  // Outside a room there is no master to ask, so guided shots fall through to the ordinary rule.
  if (weapon.UsesGuidedBullets() && damager.IsInRoom()) return RoomClient::IsMaster();
  return damager.IsSimulatedHere();
}

void HitReports::Send(Player& victim, Player& damager, const HitReport& hit) {
  sent.Raise(victim, damager, hit);
  victim.GotHit(damager, hit);
}

LayerMask ShotLayers() {
  return PerGame<Shootable>().layers;
}

PlayerPartCollider* PartOf(const Collider* collider) {
  PlayerPartCollider* part = collider ? collider->Object().Find<PlayerPartCollider>() : nullptr;
  // A part that belongs to no player counts as none, so callers may use its player unchecked.
  return part && part->player ? part : nullptr;
}
