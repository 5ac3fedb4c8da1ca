// The slot of the turret: it gives the guns their places, and whirrs as it turns.
#pragma once
#include "assembly/customized_part.h"

class SoundSource;

class CustomizableTurret : public CustomizedPart {
  MEMBERS(CustomizableTurret, CustomizedPart);
  void RecalculatePositions() override;

 private:
  Ref<SoundSource> audioSource;
  float lastYaw = 0, speedLerped = 0;

  void Fitted() override;
  void Update() override;
};
