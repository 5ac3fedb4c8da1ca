#include "assembly/addon_on_vehicle.h"

#include "assembly/player_part_collider.h"
#include "assembly/vehicle_body_references.h"
#include "catalogue/addon.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "player/player.h"

COMPONENT(AddonOnVehicle);

// What goes around a hull is drawn for one of 1.9 by 1 by 3.5 metres.
constexpr Vector3 PerMetreOfHull{1 / 1.9f, 1, 1 / 3.5f};

const Addon& AddonOnVehicle::Definition() const {
  return static_cast<const Addon&>(*playerCustomizable);
}

bool AddonOnVehicle::IsOnHull() const {
  const Visual* shape = Shape();
  return enabledForUse && shape && shape->Whole() && !shape->Whole()->mount.empty();
}

void AddonOnVehicle::Fitted() {
  const Visual* shape = Shape();
  // A box round the whole hull would take every hit that is meant for that.
  if (shape && shape->Whole() && shape->Whole()->mount != "around")
    PlayerPartCollider::AddHitBox(*spawnedObject, shape->Whole()->bounds, PartType::Body,
                                  FirstAddonPart + slotNumber);
}

void AddonOnVehicle::RecalculatePositions() {
  CustomizedPart::RecalculatePositions();
  if (!IsOnHull() || !player->vehicleBodyReferences) return;
  const bool isAround = Shape()->Whole()->mount == "around";
  const SceneObject* place = player->vehicleBodyReferences->Node(isAround ? "bodyCenter" : "front");
  if (!place) return;
  // The slot and the body's places are both measured from the body's origin.
  const float unscale = 1 / Object().localScale.x;
  spawnedObject->local = Inverse(Object().local) * place->local;
  spawnedObject->local.position *= unscale;
  spawnedObject->localScale =
      (isAround ? Scale(place->localScale, PerMetreOfHull) : place->localScale) * unscale;
}
