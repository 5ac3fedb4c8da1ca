/*
 * Fits a catalogue entry into a slot and keeps the object that shows it in place. SetCustomization
 * drops the old object, binds the part to slot and player, makes the new object, and then calls
 * Fitted, RecalculatePositions and Player::CustomizationChanged in that order. A new body takes
 * effect through RecalculatePositions, where ChangedWithBody refits a part whose object has
 * another name for that body.
 */
#include "assembly/customized_part.h"

#include "assembly/addon_references.h"
#include "assembly/part_object.h"
#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/turret.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"

COMPONENT(CustomizedPart);

void CustomizedPart::Created() {
  player = Object().FindAbove<Player>();
  playerCustomization = Object().FindAbove<PlayerCustomization>();
  // Needs an entry 0 for the slot's kind. No object is made here, so spawnedObject stays empty
  // until SetCustomization runs.
  Bind(*PlayerCustomizables::Find(customizationType, 0));
}

void CustomizedPart::Bind(const PlayerCustomizable& part) {
  playerCustomizable = &part;
  if (!player) return;
  if (customizationType == CustomizationType::Body) player->body = static_cast<const Body*>(&part);
  if (customizationType == CustomizationType::Movement)
    player->movement = static_cast<const Movement*>(&part);
  if (customizationType == CustomizationType::Turret) player->turret = static_cast<const Turret*>(&part);
  if (customizationType == CustomizationType::TracerColor) player->tracerColorIndex = part.customizationID;
}

bool CustomizedPart::SetCustomization(const PlayerCustomizable& part) {
  const std::string& objectName = part.GetObjectPrefab(player->body->TypeOfBody);
  const bool isForThisBody = currentObjectPrefab.value_or(objectName) == objectName;
  // The same part is skipped only if its object has the right name and exists, or none is wanted.
  // Entry 0, bound in Created, has no object yet and so is still fitted the first time.
  if (&part == playerCustomizable && isForThisBody && (spawnedObject || objectName.empty())) return false;

  const PlayerCustomizable* before = playerCustomizable;
  if (spawnedObject) spawnedObject->Discard();
  Bind(part);
  spawnedObject = objectName.empty() ? nullptr : &PlacePartObject(objectName, Object());
  // Has to be stored before RecalculatePositions: with the old name still here, ChangedWithBody
  // would fit the part again and again.
  currentObjectPrefab = objectName;
  if (spawnedObject) {
    // Kept as they came, so that placements start from the same values each time. A template scale
    // of 2 with a placement scale of 0.5 gives 1 however often it is recalculated.
    templateAngles = EulerOf(spawnedObject->local.rotation);
    templateScale = spawnedObject->localScale;
  }
  const AddonReferences* references = spawnedObject ? AddonReferences::Read(*spawnedObject) : nullptr;
  selectablePartButtonTransform = references ? references->selectablePartButtonTransform : nullptr;
  Fitted();
  RecalculatePositions();
  player->CustomizationChanged(before, &part);
  return spawnedObject;
}

const CustomPlacement& CustomizedPart::Placement() const {
  return playerCustomizable->GetCustomPlacementForBody(player->body->TypeOfBody);
}

bool CustomizedPart::ChangedWithBody() {
  const std::string& wanted = playerCustomizable->GetObjectPrefab(player->body->TypeOfBody);
  // Before the first fitting there is no name to compare, and the slot is left as it is.
  if (currentObjectPrefab.value_or(wanted) == wanted) return false;
  SetCustomization(*playerCustomizable);
  return true;
}

Rotation CustomizedPart::RestRotation() const {
  return Euler(templateAngles + Placement().angleOffset);
}

void CustomizedPart::RecalculatePositions() {
  // After a refit there is nothing left to do, since SetCustomization has already placed the new
  // object through this same method.
  if (ChangedWithBody() || !spawnedObject) return;
  spawnedObject->local = {Placement().offset, RestRotation()};
  spawnedObject->localScale = templateScale * Placement().scale;
  spawnedObject->SetActive(enabledForUse);
}

Vector3 CustomizedPart::ScaledObjSize() const {
  return spawnedObject ? spawnedObject->WorldScale() : Vector3{1, 1, 1};
}

Visual* CustomizedPart::Shape() const {
  return spawnedObject ? spawnedObject->Find<Visual>() : nullptr;
}

SceneObject& CustomizedPart::ButtonAnchor() const {
  if (selectablePartButtonTransform) return *selectablePartButtonTransform;
  return spawnedObject ? *spawnedObject : Object();
}
