// What is heard of a gun: its shots and their echo, or one steady sound while it fires, and its handling.
#pragma once
#include "objects/component.h"

struct Weapon;
class CarGun;
class SoundSource;

class GunSounds : public Component {
  MEMBERS(GunSounds);
  // How far shots of other robots carry: with less, wind and one's own engine drown them beyond 60 m.
  static constexpr float OthersCarry = 3;

  void PlayShot(const Weapon& weapon);
  void Play(const std::string& sound);

 private:
  Ref<CarGun> gun;
  Ref<SoundSource> loop;

  void Created() override;
  void Update() override;
  void KeepLooping(const Weapon& weapon);
};
