#include "assembly/addon_on_vehicle.h"

#include "assembly/customizable_body.h"
#include "assembly/player_part_collider.h"
#include "assembly/set_to_ground_pos.h"
#include "assembly/vehicle_body_references.h"
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/addon.h"
#include "catalogue/movement.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "running_gear/movement_part.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(AddonOnVehicle);

// What goes around a hull is drawn for one of 1.9 by 1 by 3.5 metres.
constexpr Vector3 PerMetreOfHull{1 / 1.9f, 1, 1 / 3.5f};

const Addon& AddonOnVehicle::Definition() const {
  return static_cast<const Addon&>(*playerCustomizable);
}

void AddonOnVehicle::ResetAddon() {
  timeLastUsed = timeReady = LongAgo;
  usesRemaining = Definition().usesPerLife;
}

void AddonOnVehicle::GotKill() {
  timeReady -= GameSettings::General().killAddonReloadReduceTime;
}

float AddonOnVehicle::RefillLeft() const {
  constexpr int Unlimited = 1000;
  const Addon& addon = Definition();
  if (addon.maxUsesAtATime <= 0 || addon.usesPerLife >= Unlimited) return INFINITY;
  return std::max(0.f, timeLastReceivedNewUse + addon.timeBetweenUseReload - Clock::Now());
}

void AddonOnVehicle::RefillUses() {
  if (RefillLeft() > 0) return;
  timeLastReceivedNewUse = Clock::Now();
  usesRemaining = std::clamp(usesRemaining + 1, 0, Definition().maxUsesAtATime);
}

bool AddonOnVehicle::HasUses() const {
  return enabledForUse && Definition().usesPerLife > 0;
}

float AddonOnVehicle::CooldownLeft() const {
  return std::max(0.f, timeReady - Clock::Now());
}

bool IsAtWork(const Player& robot, AddonType type) {
  for (int i = 0; const AddonOnVehicle* slot = robot.GetAddonOnSlot(i); i++) {
    const Addon& addon = slot->Definition();
    if (addon.TypeOfAddon == type && Clock::Since(slot->timeLastUsed) < addon.customValues.at(0)) return true;
  }
  return false;
}

bool HasBurnerLit(const Player& robot) {
  return IsAtWork(robot, AddonType::BulletBurner);
}

bool AddonOnVehicle::IsOnHull() const {
  const Visual* shape = Shape();
  return enabledForUse && shape && shape->Whole() && !shape->Whole()->mount.empty();
}

void AddonOnVehicle::Fitted() {
  ResetAddon();
  const Visual* shape = Shape();
  // A box round the whole hull would take every hit that is meant for that.
  if (!shape || !shape->Whole() || shape->Whole()->mount == "around") return;
  constexpr float GivesWay = .5f;  // most stand on thin feet, and bend from blows that come from aside
  PlayerPartCollider::AddHitBox(*spawnedObject, shape->Whole()->bounds, PartType::Body,
                                FirstAddonPart + slotNumber)
      .Object()
      .Find<PlayerPartCollider>()
      ->damageIsMaxAtTransformUp = GivesWay;
}

void AddonOnVehicle::RecalculatePositions() {
  CustomizedPart::RecalculatePositions();
  lean = 0;
  if (IsOnHull() && player->vehicleBodyReferences) PlaceOnHull();
  if (player->customizableBody) player->customizableBody->UpdateAddonReferences();
  if (player->movementPart) player->movementPart->PlaceAirframe();
}

void AddonOnVehicle::PlaceOnHull() {
  const std::string& mount = Shape()->Whole()->mount;
  const bool isAround = mount == "around";
  const SceneObject* place = player->vehicleBodyReferences->Node(isAround ? "bodyCenter" : mount);
  if (!place) return;
  // The slot and the body's places are both measured from the body's origin.
  const float unscale = 1 / Object().localScale.x;
  Pose stand = place->local;
  if (!isAround) stand.position += stand.rotation * Forward * DepthOfThoseBehind();
  spawnedObject->local = Inverse(Object().local) * stand;
  spawnedObject->local.position *= unscale;
  Vector3 size = isAround ? Scale(place->localScale, PerMetreOfHull) : place->localScale;
  if (isAround) size.x = std::max(size.x, LeastWidening());
  spawnedObject->localScale = size * unscale;
  if (SetToGroundPos* reach = spawnedObject->Find<SetToGroundPos>()) reach->UpdateGroundPos();
}

// Two that go to the bow stand one before the other.
float AddonOnVehicle::DepthOfThoseBehind() const {
  constexpr float Overlap = .75f;  // they are hollow, and bent towards their ends
  float depth = 0;
  for (int slot = 0; slot < slotNumber; slot++) {
    const AddonOnVehicle* other = player->GetAddonOnSlot(slot);
    if (other && other->IsOnHull() && other->Shape()->Whole()->mount == "front")
      depth += other->Shape()->Whole()->bounds.high.z * Overlap;
  }
  return depth;
}

// Plates hang outside of what runs along the flanks.
float AddonOnVehicle::LeastWidening() const {
  constexpr float BeyondTracks = 1.46f, BeyondMiddleWheels = 1.33f;
  constexpr size_t CornerWheels = 4;
  if (!player->movement || !player->movementPart) return 0;
  const float reach = player->movement->tracks                             ? BeyondTracks
                      : player->movementPart->wheels.size() > CornerWheels ? BeyondMiddleWheels
                                                                           : 0;
  return reach / Shape()->Whole()->bounds.high.x;
}

float LeanFromGuns(const Player& robot, const SceneObject& foot, float height) {
  constexpr float BelowBarrel = 0.17f, Flat = 78;
  constexpr float Near = 92, Touching = 64;  // degrees between the guns and the way to the addon
  const Pose turret = robot.activeTurret->World(), stand = foot.World();
  const Vector3 way = Inverse(stand.rotation) * (stand.position - turret.position);
  if (way.y + height < BelowBarrel) return 0;
  const Vector3 aim = Inverse(stand.rotation) * turret.rotation * Forward;
  return Flat * ShareOf(Angle(OnPlane(aim, Up), OnPlane(way, Up)), Near, Touching);
}

void AddonOnVehicle::LateUpdate() {
  if (!spawnedObject || !player->activeTurret || IsOnHull()) return;
  const Visual* shape = Shape();
  if (!shape || !shape->Whole()) return;
  const float wanted = LeanFromGuns(*player, Object(), shape->Whole()->bounds.high.y);
  if (std::exchange(lean, wanted) == wanted) return;
  const Vector3 away = Object().local.position - player->activeTurret->local.position;
  spawnedObject->local.rotation = About(Unit(Cross(Up, away)), lean) * RestRotation();
}

Vector3 AddonOnVehicle::Upright(Vector3 direction) const {
  if (lean == 0) return direction;
  return Object().WorldRotation() * RestRotation() * Inverse(spawnedObject->WorldRotation()) * direction;
}
