// How a shot looks in the air: a light, maybe a body, a trail, smoke and fire.
//
// Light, body and the sound of a motor come from a template of content/templates/projectiles/: that of its
// weapon's name if there is one, or else that of its weapon's bulletRenderType.
#pragma once
#include "objects/component.h"
#include "sound/sound.h"

struct Shot;
struct TracerColor;
struct Weapon;
class Particles;
class Player;
class ScaleChangeMesh;
class SoundSource;
class TrailRibbon;
class Visual;

const TracerColor* BoughtTracer(const Player& robot);  // none where it has the usual one

class BulletLook : public Component {
  MEMBERS(BulletLook);

  // Always for the same weapon, and for either own shots or others'.
  void Begin(const Shot& shot, const Weapon& weapon);
  void RestartTrail();
  void Fly(float flown);
  void CatchFire();
  float End();  // gives the seconds that what it left behind takes to fade
  void Hide();
  void Whistle(const Asset<Sound>& sound);  // which travels along
  Vector3 GunVelocity() const { return gunVelocity; }

 private:
  const Weapon* weapon = nullptr;
  bool isOwn = false, isInSights = false, isCapsule = false;
  Ref<SceneObject> head;
  Ref<Particles> light, smoke, fire;  // no light where only the trail is seen
  Ref<Visual> body;
  Ref<ScaleChangeMesh> scaleChangeMesh;    // beside a body that is drawn out along with the light
  Ref<TrailRibbon> trail, trailRenderer2;  // the second stands in for smoke that would not be seen
  Ref<SoundSource> motor, whistle;
  float trailWidth = 0;

  Vector3 gunVelocity;
  float showDistance = 0, fullOpacity = 1, jitter = 0;
  float width = 1, length = 1, wobble = 0;  // of the light
  bool isShown = false, isTrailDelayed = false, burns = false;

  void Dress();
  void ChooseLight(const Shot& shot);
  void ChooseTrail(const Shot& shot);
  void ChooseExhaust(const Player& owner);
  void ChooseWhenShown(bool isOwnerAiming);
  void Stretch(float flown);
  void Show();
};
