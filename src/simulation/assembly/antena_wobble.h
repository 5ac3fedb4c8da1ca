// An aerial that sways as its robot moves: its tip hangs on a spring from where it would stand at rest.
#pragma once
#include "objects/component.h"

class AntenaWobble : public Component {
  MEMBERS(AntenaWobble);
  FIELD(float, Drag) = 2.5f;
  FIELD(float, SpringForce) = 80;
  FIELD(float, mostBend) = 55;  // degrees

 private:
  Ref<SceneObject> antenna;
  Vector3 target, speed;  // of the tip, in the world

  Vector3 Rest() const { return Object().ToWorld(Up); }
  void FirstFrame() override;
  void Update() override;
};
