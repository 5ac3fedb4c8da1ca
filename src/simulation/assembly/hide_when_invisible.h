// Leaves out of the picture what walls hide from the camera, though not its fire and smoke.
#pragma once
#include "objects/component.h"

class Player;
class Visual;
class VisibilityChecker;

class HideWhenInvisible : public Component {
  MEMBERS(HideWhenInvisible);
  FIELD(bool, showOnlyWhenPlayerAlive) = false;

 private:
  Ref<VisibilityChecker> visibilityChecker;
  Ref<Player> player;  // that it belongs to, if to any
  std::vector<Ref<Visual>> hidden;

  void Created() override;
  void LateUpdate() override;
};
