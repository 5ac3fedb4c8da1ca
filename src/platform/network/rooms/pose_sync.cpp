#include "network/rooms/pose_sync.h"

#include "base/clock.h"
#include "base/easing.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"

COMPONENT(PoseSync);

constexpr double LongestPrediction = 0.5;
constexpr float LongestGlide = 15, FarthestPlace = 1e6f, FastestMove = 200;

Vector3 PoseSync::Predicted() const {
  const double age = std::clamp(RoomClient::Time() - receivedAt, 0.0, LongestPrediction);
  return received.pose.position + received.velocity * static_cast<float>(age);
}

void PoseSync::MeasureVelocity() {
  const double seconds = RoomClient::Time() - std::exchange(seenAt, RoomClient::Time());
  const Vector3 way = Object().Position() - std::exchange(seenPosition, Object().Position());
  const bool wasPlaced = Length(way) >= FastestMove * seconds;
  ownVelocity = wasPlaced ? Vector3{} : way / static_cast<float>(seconds);
}

void PoseSync::LateUpdate() {
  if (View().IsRunHere()) {
    receivedAt = 0;
    return MeasureVelocity();
  }
  if (!isApplied || receivedAt == 0) return;
  const float seconds = Clock::UnscaledFrameTime();
  error = Damp(error, Vector3{}, smoothing, seconds);
  Object().MoveTo(
      {Predicted() + error, Damp(Object().WorldRotation(), received.pose.rotation, smoothing, seconds)});
}

std::optional<SyncedPose> PoseSync::WriteState() {
  return SyncedPose{Object().World(), ownVelocity};
}

void PoseSync::ReadState(const SyncedPose& state, double sentAt) {
  if (Length(state.pose.position) > FarthestPlace) return;
  const Vector3 shown = receivedAt == 0 ? Object().Position() : Predicted() + error;
  received = state;
  receivedAt = sentAt;
  error = shown - Predicted();
  if (!std::exchange(takesNextAtOnce, false) && Length(error) < LongestGlide) return;
  error = {};
  if (isApplied) Object().MoveTo({Predicted(), state.pose.rotation});
}
