/*
 * Builds the model of a part that lies in the world, lets it fall until it rests on something, and
 * decides whether its model and label are seen. Take copies the drop and places the model; Fall
 * then runs once a frame until landed is set, handing over to LieOn when its ray strikes
 * something. CheckVisibility stores its findings for ShowsLabel. Leave gives back a borrowed model
 * and discards the object, so the item must not be used after it.
 */
#include "items/dropped_item.h"

#include "assembly/instantiation_pool.h"
#include "base/clock.h"
#include "camera/camera_manager.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/pooled_object.h"
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "match/modes/match_mode.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "picture/visual.h"
#include "room/players.h"

COMPONENT(DroppedItem);

// Of what flies only that lies about, without landing gear.
static std::string AirframeOf(const PlayerCustomizable& part) {
  // An empty name tells TakeModel to use the part's own prefab.
  if (part.customizationType != CustomizationType::Movement) return "";
  const Movement& movement = static_cast<const Movement&>(part);
  if (movement.wings) return part.alien ? "vehicle_wings_alien" : "vehicle_wings";
  if (!movement.helicopter) return "";
  return movement.TypeOfMovement == MovementType::Helicopter ? "helicopter_blade" : "helicopter_blade_human";
}

Player* LayerOf(const PlayerCustomizable& part, const std::vector<Value>& data) {
  constexpr size_t OwnersPlace = 1;
  // Compares addresses, so the part has to be the catalogue's own object and not a copy. The size
  // is checked first, because the data may lack the owner's place.
  const bool isMine = &part == &PlayerCustomizables::Get(WeaponType::Mine) && data.size() > OwnersPlace;
  return isMine ? Players::Find(data[OwnersPlace].As<int>().value_or(0)) : nullptr;
}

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
  // A part without a prefab keeps a null model, which is why the other methods test for it.
  if (!customizable->objectPrefab.empty()) TakeModel();
}

// What a wreck has lost is gone before long, and its model was made in advance.
void DroppedItem::TakeModel() {
  SceneObject* waiting = localOnly ? customizable->GetPooledObject({}) : nullptr;
  // A waiting model that is still in use is left alone, and the item gets a newly placed one like
  // any other.
  if (waiting && waiting->Find<PooledObject>()->IsFree()) {
    waiting->AttachTo(Object());
    waiting->SetActive(true);
    model = waiting->Find<Visual>();
  } else if (const std::string airframe = AirframeOf(*customizable); !airframe.empty()) {
    model = GameObjectInstantiationPool::Instantiate(airframe, Object()).Find<Visual>();
  } else {
    model = Visual::Place(customizable->objectPrefab, Object());
  }
  // Turned about its middle, and lying on its lowest point.
  model->Object().local = {model->shape ? Up * -model->shape->bounds.low.y : Vector3{}, {}};
}

void DroppedItem::Leave() {
  if (PooledObject* pooled = model ? model->Object().Find<PooledObject>() : nullptr) {
    // CheckVisibility may have hidden the model, so it is switched on again before it goes back.
    model->SetEnabled(true);
    pooled->Object().SetActive(false);
    pooled->Cleanup();
  }
  Object().Discard();
}

void DroppedItem::Fall(float seconds) {
  constexpr Vector3 Gravity{0, -9.81f, 0};
  constexpr float Abyss = -1000;
  constexpr Vector3 Start = Up * 0.05f;  // what has landed at the master's begins right on the ground
  // Velocity changes before the step is taken: from rest, 0.1 s gives a speed of -0.981 and a step
  // of -0.0981.
  velocity += Gravity * seconds;
  const Vector3 place = Object().Position(), step = velocity * seconds;
  // The ray starts 0.05 above the item but still ends where the step ends, so ground right at the
  // item's position is struck.
  const Vector3 way = step - Start;
  const auto hit = CastRay({place + Start, way}, Length(way), {CameraManager::GeometryRaycastMask()});
  if (hit) return LieOn(hit->point, hit->normal);
  Object().MoveTo({place + step, Object().WorldRotation()});
  // Ends the fall of an item that has missed the world. It gets no marker, as it never came to
  // LieOn.
  landed = place.y < Abyss;
}

// Where it struck a wall it slides down.
void DroppedItem::LieOn(Vector3 point, Vector3 normal) {
  constexpr float Steepest = 0.5f, OffWall = 0.1f;
  // Held 0.1 off the surface, so that the next ray from beside a wall doesn't start in it. On the
  // ground this is replaced below.
  Object().MoveTo({point + normal * OffWall, Object().WorldRotation()});
  // A normal with y under 0.5 belongs to a surface steeper than 60 degrees. Sideways and upward
  // speed are lost there, and landed stays false, so Fall goes on in the next frame.
  if (normal.y < Steepest) {
    velocity = {0, std::min(velocity.y, 0.f), 0};
    return;
  }
  landed = true;
  velocity = {};
  // The heading is laid into the surface, so that the item keeps its direction but follows the
  // slope.
  Object().MoveTo({point, Along(OnPlane(Object().Ahead(), normal), normal)});
  if (!model) return;
  marker = Visual::Place("ground_marker", Object());
  marker->Object().MoveTo({point, Object().WorldRotation()});
}

void DroppedItem::CheckVisibility() {
  constexpr float ModelSeenWithin = 200, LabelSeenWithin = 100;
  const Vector3 eye = FrameContext::Current().cameraPose.position;
  const float distance = Distance(eye, Object().Position());
  for (Visual* visual : {model.Get(), marker.Get()})
    if (visual) visual->SetEnabled(distance < ModelSeenWithin);
  // The distance is tested first, which spares the check of the way for items too far off to be
  // labelled.
  seenByCamera = distance < LabelSeenWithin && IsWayClear(Object().Position() + Up, eye);
}

// Near the eye, or what it looks at.
bool DroppedItem::ShowsLabel() const {
  constexpr float Near = 50, Far = 100, Aside = 3;
  if (!useUIItem || !seenByCamera) return false;
  const Pose& eye = FrameContext::Current().cameraPose;
  const Vector3 way = Object().Position() - eye.position;
  // At 40 away the label shows wherever the eye turns; at 80 only while the angle to the item is
  // under 3.
  return Length(way) < Near || (Length(way) < Far && Angle(way, eye.rotation * Forward) < Aside);
}
