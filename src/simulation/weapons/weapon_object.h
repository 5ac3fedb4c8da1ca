// On the model of every gun: the places that its shape names.
#pragma once
#include "catalogue/part_types.h"
#include "objects/component.h"

class Player;

class WeaponObject : public Component {
  MEMBERS(WeaponObject);
  FIELD(float, damagePointMaxDistance) = 0;
  Ref<Player> player;
  WeaponType weaponType{};

  Ref<SceneObject> muzzle;                             // shots leave along its +z
  Ref<SceneObject> ejectPoint, adsPoint;               // where the shape has them
  Ref<SceneObject> optic, damagePoint, beam, beamEnd;  // of scoped guns, blades and healing beams

  void Bind(Player& carrier, WeaponType type);
};
