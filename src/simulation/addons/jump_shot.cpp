// Throws its robot up and ahead.
#include "addons/usable.h"
#include "base/clock.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "locomotion/thruster_effects.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "robot/player.h"

class JumpShot : public Usable {
  MEMBERS(JumpShot, Usable);

  void Use() override {
    constexpr size_t UpFactor = 0, ForScouts = 1, ForAssaults = 2, ForTanks = 3, AheadFactor = 4;
    // The thrusters show whether or not ActsHere holds; the velocity changes only where it does.
    owner->Object().Find<ThrusterEffects>()->TakeOff();
    Usable::Use();
    if (!ActsHere()) return;
    const ClassType hull = owner->body->classType;
    // Any class besides Scout and Assault takes the value for tanks.
    const float strength = Value(hull == ClassType::Scout     ? ForScouts
                                 : hull == ClassType::Assault ? ForAssaults
                                                              : ForTanks) *
                           Definition().GetMovementMult(*owner->movement);
    // AddonPropeller reads timeLastThrownAhead to hold back its lift while this leap still rises.
    owner->timeLastDidVerticalMovement = owner->timeLastThrownAhead = Clock::Now();
    RigidBody& body = *owner->rigidbody;
    // Adds to the present velocity: with factors 1 up and 2 ahead and a strength of 10, a level
    // robot gains 10 up and 20 ahead.
    body.SetVelocity(body.Velocity() +
                     (Up * Value(UpFactor) + body.Exact().rotation * Forward * Value(AheadFactor)) *
                         strength);
  }
};
COMPONENT(JumpShot);
