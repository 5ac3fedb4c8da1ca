/*
 * Builds the burnt likeness of a robot from its living parts, as new objects below a given parent.
 * Hull and turret are replaced by whole wreck models, placed where the living part stands. Wheels,
 * axles and running gear are copied object by object instead, so that they lie as they last stood.
 * In the gear each copied shape is then swapped for its burnt one; the living robot is only read.
 */
#include "wrecks/burnt_copy.h"

#include <algorithm>

#include "assembly/customizable_body.h"
#include "assembly/customizable_turret.h"
#include "assembly/part_object.h"
#include "assembly/vehicle_body_references.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "picture/visual.h"
#include "player/player.h"
#include "running_gear/movement_part.h"

namespace {
// Tracks lie still on a wreck, also where their treads were running one by one.
bool IsCopied(const SceneObject& object) {
  // Asked first, so that a tread is left out even while it is active, whereas a _rest is copied
  // even while it is hidden.
  if (object.name.ends_with("_tread")) return false;
  return object.IsActive() || object.name.ends_with("_rest");
}

// Looks down the whole tree, so an object without a shape is kept if something below it has one;
// otherwise the offsets of its children would be lost.
bool HasShape(const SceneObject& object) {
  const Visual* visual = object.Find<Visual>();
  return IsCopied(object) &&
         ((visual && visual->shape) ||
          std::ranges::any_of(object.Children(), [](auto& child) { return HasShape(*child); }));
}

SceneObject& CopyTree(const SceneObject& source, SceneObject& parent) {
  SceneObject& copy = parent.AddChild(source.name);
  copy.local = source.local;
  copy.localScale = source.localScale;
  if (const Visual* visual = source.Find<Visual>())
    copy.Add<Visual>([&](Visual& made) { made.shape = visual->shape; });
  // The source itself isn't tested here, only its children: CopyLooks has done that before it
  // calls.
  for (const auto& child : source.Children())
    if (HasShape(*child)) CopyTree(*child, copy);
  return copy;
}

SceneObject& StandIn(SceneObject& copy, const SceneObject& source) {
  copy.MoveTo(source.World());
  // The world's scale goes into the local one, which fits only below a parent that isn't scaled
  // itself.
  copy.localScale = source.WorldScale();
  return copy;
}

std::string HullWreckOf(const Player& robot) {
  const Body& body = *robot.body;
  const std::string bare = BareWreckOf(body);
  // The bare wreck needs both a model of its own and a robot that shows no flanks; otherwise the
  // body's usual wreck is taken.
  return bare.empty() || robot.vehicleBodyReferences->showsFlanks ? body.GetWreckPrefab(body.TypeOfBody)
                                                                  : bare;
}

SceneObject& PlaceWreck(const std::string& shape, const CustomizedPart& slot, SceneObject& parent) {
  SceneObject& holder = parent.AddChild(slot.Object().name);
  // Without a living part or a wreck's name the holder stays empty, but callers still get an
  // object.
  if (slot.spawnedObject && !shape.empty()) StandIn(PlacePartObject(shape, holder), *slot.spawnedObject);
  return holder;
}

void UnfoldAll(Visual& visual) {
  if (!visual.shape || visual.shape->pieces.empty()) return;
  // Pieces may have pieces of their own, so it goes down until a shape has none.
  for (Visual* piece : visual.Unfold()) UnfoldAll(*piece);
}

void Burn(Visual& visual, const std::string& wheelWreck) {
  if (!visual.shape) return;
  // This refers into the living shape, so it must not be read once visual.shape has been replaced.
  const std::string& name = visual.shape->name;
  if (name.find("_tip") != std::string::npos)
    return visual.SetEnabled(false);  // of a living wing: burnt away
  const bool isWheel = name.ends_with("_wheel") || name.ends_with("_pad");
  const bool hasOwnWreck = isWheel && !wheelWreck.empty();
  // Where no burnt model is found, the copy keeps its living shape rather than vanish.
  if (Asset<Model> burnt = Assets::Find<Model>(hasOwnWreck ? wheelWreck : BurntShapeOf(name)))
    visual.shape = std::move(burnt);
}
}  // namespace

std::string BurntShapeOf(std::string livingShape) {
  // The blur has no wreck name of its own: "rotor_fast" becomes "rotor_slow_wreck".
  if (livingShape.ends_with("_fast"))  // a rotor's blur
    livingShape.replace(livingShape.size() - 4, 4, "slow");
  return livingShape + "_wreck";
}

std::string BareWreckOf(const Body& body) {
  const std::string name = body.objectPrefab + "_bare_wreck";
  // An empty name tells the caller that there is no such model.
  return Assets::Find<Model>(name) ? name : "";
}

static SceneObject* CopyLooks(const SceneObject& part, SceneObject& parent) {
  // HasShape looks at the part and what is below it, so the parent is asked separately: what hangs
  // on a hidden holder isn't copied.
  return HasShape(part) && part.Parent()->IsActive() ? &StandIn(CopyTree(part, parent), part) : nullptr;
}

SceneObject& CopyBurntHull(const Player& robot, SceneObject& parent) {
  SceneObject& hull = PlaceWreck(HullWreckOf(robot), *robot.customizableBody, parent);
  const VehicleBodyReferences& body = *robot.vehicleBodyReferences;
  std::vector<Ref<SceneObject>> holders = body.wheelLegs;
  holders.insert(holders.end(), body.wheelRotations.begin(), body.wheelRotations.end());
  holders.push_back(body.middleAxle);
  // The holders themselves are not copied, only what hangs on them, and a body without a middle
  // axle is passed over.
  for (const SceneObject* holder : holders)
    for (size_t i = 0; holder && i < holder->Children().size(); i++) CopyLooks(*holder->Children()[i], hull);
  return hull;
}

SceneObject& CopyBurntTurret(const Player& robot, SceneObject& parent) {
  const CustomizedPart& slot = *robot.customizableTurret;
  return PlaceWreck(slot.playerCustomizable->GetWreckPrefab(robot.body->TypeOfBody), slot, parent);
}

SceneObject& CopyBurntGear(const Player& robot, SceneObject& parent) {
  SceneObject& gear = parent.AddChild("Movement");
  if (const SceneObject* living = robot.movementPart->spawnedObject) CopyLooks(*living, gear);
  for (Visual* visual : gear.AllBelow<Visual>()) UnfoldAll(*visual);
  // The visuals are gathered anew, since unfolding may have added pieces that the first list
  // lacks. Burning first would swap the shapes before their pieces were taken out.
  for (Visual* visual : gear.AllBelow<Visual>()) Burn(*visual, robot.movement->destroyedObjectPrefab);
  return gear;
}
