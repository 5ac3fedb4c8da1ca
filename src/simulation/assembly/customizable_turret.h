// The slot of the turret: it gives the guns their places, and whirrs as it turns.
#pragma once
#include "assembly/customized_part.h"

class CarGun;
class SoundSource;

class CustomizableTurret : public CustomizedPart {
  MEMBERS(CustomizableTurret, CustomizedPart);
  void RecalculatePositions() override;

  // Some turrets have a piece that looks up and down and takes the guns along, which then rest on it.
  bool HasXAxisRot() const { return turretXAxisRotation; }
  void Nod(CarGun& gun, Vector3 target, float seconds);

 private:
  Ref<SceneObject> turretXAxisRotation;
  Rotation levelRotation;
  float turretXAxisValue = 0;
  Ref<SoundSource> audioSource;
  float lastYaw = 0, speedLerped = 0;

  void Fitted() override;
  void Update() override;
};
