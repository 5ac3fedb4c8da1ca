#include "assembly/customizable_body.h"

#include "assembly/addon_references.h"
#include "assembly/part_object.h"
#include "assembly/player_customization.h"
#include "assembly/vehicle_body_references.h"
#include "assembly/visibility_checker.h"
#include "catalogue/body.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"

COMPONENT(CustomizableBody);

void CustomizableBody::Created() {
  CustomizedPart::Created();
  visibilityChecker = Object().Add<VisibilityChecker>();
}

bool CustomizableBody::SetCustomization(const PlayerCustomizable& part) {
  const bool isNew = CustomizedPart::SetCustomization(part);
  if (!isNew) RecalculatePositions();
  player->rigidbody->SetVelocity({});
  player->rigidbody->SetSpin({});
  return isNew;
}

void CustomizableBody::Fitted() {
  VehicleBodyReferences* authored = spawnedObject->Find<VehicleBodyReferences>();
  VehicleBodyReferences& references = authored ? *authored : spawnedObject->Add<VehicleBodyReferences>();
  references.AddHitBoxes(hitBoxes);
  player->vehicleBodyReferences = references;
  player->bodyCenter = references.bodyCenter;
  player->turboTrailPos = references.turboTrailPos;
  player->engine = references.engine;
  player->antennaHalo = references.antennaHalo;
  player->RecalculateMass();

  SimpleCarController& controller = *player->carController;
  controller.vehicleDimensions =
      references.bodyCenter ? references.bodyCenter->localScale : player->body->vehicleDimensions;
  controller.finalDriveRatio = player->body->finalDriveRatio;
}

void CustomizableBody::RecalculatePositions() {
  const VehicleBodyReferences* references = player->vehicleBodyReferences;
  if (!references) return;
  UpdateAddonReferences();
  for (CustomizedPart* slot : playerCustomization->Slots()) {
    if (slot == this) continue;
    if (slot->customizationType == CustomizationType::Addon) {
      const SceneObject* place = references->Node(Text("body_addon_", slot->slotNumber + 1));
      slot->enabledForUse = place;
      if (place) CopyPlace(slot->Object(), *place);
    }
    slot->RecalculatePositions();
  }
  player->carController->RecalculateWheelsAndPhysics();
  player->BodyUpdated();
}

// Where the hull has its turrets, unless a part that is worn keeps other places for them. The last one wins.
void CustomizableBody::UpdateAddonReferences() {
  if (!player->vehicleBodyReferences) return;
  std::vector<Ref<SceneObject>> places;
  for (const char* anchor : {"turret", "turret_2"})
    if (SceneObject* place = player->vehicleBodyReferences->Node(anchor)) places.push_back(place);
  for (const AddonReferences* references : player->Object().AllBelow<AddonReferences>())
    if (!references->turretOverrides.empty()) places = references->turretOverrides;
  if (places.empty()) places.push_back(turretMount);
  // The guns stand on the first.
  turretMount->local.position = turretMount->Parent()->ToLocal(places[0]->Position());
  places[0] = turretMount;
  player->turrets = std::move(places);
  player->RefreshActiveTurret();
}
