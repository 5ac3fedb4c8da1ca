// Addons that hurt for as long as they touch. They stand on the addon's object, beside its shape.
#pragma once
#include "base/clock.h"
#include "catalogue/part_types.h"
#include "objects/component.h"

struct MeleeHit;
class Player;
class SoundSource;

class ContactDamager : public Component {
  MEMBERS(ContactDamager);
  FIELD(WeaponType, weaponType){};
  FIELD(float, timeBetweenDamageChecks) = 0.1f;
  FIELD(Vector3, spin);    // of the shape's moving pieces, in degrees a second
  FIELD(float, bite) = 0;  // degrees by which they snap shut while it hurts
  FIELD(float, soundFadesFor) = 1;
  bool biting = false;  // its pieces snap, whether it hurts or not

 protected:
  Ref<Player> player;
  float timeLastDidDamage = LongAgo;  // to a wall, too

  // Deals one check's share of the damage, and throws the own robot back by a change of its speed.
  void Hurt(const MeleeHit& hit, float damagePerSecond, float recoil);
  void ThrowBack(Vector3 from, float recoil);
  bool IsNear(const Player& robot, Vector3 place, float reach) const;
  void FirstFrame() override;
  void Update() override;

 private:
  struct Piece {
    Ref<SceneObject> object;
    Rotation rest;
  };
  std::vector<Piece> pieces;
  Ref<SoundSource> audioSource;
  float timeUntilCheck = 0, timeTurned = 0;

  virtual void Check() = 0;
  void MovePieces();
  void Grind();
};

// Claws and jaws: whatever robot comes within the box that the shape's anchor of this name spans.
class InCollisionDamager : public ContactDamager {
  MEMBERS(InCollisionDamager, ContactDamager);
  FIELD(float, damagePerSecond) = 0;

 private:
  void Check() override;
};

// Saws: every robot within a flat circle around the shape's anchor of this name.
class RadiusDamage : public ContactDamager {
  MEMBERS(RadiusDamage, ContactDamager);
  FIELD(float, radius) = 1;
  FIELD(float, runUp) = 0;  // for a hub on an arm, which may stick inside what it cuts
  FIELD(int, checksInCircle) = 6;
  FIELD(bool, collidesWithEnvironment) = false;  // it grinds at walls, too

 private:
  std::vector<const Player*> playersHit;  // in the check that runs

  void Check() override;
  void Sweep(const Ray& ray, float length);
  void GrindScenery(const Ray& ray, float length);
};
