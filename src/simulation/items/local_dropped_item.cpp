// A box of charges for the guns of this machine's robot: it falls, lies for a while, and flies to a robot
// that comes near. Content places it.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

// The whole life of the box runs on one machine: it reads only the robot of this machine and sends
// nothing, so boxes on two machines can lie and vanish differently.
class LocalDroppedItem : public Component {
  MEMBERS(LocalDroppedItem);
  FIELD(int, chargesCount) = 2;  // for each gun
  FIELD(float, pickupDistance) = 6;

 private:
  bool landed = false;
  float timeStarted = 0;
  Vector3 velocity;

  void FirstFrame() override { timeStarted = Clock::Now(); }

  void Update() override {
    constexpr float Lasts = 60;
    if (!landed) Fall(Clock::FrameTime());
    // IsTakenBy also moves the box, and it is skipped once the minute is over.
    if (Clock::Since(timeStarted) > Lasts || IsTakenBy(Player::LocalPlayer)) Object().Discard();
  }

  void Fall(float seconds) {
    constexpr Vector3 Gravity{0, -9.81f, 0};
    const Vector3 place = Object().Position(), step = velocity * seconds;
    // The ray is just as long as this frame's step, so even a fast fall cannot pass through thin
    // ground between two frames.
    const auto ground = CastRay({place, -Up}, Length(step), {CameraManager::GeometryRaycastMask()});
    Object().MoveTo({ground ? ground->point : place + step, Object().WorldRotation()});
    landed = ground.has_value();
    velocity += Gravity * seconds;
  }

  bool IsTakenBy(Player* robot) {
    constexpr float Reached = 1, Pull = 13, SpeedForMorePull = 5;
    const Vector3 place = Object().Position();
    if (!robot || !robot->IsAlive() || Distance(place, robot->centerPosition) >= pickupDistance) return false;
    // A robot at 10 pulls with 10 / 5 + 13 = 15; in a frame of 1/60 second the box covers a
    // quarter of the gap.
    const float pull = Length(robot->Velocity()) / SpeedForMorePull + Pull;
    const Vector3 nearer = Blend(place, robot->centerPosition, Clamp01(pull * Clock::FrameTime()));
    Object().MoveTo({nearer, Object().WorldRotation()});
    if (Distance(nearer, robot->centerPosition) >= Reached) return false;
    for (const int slot : {0, 1}) robot->carGuns[slot]->PickedUpCharges(chargesCount);
    return true;
  }
};
COMPONENT(LocalDroppedItem);
