// The flash at a gun's muzzle, which rides along with it: MuzzleFlash::At(muzzle).ShowMuzzleFlashOfType(...).
#pragma once
#include <map>

#include "catalogue/weapon_types.h"
#include "objects/component.h"

class Particles;

struct MuzzleFlashStyle {
  Color color{}, extraColor{};
  bool playerIsMine = false;  // others' flashes get a glow that gives them away from afar
  float scale = 1;
  Vector2 speed{1, 1};  // from, to
};

class MuzzleFlash : public Component {
  MEMBERS(MuzzleFlash);
  static MuzzleFlash& At(SceneObject& muzzle);  // adds one where there is none

  // Flashes of different types show together: a gun's own, and a halo or sparkles over it.
  void ShowMuzzleFlashOfType(MuzzleFlashType type, const MuzzleFlashStyle& style);

 private:
  std::map<MuzzleFlashType, Ref<Particles>> flashes;
};
