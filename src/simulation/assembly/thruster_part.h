// The slot of the thruster: the nozzle at the hull's stern, and the colour of what comes out of it.
#pragma once
#include "assembly/customized_part.h"

class Gradient;
class Particles;

class ThrusterPart : public CustomizedPart {
  MEMBERS(ThrusterPart, CustomizedPart);
  void RecalculatePositions() override;
  const Gradient* FlameColors() const;  // over its life, of every jet; none where those keep their own
  void SetBurning(bool burning);        // for the turbo, and to show the colour in the garage

 private:
  Ref<SceneObject> nozzle;
  Ref<Particles> flame;
  bool isBurning = false;

  void ApplyThrusterColor();
  void LateUpdate() override;
};
