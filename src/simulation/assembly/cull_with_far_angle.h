// Spares the small things on another robot that is far away and far from the crosshair.
#pragma once
#include "objects/component.h"

class Player;

class CullWithFarAngleFromCamera : public Component {
  MEMBERS(CullWithFarAngleFromCamera);
  FIELD(float, minAngleFromCameraToCull) = 30;
  FIELD(float, minDistanceFromCameraToCull) = 50;
  std::vector<Ref<SceneObject>> renderers;  // below its own object, or it could not bring them back

 private:
  Ref<Player> player;  // none where nothing is spared
  float timeLastChecked = 0;

  void RefreshPlayer();
  void Enabled() override { RefreshPlayer(); }
  void ParentChanged() override { RefreshPlayer(); }
  void Update() override;
};
