// A grenade in the air. Every machine flies and bursts its own copy; none does damage.
#pragma once
#include "catalogue/part_types.h"
#include "catalogue/particle_system_type.h"
#include "objects/component.h"
#include "physics/contact.h"

class Player;
class RigidBody;

class Throwable : public Component, public ContactListener {
  MEMBERS(Throwable);
  FIELD(AddonType, type){};
  FIELD(ParticleSystemType, explosionParticle){};

  static constexpr float ThrowSpeed = 40, GravityMultiplier = 2;
  void Throw(Player& by, Vector3 position, Vector3 velocity);

 private:
  Ref<Player> thrower;
  Ref<RigidBody> rigidbody;
  bool toExplodeFromImpact = false;

  bool IsFlash() const { return type == AddonType::FlashGrenade; }
  void PhysicsStep() override;
  void TouchBegan(const Contact& contact) override;
  void Explode();
  void Dazzle() const;
};
