/*
 * Finds the named places of a gun's model, and deals the blows of blades and fists. Bind must come
 * first, since the other methods read the player, the type and the places that it sets. Shot then
 * moves the pieces and chooses: a shape with a damagePoint swings, one without it punches if it
 * has a punchDistance. Both feel ahead with Strike, but a swing does its damage later, with rays
 * cast anew.
 */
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

COMPONENT(WeaponObject);

void WeaponObject::Bind(Player& carrier, WeaponType type) {
  player = carrier;
  weaponType = type;
  Visual* shape = Object().Find<Visual>();
  const auto node = [&](std::string_view anchor) { return shape ? shape->Node(anchor) : nullptr; };
  muzzle = node("muzzle");
  // The muzzle is never left empty, so Strike and Punch use it untested; the other places may be
  // missing.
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

// Along its own axis, a gun at the turret's side would strike past a robot that touches this one.
std::optional<MeleeHit> WeaponObject::Strike(float reach, float pitch) const {
  // The gun must still hang on its parent here, which is why the delayed blow tests for that
  // before each strike.
  const Vector3 mount = Object().Parent()->Position();
  const Rotation aim = Along(player->gunTarget - mount) * About(Right, pitch);
  // The ray starts at the mount, but reach counts from the muzzle: with the muzzle 2 away and a
  // reach of 1.5 it is 3.5 long. A hit at 3 is then returned as 1, and one at 1.5 as 0.
  const float toMuzzle = Distance(mount, muzzle->Position());
  std::optional<MeleeHit> hit = ReachFor(*player, {mount, aim * Forward}, toMuzzle + reach);
  if (hit) hit->distance = std::max(0.f, hit->distance - toMuzzle);
  return hit;
}

void WeaponObject::Swing() {
  After(GunPieces::TimeToStrike, &WeaponObject::DoDamageOnPoint);
  if (!pieces) return;
  // This ray only tells the pieces how far to move; who gets hurt is decided when DoDamageOnPoint
  // runs.
  const std::optional<MeleeHit> hit = Strike(damagePointMaxDistance);
  pieces->reach = hit ? hit->distance : damagePointMaxDistance;
}

void WeaponObject::DoDamageOnPoint() {
  if (!player->IsAlive()) return;
  const Vector3 edge = damagePoint->Position();
  std::vector<Collider*> broken;
  // Each of the three rays deals a whole blow, so with a base damage of 40 one robot can take up
  // to 120.
  for (const float pitch : {-15, 0, 15}) {
    if (!Object().Parent()) break;  // taken off, perhaps by what the last blow brought about
    const std::optional<MeleeHit> hit = Strike(damagePointMaxDistance, pitch);
    if (!hit) continue;
    // What breaks no longer shelters what lies behind it. The master wears the part within the blow itself.
    const PlayerPartCollider& part = *PartOf(hit->collider);
    // This has to be worked out before the blow, with the same edge and damage that DealBlow gets,
    // so that both reckon alike.
    const bool breaks = part.CanBreak() && part.health <= DamageFrom(edge, *hit, BaseDamage());
    DealBlow(*player, weaponType, *hit, BaseDamage(), edge);
    if (!breaks) continue;
    hit->collider->SetEnabled(false);
    broken.push_back(hit->collider);
  }
  // The colliders were off just for the rays of this swing; they come back also when the loop was
  // left early.
  for (Collider* collider : broken) collider->SetEnabled(true);
}

void WeaponObject::Punch() {
  const std::optional<MeleeHit> hit = Strike(punchDistance);
  // A teammate in the way stops neither the fist nor its full reach, but takes no blow.
  const bool lands = hit && !hit->victim->SameTeamAs(*player);
  if (pieces) pieces->reach = lands ? hit->distance : punchDistance;
  if (lands) DealBlow(*player, weaponType, *hit, BaseDamage(), muzzle->Position());
}
