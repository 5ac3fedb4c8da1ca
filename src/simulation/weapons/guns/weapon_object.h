// On the model of every gun: the places that its shape names, and the blows of those that have no shots.
#pragma once
#include "catalogue/part_types.h"
#include "objects/component.h"
#include "weapons/melee/melee.h"

class GunPieces;
class Player;

class WeaponObject : public Component {
  MEMBERS(WeaponObject);
  FIELD(float, damagePointMaxDistance) = 0;  // of a blade
  FIELD(float, punchDistance) = 0;
  Ref<Player> player;
  WeaponType weaponType{};

  Ref<SceneObject> muzzle;              // shots leave along its +z
  Ref<SceneObject> ejectPoint;          // where the shape has one
  Ref<SceneObject> optic, damagePoint;  // of scoped guns and blades

  void Bind(Player& carrier, WeaponType type);
  // With each shot, on every machine: its pieces move, a blade swings and strikes, a fist flies.
  void Shot();
  void SetRenderersEnabled(bool isShown);

 private:
  Ref<GunPieces> pieces;  // none where nothing moves or nothing is drawn

  float BaseDamage() const;
  std::optional<MeleeHit> Strike(float reach, float pitch = 0) const;
  void Swing();
  void DoDamageOnPoint();
  void Punch();
  void Disabled() override { CancelAll(); }  // a blade that is taken off in mid-swing strikes nobody
};
