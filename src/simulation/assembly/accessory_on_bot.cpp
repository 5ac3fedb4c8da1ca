#include "assembly/accessory_on_bot.h"

#include "assembly/cull_with_far_angle.h"
#include "assembly/part_object.h"
#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "assembly/vehicle_body_references.h"
#include "backend/account/account_manager.h"
#include "catalogue/body.h"
#include "catalogue/ownership.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "picture/visual.h"
#include "robot/player.h"

COMPONENT(AccessoryOnBot);

// A save can be edited by hand, or be another account's.
static AccessoryInfo OwnedIn(int bodyID, int slot) {
  const AccessoryInfo info = RobotAccessory::GetSavedAccessoryInfo(bodyID, slot);
  const RobotAccessory* accessory = info.Accessory();
  const bool isForeign = accessory && AccountManager::HasRecord() && !Ownership::Unlocked(*accessory);
  return isForeign ? AccessoryInfo() : info;
}

static void AddBoxToTap(SceneObject& accessory) {
  const Visual* visual = accessory.Find<Visual>();
  if (!visual || !visual->Whole()) return;
  SceneObject& object = accessory.AddChild("Box");
  object.layer = Layers::Number("AccessoryRobot");
  object.Add<BoxCollider>([&](BoxCollider& box) {
    box.middle = visual->Whole()->bounds.Middle();
    box.size = visual->Whole()->bounds.Size();
    box.isHitBox = true;
  });
}

// What is shot off takes along what stands on it.
static SceneObject* LoosePartBelow(const SceneObject& accessory, SceneObject& hull) {
  for (PlayerPartCollider* part : hull.AllBelow<PlayerPartCollider>(Which::InactiveToo)) {
    if (part->partType != PartType::FallOff) continue;
    const Visual* piece = part->player->vehicleBodyReferences->Piece(part->piece);
    if (!piece) continue;
    constexpr float Rim = 0.02f;                            // its corners stand out to one side
    const Vector3 reach = piece->shape->bounds.Size() / 2;  // its hit box is larger
    const Vector3 foot = piece->Object().ToLocal(accessory.Position());
    if (std::abs(foot.x) < reach.x + Rim && std::abs(foot.z) < reach.z + Rim) return &part->Object();
  }
  return nullptr;
}

// In its slot, and whichever way a gun looks just now.
static std::vector<CollisionTriangle> SurfaceOf(const CustomizedPart& part) {
  std::vector<CollisionTriangle> surface;
  const Visual* visual = part.Shape();
  if (!visual || !visual->Whole()) return surface;
  const auto& [vertices, indices] = visual->Whole()->levels[MiddleDetail];
  const auto corner = [&](size_t i) {
    return part.RestPose() * Scale(vertices[indices[i]].place, part.spawnedObject->localScale);
  };
  for (size_t i = 0; i + 2 < indices.size(); i += 3)
    surface.push_back({corner(i), corner(i + 1), corner(i + 2)});
  return surface;
}

// The player may have put it on another turret or gun than this one. Then it stands on the nearest spot that
// faces its way, or up, and has nothing above.
static Vector3 FootOn(const CustomizedPart& carrier, const AccessoryInfo& info) {
  constexpr float Touching = 0.005f, Clear = 0.02f, Steepest = 0.7f;
  const std::vector<CollisionTriangle> surface = SurfaceOf(carrier);
  const auto isFree = [&](Vector3 spot, Vector3 way) {
    const Ray above{spot + way * Clear, way};
    const auto covers = [&](const CollisionTriangle& other) { return other.Crossing(above).has_value(); };
    return std::ranges::none_of(surface, covers);
  };
  Vector3 foot = info.position;
  float least = INFINITY;
  for (const CollisionTriangle& triangle : surface) {
    const Vector3 spot = triangle.Nearest(info.position);
    const float distance = Distance(spot, info.position);
    if (distance < Touching) return info.position;
    if (distance >= least) continue;
    for (const Vector3 way : {Euler(info.eulerAngles) * Up, Up})
      if (Dot(triangle.Normal(), way) > Steepest && isFree(spot, way)) foot = spot, least = distance;
  }
  return foot;
}

void PlayerCustomization::RefreshAccessories(bool spawnAccessories) {
  for (Ref<AccessoryOnBot>& accessory : spawnedAccessories)
    if (const Ref<AccessoryOnBot> old = std::exchange(accessory, nullptr)) old->Object().Discard();

  if (player->isMine || player->isCustomizationPlayer)
    for (int i = 0; i < MaxAccessoriesPerRobot; i++)
      accessoryInfos[i] = OwnedIn(player->body->customizationID, i);
  if (!spawnAccessories) return;
  for (int i = 0; i < MaxAccessoriesPerRobot; i++) MountAccessory(i);
  CullWithFarAngleFromCamera* cull = player->Object().Find<CullWithFarAngleFromCamera>();
  if (!cull) cull = &player->Object().Add<CullWithFarAngleFromCamera>();
  cull->renderers.clear();
  for (AccessoryOnBot* accessory : spawnedAccessories)
    if (accessory) cull->renderers.push_back(accessory->Object());
  player->RefreshCamoEtc();
}

void PlayerCustomization::MountAccessory(int index) {
  const AccessoryInfo& info = accessoryInfos[index];
  const CustomizedPart* carrier = Slot(info.parentCustomizationType, info.slotNumber);
  if (!info.Accessory() || !carrier || !carrier->spawnedObject || !carrier->enabledForUse) return;
  SceneObject& object = PlacePartObject(info.Accessory()->prefab, carrier->Object());
  const bool isOnGun = carrier->customizationType == CustomizationType::Weapon;
  const bool isAloft = isOnGun || carrier->customizationType == CustomizationType::Turret;
  object.local = {isAloft ? FootOn(*carrier, info) : info.position, Euler(info.eulerAngles)};
  object.localScale *= info.scale;
  spawnedAccessories[index] =
      object.Add<AccessoryOnBot>([&](AccessoryOnBot& one) { one.accessoryIndex = index; });
  if (player->isCustomizationPlayer) return AddBoxToTap(object);
  SceneObject& part = *carrier->spawnedObject;
  if (SceneObject* loose = LoosePartBelow(object, part)) return object.AttachTo(*loose);
  if (!isOnGun) return;
  const Pose aimed = std::exchange(part.local, carrier->RestPose());
  object.AttachTo(part);  // it looks up and down with the gun, and is stowed with it
  part.local = aimed;
}
