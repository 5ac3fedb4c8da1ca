// The flash with which a blast lights what is around it.
#pragma once
#include "objects/component.h"

class Lamp;

class LightEffect : public Component {
  MEMBERS(LightEffect);
  // A few take turns. Low graphics has none, and makes do with the glow that blasts lay on the ground.
  static void Flash(Vector3 place, float range, Color color);

 private:
  Ref<Lamp> light;
  float timeEnabled = 0;

  void Created() override;
  void Update() override;
};
