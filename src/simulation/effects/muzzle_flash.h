// The flash at a gun's muzzle, which rides along with it: MuzzleFlash::At(muzzle).ShowMuzzleFlashOfType(...).
//
// What each type is made of stands in content/templates/muzzle_flashes/.
#pragma once
#include <map>

#include "catalogue/weapon_types.h"
#include "objects/component.h"
#include "objects/content_call.h"

struct MuzzleFlashStyle {
  Color color{}, extraColor{};
  bool playerIsMine = false;  // others' flashes get a glow that gives them away from afar
  bool isSilent = false;
  float scale = 1;
  Vector2 speed{1, 1};  // from, to
};

// One piece of a flash: the effect beside it, and whatever else happens with it.
class MuzzleFlashObject : public Component {
  MEMBERS(MuzzleFlashObject);
  FIELD(std::vector<ContentCall>, onPlay);             // just before the effect
  FIELD(std::vector<ContentCall>, onPlayLocalPlayer);  // the same, for the gun of this machine's robot
  FIELD(bool, randomizeRotation) = true;

  void Play(const MuzzleFlashStyle& style, float tempo);
};

class MuzzleFlash : public Component {
  MEMBERS(MuzzleFlash);
  static MuzzleFlash& At(SceneObject& muzzle);  // adds one where there is none

  // Flashes of different types show together: a gun's own, and a halo or sparkles over it.
  void ShowMuzzleFlashOfType(MuzzleFlashType type, const MuzzleFlashStyle& style);

 private:
  std::map<MuzzleFlashType, std::vector<Ref<MuzzleFlashObject>>> muzzleFlashObjects;
};
