// On the shape of a legged part: the capsule on which the robot walks, and what the rules must know of its
// legs, whether anybody sees them or not.
#pragma once
#include "objects/component.h"

struct CustomPlacement;
class CapsuleCollider;
class Player;

class MovementLegs : public Component {
  MEMBERS(MovementLegs);
  FIELD(float, timeBeforeHighFrictionMat) = 0.5f;  // without input
  FIELD(float, crouchDepth) = 0.5f;
  FIELD(Vector3, hitBoxSize){1.9f, 1.7f, 0.9f};
  Ref<CapsuleCollider> capsule;

  Vector3 head;  // where the body rests

  bool actuallyGrounded = false;
  bool isWalking = true;          // also through a short hop, such as down a step
  bool isGroundAnimation = true;  // the legs show that they stand or walk
  float crouch = 0;               // from 0 to 1

  float SetLegPositions(const CustomPlacement& placement);  // gives its size
  bool InCrouchTransition() const { return crouch > 0 && crouch < 1; }
  // Puts the body where it rests on the hips, moved by the
  // sway of a walk. Gives that place, as the legs see it.
  Pose Carry(const Pose& sway = {}) const;

 private:
  Ref<Player> player;
  float timeUngrounded = 0, timeSinceMoved = 0;

  void Created() override;
  void Update() override;
  void LateUpdate() override;
  void FaceTheWay() const;
  void FeelGround();
  void ChooseFriction();
};
