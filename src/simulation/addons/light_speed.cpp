// A burst of speed, which fades within a second.
#include "addons/usable.h"
#include "base/clock.h"
#include "base/easing.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/addon.h"
#include "effects/particle_systems_manager.h"
#include "locomotion/first_person_movement.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"

class LightSpeed : public Usable {
  MEMBERS(LightSpeed, Usable);
  FIELD(Ref<Particles>, particleSystem);

  void Use() override {
    Usable::Use();
    FollowRobot();
    particleSystem->Play();
    // It leaps out of a flash, which stays behind.
    ParticleSystemsManager::ShowParticleSystemAtPoint(
        ParticleSystemType::LightEnergyExplosion, owner->centerPosition, Along(-owner->Object().Ahead(), Up),
        {.isOwn = owner->isMine, .isOnFloor = false}, {.volume = .5f});
    // Used again during a burst, the old timer would end the new one early.
    Cancel(&LightSpeed::StopPlayer);
    After(Value(Duration), &LightSpeed::StopPlayer);
    boosting = true;
    // The effects, the timer and boosting are set regardless of ActsHere, so the burst shows and
    // ends everywhere; only the push below depends on it.
    if (!ActsHere()) return;
    owner->timeLastThrownAhead = Clock::Now();
    RigidBody& body = *owner->rigidbody;
    const float speed = Definition().GetMovementMult(*owner->movement) * Value(Speed);
    const Vector3 push = body.Exact().rotation * Forward * (Reverses() ? -speed : speed);
    // What stands on its feet would hold out against a push of its body alone.
    owner->HasLegs() ? owner->fpsMovement->AddVelocity(push) : body.SetVelocity(body.Velocity() + push);
    if (owner->isMine)
      CarSmoothFollow::JoltView(
          {.position = Object().Position(), .power = GameSettings::Graphics().lightspeedShakeFactor});
  }

  void Stop() override {
    // Outside a burst nothing is touched, so baseVelocity isn't cleared without need.
    if (boosting) StopPlayer();
  }

  void StopPlayer() {
    boosting = false;
    // Stop can come before the timer does, which must then not fire later.
    Cancel(&LightSpeed::StopPlayer);
    if (particleSystem) particleSystem->Stop();
    if (owner && owner->fpsMovement) owner->fpsMovement->baseVelocity = {};
  }

 private:
  enum Values : size_t { Speed, PushFactor, Duration };
  bool boosting = false;

  // What rolls backwards is thrown backwards.
  bool Reverses() const {
    // Input alone isn't enough: in the air, or with legs or wings, the push goes ahead even while
    // the player steers backwards.
    return !owner->HasLegs() && !owner->HasWings() && owner->hasGroundThisFrame &&
           owner->carController->inputLastFrame.y < 0;
  }

  void FollowRobot() {
    particleSystem->Object().MoveTo({owner->centerPosition, Along(-owner->Object().Ahead(), Up)});
  }

  void Update() override {
    if (!boosting) return;
    FollowRobot();
    if (ActsHere()) PushLegs();
  }

  // They would brake at once without a push that lasts.
  void PushLegs() {
    if (!owner->fpsMovement) return;
    // Falls from 1 to 0 over one second, whatever Duration is. After 0.25 seconds 0.75 is left;
    // with a Speed of 40 and a PushFactor of 0.5 that makes 40 * 0.5 * 0.75 = 15.
    const float left = 1 - Clamp01(Clock::Since(timeUsableLastUsed));
    // Assigned anew each frame, not added up, and it would stay at its last value if StopPlayer
    // didn't clear it.
    owner->fpsMovement->baseVelocity = owner->Object().Ahead() * (Value(Speed) * Value(PushFactor) * left);
  }
};
COMPONENT(LightSpeed);
