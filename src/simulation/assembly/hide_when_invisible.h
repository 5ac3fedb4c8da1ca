// Leaves out of the picture what walls hide from the camera, though not its fire and smoke.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"

class Player;
class VisibilityChecker;

class HideWhenInvisible : public Component {
  MEMBERS(HideWhenInvisible);
  FIELD(bool, showOnlyWhenPlayerAlive) = false;
  FIELD(bool, autoFindRenderers) = true;            // all on its object and below
  FIELD(std::vector<Ref<SceneObject>>, renderers);  // else what is on these

 private:
  Ref<VisibilityChecker> visibilityChecker;
  Ref<Player> player;  // that it belongs to, if to any
  std::vector<Ref<Component>> hidden;

  void Created() override;
  void LateUpdate() override;
  void Disabled() override { Show(); }  // or what is used again would begin unseen
  void Show();
  void Hide(SceneObject& object);
};
