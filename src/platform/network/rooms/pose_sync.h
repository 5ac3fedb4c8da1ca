// Sends its object's pose. The others' copies go on as it was moving, and errors fade. For simple things: it
// knows neither ground nor walls.
#pragma once
#include "network/rooms/network_view.h"
#include "network/rooms/state_stream.h"

struct SyncedPose {
  MEMBERS(SyncedPose);
  FIELD(Pose, pose);
  FIELD(CoarseVector<250>, velocity);
};

class PoseSync : public NetworkComponent, public Streamed<SyncedPose> {
  MEMBERS(PoseSync);
  FIELD(float, smoothing) = 13;   // errors fade at this rate
  FIELD(bool, isApplied) = true;  // without it, poses still arrive but move nothing

 private:
  SyncedPose received;
  double receivedAt = 0, seenAt = 0;
  Vector3 error, seenPosition, ownVelocity;
  bool takesNextAtOnce = true;

  Vector3 Predicted() const;
  void LateUpdate() override;
  void MeasureVelocity();
  std::optional<SyncedPose> WriteState() override;
  void ReadState(const SyncedPose& state, double sentAt) override;
};
