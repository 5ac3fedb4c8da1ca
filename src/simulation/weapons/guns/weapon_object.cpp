#include "weapons/guns/weapon_object.h"

#include "assembly/player_part_collider.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "weapons/bullets/hit_reports.h"
#include "weapons/guns/gun_pieces.h"
#include "weapons/melee/melee.h"

COMPONENT(WeaponObject);

void WeaponObject::Bind(Player& carrier, WeaponType type) {
  player = carrier;
  weaponType = type;
  Visual* shape = Object().Find<Visual>();
  const auto node = [&](std::string_view anchor) { return shape ? shape->Node(anchor) : nullptr; };
  muzzle = node("muzzle");
  if (!muzzle) muzzle = Object();
  ejectPoint = node("ejectPoint");
  optic = node("optic");
  damagePoint = node("damagePoint");
  if (Display::IsOpen() && shape && shape->Whole() && !shape->Whole()->pieces.empty())
    pieces = Object().Add<GunPieces>();
}

void WeaponObject::Shot() {
  if (pieces) pieces->Shot();
  if (damagePoint)
    Swing();
  else if (punchDistance > 0)
    Punch();
}

void WeaponObject::SetRenderersEnabled(bool isShown) {
  Object().Walk(Which::InactiveToo, [&](SceneObject& object) {
    if (Visual* visual = object.Find<Visual>()) visual->SetEnabled(isShown);
    return false;
  });
}

float WeaponObject::BaseDamage() const {
  return PlayerCustomizables::Get(weaponType).damageCurve.At(0);
}

void WeaponObject::Swing() {
  After(GunPieces::TimeToStrike, &WeaponObject::DoDamageOnPoint);
  if (!pieces) return;
  const std::optional<MeleeHit> hit =
      ReachFor(*player, {damagePoint->Position(), damagePoint->Ahead()}, damagePointMaxDistance);
  pieces->reach = hit ? hit->distance : damagePointMaxDistance;
}

void WeaponObject::DoDamageOnPoint() {
  if (!player->IsAlive()) return;
  const Pose edge = damagePoint->World();
  std::vector<Collider*> broken;
  for (const float pitch : {-15, 0, 15}) {
    const Ray ray{edge.position, edge.rotation * About(Right, pitch) * Forward};
    const std::optional<MeleeHit> hit = ReachFor(*player, ray, damagePointMaxDistance);
    if (!hit) continue;
    // What breaks no longer shelters what lies behind it. The master wears the part within the blow itself.
    const PlayerPartCollider& part = *PartOf(hit->collider);
    const bool breaks = part.CanBreak() && part.health <= DamageFrom(edge.position, *hit, BaseDamage());
    DealBlow(*player, weaponType, *hit, BaseDamage(), edge.position);
    if (!breaks) continue;
    hit->collider->SetEnabled(false);
    broken.push_back(hit->collider);
  }
  for (Collider* collider : broken) collider->SetEnabled(true);
}

void WeaponObject::Punch() {
  const std::optional<MeleeHit> hit = ReachFor(*player, {muzzle->Position(), muzzle->Ahead()}, punchDistance);
  const bool lands = hit && !hit->victim->SameTeamAs(*player);
  if (pieces) pieces->reach = lands ? hit->distance : punchDistance;
  if (lands) DealBlow(*player, weaponType, *hit, BaseDamage(), muzzle->Position());
}
