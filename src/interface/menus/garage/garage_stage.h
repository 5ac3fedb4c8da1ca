// The hall of the side that is edited, and the robot on its stand, showing off the part that is chosen.
#pragma once
#include "menus/garage/customize_screen.h"

class CameraPan;

class GarageStage : public GarageSection {
  MEMBERS(GarageStage);
  FIELD(Ref<Player>, robot);
  FIELD(Ref<SceneObject>, stand);
  FIELD(Ref<SceneObject>, humanHall);
  FIELD(Ref<SceneObject>, alienHall);
  FIELD(Ref<CameraPan>, cameraPan);
  FIELD(float, maxDistanceForCamera) = 8.5f;  // at first; the player may go farther

  bool isTestFiring = false;

  void Refresh() override;

 private:
  const PlayerCustomizable *standingBody = nullptr, *standingMovement = nullptr;

  void Update() override;
  void PhysicsStep() override;
  void AimCamera(const CustomizedPart& slot);
  void ShowDust(const CustomizedPart& slot);
  void OutlinePart(const CustomizedPart& chosen);
};

Vector3 MiddleOf(const CustomizedPart& slot);  // of what is seen of its part, in the world
