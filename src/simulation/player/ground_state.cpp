// Whether a robot stands, flies or crouches.
#include "camera/car_smooth_follow.h"
#include "catalogue/movement.h"
#include "locomotion/first_person_movement.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "running_gear/movement_legs.h"

bool Player::HasGround() const {
  constexpr float NearEnough = 3;  // the wheels of another machine's robot may be switched off
  // A walker of this machine's player must also touch something in the physics step. For the
  // others grounded is enough.
  if (movement->legs) return fpsMovement->grounded && (collidingWithObject || !isMine);
  return carController->hasAnyGround || (!IsSimulatedHere() && helicopterDistanceAboveGround < NearEnough);
}

// Legs answer for themselves; without them it is the ground noted for this frame.
bool Player::HasGroundAnimation() const {
  const MovementLegs* legs = carController->movementLegs;
  return legs ? legs->isGroundAnimation : hasGroundThisFrame;
}

bool Player::InCrouchTransition() const {
  const MovementLegs* legs = carController->movementLegs;
  return legs && legs->InCrouchTransition();
}

// Only aircraft ever fly here. One that is simulated here and whose movement can't land counts as
// flying even on the ground; for one simulated elsewhere the synced flag decides.
void Player::RefreshIsFlying() {
  const bool hasLanded = IsSimulatedHere() ? hadAllGroundSinceJump && movement->canLand : !flyingSynced;
  flying = !isCustomizationPlayer && IsAircraft() && !hasLanded;
}

// Holds only while the local player is dead and the camera isn't yet watching anybody.
bool Player::IsLocalPlayerKiller() const {
  const CarSmoothFollow* camera = CarSmoothFollow::Instance;
  return LocalPlayer && !LocalPlayer->IsAlive() && camera && camera->killerPlayer == this &&
         !camera->spectatingPlayer;
}
