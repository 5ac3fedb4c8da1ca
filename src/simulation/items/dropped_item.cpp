#include "items/dropped_item.h"

#include "base/clock.h"
#include "camera/camera_manager.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "match/modes/match_mode.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "picture/visual.h"

COMPONENT(DroppedItem);

void DroppedItem::Take(const ItemDrop& drop) {
  timeInitialized = Clock::Now();
  customizable = &drop.part;
  uniqueID = drop.uniqueID;
  itemData = drop.itemData;
  slotNumber = drop.slotNumber;
  localOnly = drop.localOnly;
  velocity = drop.velocity;
  useUIItem = MatchMode::Current().FindsParts();
  canPickUp = customizable != &PlayerCustomizables::Get(WeaponType::Mine);
  if (customizable->objectPrefab.empty()) return;

  // Turned about its middle, and lying on its lowest point.
  Visual& visual = Visual::Place(customizable->objectPrefab, Object());
  if (visual.shape) visual.Object().local.position = Up * -visual.shape->bounds.low.y;
  model = visual.Object();
}

void DroppedItem::Fall(float seconds) {
  constexpr Vector3 Gravity{0, -9.81f, 0};
  constexpr float Abyss = -1000;
  velocity += Gravity * seconds;
  const Vector3 place = Object().Position(), step = velocity * seconds;
  const auto hit = CastRay({place, step}, Length(step), {CameraManager::GeometryRaycastMask()});
  if (hit) return LieOn(hit->point, hit->normal);
  Object().MoveTo({place + step, Object().WorldRotation()});
  landed = place.y < Abyss;
}

// Where it struck a wall it slides down.
void DroppedItem::LieOn(Vector3 point, Vector3 normal) {
  constexpr float Steepest = 0.5f, OffWall = 0.1f;
  Object().MoveTo({point + normal * OffWall, Object().WorldRotation()});
  if (normal.y < Steepest) {
    velocity = {0, std::min(velocity.y, 0.f), 0};
    return;
  }
  landed = true;
  velocity = {};
  Object().MoveTo({point, Along(OnPlane(Object().Ahead(), normal), normal)});
  if (model) Visual::Place("ground_marker", *model).Object().MoveTo({point, Object().WorldRotation()});
}

void DroppedItem::CheckVisibility() {
  constexpr float ModelSeenWithin = 200, LabelSeenWithin = 100;
  const Vector3 eye = FrameContext::Current().cameraPose.position;
  const float distance = Distance(eye, Object().Position());
  if (model) model->SetActive(distance < ModelSeenWithin);
  seenByCamera = distance < LabelSeenWithin && IsWayClear(Object().Position() + Up, eye);
}

// Near the eye, or what it looks at.
bool DroppedItem::ShowsLabel() const {
  constexpr float Near = 50, Far = 100, Aside = 3;
  if (!useUIItem || !seenByCamera) return false;
  const Pose& eye = FrameContext::Current().cameraPose;
  const Vector3 way = Object().Position() - eye.position;
  return Length(way) < Near || (Length(way) < Far && Angle(way, eye.rotation * Forward) < Aside);
}
