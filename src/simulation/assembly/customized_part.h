// A place on a robot where one part goes. Slots last as long as the robot
// and never hang on a part's object: parts only say where the slots around
// them stand. Kinds that are no more than a choice use this class as it is.
#pragma once
#include "catalogue/player_customizable.h"
#include "objects/component.h"

class Player;
class PlayerCustomization;
class Visual;

ENUMERATION(CustomizationGroup, Chassis, Modules, Aesthetics);
ENUMERATION(SelectablePartIconType, Circle, Rectangle);

class CustomizedPart : public Component {
  MEMBERS(CustomizedPart);
  FIELD(CustomizationType, customizationType){};
  FIELD(int, slotNumber) = 0;    // from 0 within its kind, without gaps
  FIELD(std::string, partName);  // not translated
  FIELD(int, extraID) = 0;       // of a gun's slot: the EquipType that fits
  FIELD(CustomizationGroup, customizationGroup){};
  FIELD(bool, enabledForUse) = true;  // bodies switch the slots of addons, turrets those of guns

  // Its button in the garage.
  FIELD(bool, hasSelectablePartButton) = false;
  FIELD(SelectablePartIconType, selectablePartIconType){};
  FIELD(float, selectablePartOrbitRadius) = 1;
  FIELD(std::vector<Vector2>, selectablePartAnchorFromRobotCenterOnScreen);
  Ref<SceneObject> selectablePartButtonTransform;  // what it points at, if not the part's object or the slot
  SceneObject& ButtonAnchor() const;

  Ref<Player> player;
  Ref<PlayerCustomization> playerCustomization;
  const PlayerCustomizable* playerCustomizable = nullptr;  // entry 0 of its kind until another is fitted
  Ref<SceneObject> spawnedObject;                          // none where the part has nothing to show

  // Of the slot's own kind, as PlayerCustomization sees to. Says whether a new object was made.
  virtual bool SetCustomization(const PlayerCustomizable& part);
  virtual void RecalculatePositions();  // again whenever the body changes
  virtual Vector3 ScaledObjSize() const;
  Visual* Shape() const;  // of its object
  Pose RestPose() const { return {Placement().offset, RestRotation()}; }

 protected:
  void Created() override;
  // The part is bound and its object, if it has one, is new; the robot hears of it next.
  virtual void Fitted() {}
  void Bind(const PlayerCustomizable& part);  // for a slot that builds its objects by itself
  bool ChangedWithBody();  // fits the part anew if this body wants another object for it, or none
  // Of its part's object, by the placement on the robot's body.
  const CustomPlacement& Placement() const;
  Rotation RestRotation() const;

 private:
  std::optional<std::string> currentObjectPrefab;  // what its part's object was made from, once one is fitted
  Vector3 templateAngles, templateScale;           // as that comes
};
