// How a shot looks in the air, as its weapon's record says: a light, maybe a body, a trail, smoke and fire.
#pragma once
#include "objects/component.h"

struct Shot;
struct TracerColor;
struct Weapon;
class Particles;
class Player;
class SoundSource;
class TrailRibbon;
class Visual;

const TracerColor* BoughtTracer(const Player& robot);  // none where it has the usual one

class BulletLook : public Component {
  MEMBERS(BulletLook);

  void Begin(const Shot& shot, const Weapon& weapon);
  void RestartTrail();
  void Fly(float flown);
  float End();  // gives the seconds that what it left behind takes to fade
  void Hide();
  Vector3 GunVelocity() const { return gunVelocity; }

 private:
  Ref<Particles> light, smoke, fire;
  Ref<Visual> body;
  Ref<TrailRibbon> trail;
  Ref<SoundSource> motor;
  Vector3 gunVelocity;
  float showDistance = 0, jitter = 0;
  bool isShown = false, isTrailCarried = false;

  void Created() override;
  void ChooseLight(const Shot& shot, const Weapon& weapon);
  void ChooseTrail(const Shot& shot, const Weapon& weapon);
  void ChooseExhaust(const Player& owner, const Weapon& weapon);
  void Show();
};
