// What is seen of a gun's firing: flash and its light, smoke, spent cases, and the kick of its model.
#pragma once
#include "base/clock.h"
#include "objects/component.h"
#include "objects/update_order.h"

struct GunShot;
class CarGun;
class Lamp;
class Optic;
class Particles;

class GunLook : public Component {
  MEMBERS(GunLook);
  static constexpr int order = UpdateOrder::GunLooks;  // the camera decides whether the sights hide it

  void ShowShot(const GunShot& shot);
  const Pose& Kick() const { return kick; }  // away from its rest

 private:
  Ref<CarGun> gun;
  Ref<SceneObject> sightMuzzle;
  Ref<Lamp> light;
  Ref<Particles> smokeTrail;
  Ref<Optic> optic;
  float timeOfShot = LongAgo, timeOfLight = LongAgo, timeLastRelaxed = 0;
  bool isHidden = false;

  // Backwards in metres: where a long burst has pushed it, and where the last shot has.
  float baseKick = 0, shotKick = 0;
  Rotation kickRotation;
  Pose kick;

  void Created() override;
  void LateUpdate() override;
  bool IsOwn() const;
  bool IsInSights() const;
  void Flash(const GunShot& shot);
  SceneObject& MuzzleInSights();
  void Light(Color color);
  void Smoke();
  void ShowOptic(bool looksThrough);
  void FadeLight();
  void TrailSmoke();
  void RelaxKick();
};
