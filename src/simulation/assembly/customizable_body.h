// The slot of the hull, which says where all other slots stand. It also decides in each frame how much is
// spent on the robot: whether it is drawn, and how it is simulated.
#pragma once
#include "assembly/customized_part.h"
#include "assembly/player_part_collider.h"

class VisibilityChecker;

class CustomizableBody : public CustomizedPart {
  MEMBERS(CustomizableBody, CustomizedPart);
  FIELD(Ref<SceneObject>, turretMount);  // carries the turret and its guns, and turns with the aim
  FIELD(Ref<SceneObject>, cameraFollowTransform);
  FIELD(std::vector<ExtraHitBox>, hitBoxes);
  Ref<VisibilityChecker> visibilityChecker;

  // customizable_body.cpp
  bool SetCustomization(const PlayerCustomizable& part) override;
  void RecalculatePositions() override;
  void UpdateAddonReferences();  // once an addon has changed

  // body_simulation.cpp
  // For all of the robot. Says whether it is shown without the force: enabled, and not behind a wall.
  bool SetRenderersEnabled(bool enabled, bool forceEnabled);
  void RefreshRenderers() { renderersEnabled.reset(); }  // once visuals were added

 private:
  std::optional<bool> renderersEnabled;
  std::int64_t frameLastDidUpdate = -1;

  void Created() override;
  void Fitted() override;
  void PhysicsStep() override;
  bool CouldBeSeen() const;
  void SwitchSimulation(bool isShown, bool isInFront);
};
