// Gathers what a robot touches during a physics step, and
// tells the robot before the next. Every robot has one.
#include "base/clock.h"
#include "catalogue/movement.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "physics/contact.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"

// Contacts fill its own fields, and PhysicsStep hands them over and empties them in one go. The
// Player therefore keeps the result of a whole step while the next is being gathered.
class LocalPlayer : public Component, public ContactListener {
  MEMBERS(LocalPlayer);
  static constexpr int order = UpdateOrder::Bots;  // before the robot is driven

  void TouchBegan(const Contact& contact) override {
    // With unit normals 0.7 means a slope of up to about 45 degrees.
    if (Dot(contact.normal, Up) > LevelEnoughToLand) {
      // Far enough back for CanFlip's wait of 1.3 seconds to be over at once.
      player->timeLastFlipped = -10;
      NoteObject();
    }
    CheckCollision(contact);
  }

  void TouchStayed(const Contact& contact) override {
    NoteObject();
    player->timeLastCollidingAtAll = Clock::Now();
    CheckCollision(contact);
  }

 private:
  static constexpr float LevelEnoughToLand = 0.7f, TakeOffTime = 0.2f;
  Ref<Player> player;
  bool collidingWithGround = false, collidingWithObject = false;
  // Right stands at 90 degrees to Up and so means that no ground was found; any gentler slope
  // replaces it.
  Vector3 shallowestGroundNorm = Right, lastSteepNormal;

  void Created() override { player = Object().Find<Player>(); }

  void PhysicsStep() override {
    // The steep normal outlives a step only while something is touched, or a wall left behind
    // could wedge the walker later.
    if (!collidingWithObject) lastSteepNormal = {};
    player->shallowestGroundNormal = std::exchange(shallowestGroundNorm, Right);
    player->collidingWithObject = std::exchange(collidingWithObject, false);
    player->isCollidingWithGround = std::exchange(collidingWithGround, false);
  }

  // Written straight to the Player, without waiting for the next step.
  void NoteObject() {
    player->collidingWithObject = true;
    player->timeLastCollidingWithObject = Clock::Now();
  }

  // Between a rock and a wall, both too steep to stand on, a walker could neither walk nor leap.
  bool IsWedgedBy(Vector3 steepNormal) {
    // Two walls whose normals lean 60 degrees to either side of Up add up to Up itself, an angle
    // of 0, and carry the walker like level ground. With no earlier normal the sum is the steep
    // one alone, which stays too steep.
    const Vector3 both = steepNormal + std::exchange(lastSteepNormal, steepNormal);
    return player->movement->legs && Angle(both, Up) < player->movement->groundHighAngle;
  }

  void CheckCollision(const Contact& contact) {
    collidingWithObject = true;
    for (const ContactPoint& point : contact.points) {
      const float slope = Angle(point.normal, Up);
      if (slope >= player->movement->groundHighAngle && !IsWedgedBy(point.normal)) continue;
      if (slope < Angle(shallowestGroundNorm, Up)) shallowestGroundNorm = point.normal;
      collidingWithGround = true;
      // For the first 0.2 seconds after a jump the ground being left doesn't count as a landing.
      // The exchange lets only the first touch set the time, from which Jump measures its delay.
      if (Clock::Since(player->timeLastJumped) > TakeOffTime &&
          !std::exchange(player->hadFlatGroundSinceJump, true))
        player->carController->timeLastHitGroundAfterJump = Clock::Now();
    }
  }
};
COMPONENT(LocalPlayer);
