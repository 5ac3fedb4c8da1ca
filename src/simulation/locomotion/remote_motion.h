// Shows another machine's robot where it is now, not where it was when its last packet left: the packet is
// carried forward along ground and walls, and the error that the next one reveals fades with a spring.
#pragma once
#include <cstdint>
#include <optional>

#include "base/members.h"
#include "network/wire.h"

struct MotionPacket {
  MEMBERS(MotionPacket);
  FIELD(Pose, pose);
  FIELD(CoarseVector<250>, velocity);
  FIELD(CoarseVector<20>, spin);  // radians a second
  FIELD(CoarseVector<60>, push);  // what has changed the velocity lately, in a second
  FIELD(bool, isFlying) = false;
  FIELD(std::uint8_t, placings) = 0;  // counts its leaps, which nobody should see as a slide
  double time = 0;                    // of the room
};

struct PredictedMotion {
  Pose pose;
  Vector3 velocity;
  std::optional<float> restHeight;  // where it would stand on the ground
};

PredictedMotion Predict(const MotionPacket& packet, double now);

// The owner's end. It is told of every physics step.
class MotionSender {
 public:
  void Step(const Pose& pose, Vector3 velocity, Vector3 spin, bool isFlying, float seconds);
  MotionPacket Send(double timeOfLastStep);
  bool IsUrgent(double timeOfLastStep) const;  // what the others predict has become too wrong

 private:
  MotionPacket newest;
  std::optional<MotionPacket> sent;
  std::array<Vector3, 2> earlierVelocities;
};

// Everybody else's end.
class RemoteMotion {
 public:
  float stiffness = 10;      // of the spring
  float turnSmoothing = 13;  // the same for the rotation

  void Receive(const MotionPacket& newPacket);  // one that isn't newer is dropped
  void Knock(Vector3 change);                   // of its velocity, of which its owner can't have told yet
  void PlaceAtOnce() { placesAtOnce = true; }
  void Forget() { *this = {}; }
  std::optional<PredictedMotion> Frame(double now, float seconds);  // none before the first packet
  float MostSpeed() const;                                          // at which it may run into others

 private:
  std::optional<MotionPacket> packet;
  bool isNew = false, placesAtOnce = true;
  PredictedMotion old;
  double oldTime = 0, knownUntil = 0;
  float gatheredSpeed = 0;
  Vector3 offset, drift;
  Rotation twist;

  void Fade(float seconds);
  void TakeUpError(const PredictedMotion& target, float seconds);
  void StayOutOfMap(const PredictedMotion& target, float seconds);
};
