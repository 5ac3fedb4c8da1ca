// Moves a lift or a door to and fro by the room's clock, and so alike on all machines without a message.
#include "base/clock.h"
#include "base/easing.h"
#include "core/math_utils.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"

class NetworkSyncedPosition : public Component {
  MEMBERS(NetworkSyncedPosition);
  FIELD(float, timeValue) = 1;  // it is there and back in 6.28 seconds, divided by this
  FIELD(float, moveTowardsTargetSpeed) = 50;
  FIELD(Vector3, targetPositionLocal);              // within its parent
  FIELD(float, atTargetWhenSinGreaterThan) = 0.5f;  // a third of the time; from 1 on, never

 private:
  Vector3 defaultPosition, currentLocalPosition;
  Ref<RigidBody> rigidbody;

  void FirstFrame() override {
    defaultPosition = currentLocalPosition = Object().local.position;
    rigidbody = Object().Find<RigidBody>();
  }

  // The phase is wrapped, not the time: else it would leap wherever the rate is no whole number.
  bool IsDueAtTarget() const {
    constexpr double FullTurn = 6.2831854820251465;
    return std::sin(WrapDouble(RoomClient::Time() * timeValue, 0, FullTurn)) > atTargetWhenSinGreaterThan;
  }

  void Update() override {
    currentLocalPosition =
        Toward(currentLocalPosition, IsDueAtTarget() ? targetPositionLocal : defaultPosition,
               moveTowardsTargetSpeed * Clock::FrameTime());
    const SceneObject* parent = Object().Parent();
    if (rigidbody) rigidbody->MoveTo(parent ? parent->ToWorld(currentLocalPosition) : currentLocalPosition);
  }
};
COMPONENT(NetworkSyncedPosition);
