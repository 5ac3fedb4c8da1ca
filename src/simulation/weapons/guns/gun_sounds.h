// What is heard of a gun: its shots and their echo, or one steady sound while it fires, and its handling.
#pragma once
#include "objects/component.h"

struct Weapon;
class CarGun;
class SoundSource;

class GunSounds : public Component {
  MEMBERS(GunSounds);
  void PlayShot(const Weapon& weapon);
  void Play(const std::string& sound);

 private:
  Ref<CarGun> gun;
  Ref<SoundSource> loop;

  void Created() override;
  void Update() override;
  void KeepLooping(const Weapon& weapon);
};
