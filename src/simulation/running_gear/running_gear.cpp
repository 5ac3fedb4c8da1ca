/*
 * Animates a robot's wheels and gear after it has moved, and less often the less there is to
 * notice. Each LateUpdate judges distance, sight and hearing into a GearFrame, and may skip the
 * work until enough time has gathered. Otherwise it turns the wheels first and then runs the
 * animators, which may read the wheels' new speeds. Pose, time and notice are stored at the end,
 * for the next pass to measure against.
 */
#include "running_gear/running_gear.h"

#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "objects/component_entry.h"
#include "picture/camera.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "running_gear/movement_part.h"
#include "running_gear/wheel.h"

COMPONENT(RunningGear);

namespace {
constexpr float Earshot = 200, UsualFieldOfView = 60;
constexpr float SmoothUpTo = 50, SlowestFrom = 200, LongestInterval = 0.12f;
constexpr float FullLock = 36;     // beyond it wheels cut into hulls
constexpr float FastestWay = 150;  // metres a second; more is a respawn

// The seconds to wait between two passes, 0 meaning each frame. A seen robot at an apparent
// distance of 125 is halfway from 50 to 200 and waits 0.06 s; one only heard waits as long at 25
// m.
float UpdateInterval(const GearFrame& frame) {
  if (frame.player.isMine || &frame.player == Players::ClosestOrFocusPlayer()) return 0;
  return LongestInterval * (frame.isSeen ? ShareOf(frame.apparentDistance, SmoothUpTo, SlowestFrom)
                                         : ShareOf(frame.distance, 0, SmoothUpTo));
}

float SteeringRate(const Player& player) {
  constexpr float Streamed = 23, OnAllWheels = 30, Lifted = 15;
  if (!player.IsSimulatedHere()) return Streamed;
  return player.carController->hasAllGround ? OnAllWheels : Lifted;
}

bool ShowsBrakeLights(const Player& player) {
  if (player.IsOnDisplay() || player.HasLegs()) return false;
  return player.braking || player.handBraking || player.carController->ShapedInput().y < 0;
}
}  // namespace

void RunningGear::Created() {
  player = Object().FindAbove<Player>();
}

void RunningGear::PrepareAnimators() {
  for (GearAnimator* animator : Object().AllBelow<GearAnimator>()) {
    animator->Prepare();
    animators.push_back(animator);
  }
}

GearFrame RunningGear::Judge() const {
  // Without a main camera both distances stay infinite, so the robot is not heard.
  GearFrame frame{*player, Clock::Since(timeLastAnimated), player->Velocity(), INFINITY, INFINITY, false,
                  false};
  if (const Camera* camera = Camera::Main()) {
    frame.distance = Distance(camera->Object().Position(), player->centerPosition);
    // A narrow view brings things closer: at 30 degrees, 200 m count as 100.
    frame.apparentDistance = frame.distance * camera->fieldOfView / UsualFieldOfView;
  }
  // One on display may be seen by a camera of its own.
  if (player->IsOnDisplay()) frame.apparentDistance = 0;
  frame.isSeen = player->renderersShown && player->figure->IsSeen();
  frame.isHeard = frame.distance < Earshot && player->IsOnMap() && !player->IsOnDisplay();
  // After a time unnoticed the last pass may be long ago, and that gap would be animated as one
  // huge step.
  if (!wasNoticed) frame.seconds = Clock::FrameTime();
  return frame;
}

void RunningGear::LateUpdate() {
  const GearFrame frame = Judge();
  const bool isNoticed = frame.isSeen || frame.isHeard;
  // A robot that has just gone unnoticed gets one more pass, in which the animators learn that it
  // is neither seen nor heard and can fall silent.
  if (frame.seconds <= 0 || (!isNoticed && !wasNoticed)) return;
  // A change in being seen or noticed does not wait for the interval.
  if (frame.isSeen == wasSeen && isNoticed == wasNoticed && frame.seconds < UpdateInterval(frame)) return;

  if (animators.empty()) PrepareAnimators();
  if (frame.isSeen || player->isMine) TurnWheels(frame);
  player->figure->coat.flare = ShowsBrakeLights(*player);
  for (GearAnimator* animator : animators) animator->Animate(frame);
  timeLastAnimated = Clock::Now();
  poseBefore = Object().World();
  wasNoticed = isNoticed;
  wasSeen = frame.isSeen;
}

float RunningGear::ShownSteering() const {
  if (player->movement->tracks || player->movement->hover || player->flying) return 0;
  constexpr float ShareInAir = 0.5f;  // nothing holds them out there
  const float steering = (player->IsSimulatedHere() ? player->carController->steerValue : player->steering) *
                         (player->hasGroundThisFrame ? 1 : ShareInAir);
  // A steering of 30 with a multiplier of 1.5 would be 45 and is held at 36; in the air it is
  // 22.5.
  return Clamp(steering * player->body->steerVisualMultiplier, -FullLock, FullLock);
}

// Each wheel rolls by the way of its own hub, so the outer
// ones run faster and tracks turn against each other.
void RunningGear::TurnWheels(const GearFrame& frame) {
  smoothedSteering = Damp(smoothedSteering, ShownSteering(), SteeringRate(*player), frame.seconds);
  const Pose pose = Object().World();
  // The stored pose is of no use after a pause or a respawn. In a frame of 0.02 s, a move of over
  // 3 m counts as a jump, and the way is taken from the velocity instead.
  const bool hasJumped =
      !wasNoticed || Distance(pose.position, poseBefore.position) > FastestWay * frame.seconds;
  for (Wheel* wheel : player->movementPart->wheels) {
    const float steering =
        smoothedSteering * (wheel->IsFront() ? 1 : -player->carController->rearSteerPercentage);
    // Both poses carry the hub's present place, so the spring's own travel does not count as way.
    const Vector3 way =
        hasJumped ? frame.velocity * frame.seconds : pose * wheel->Hub() - poseBefore * wheel->Hub();
    const float forwards = Dot(way, pose.rotation * (About(Up, steering) * Forward));
    wheel->Roll(wheel->HasGround() ? std::optional(forwards) : std::nullopt, frame.seconds);
    wheel->Show(steering, frame.seconds);
  }
}
