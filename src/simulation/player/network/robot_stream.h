// What a robot's owner tells the others ten times a second: where it is, and what its pilot is doing.
#pragma once
#include "locomotion/remote_motion.h"
#include "network/rooms/state_stream.h"
#include "objects/component.h"
#include "objects/update_order.h"
#include "physics/contact.h"
#include "player/network/position_history.h"
#include "robot/controller_state.h"

class Player;

// Another version would misread a changed record: raise MultiplayerVersion with it.
struct RobotState {
  using WheelFlags = std::array<bool, MostWheels>;
  MEMBERS(RobotState);
  FIELD(MotionPacket, motion);
  FIELD(std::uint8_t, motionAge) = 0;  // milliseconds from its physics step to the sending

  FIELD(float, motor) = 0;
  FIELD(float, steering) = 0;
  FIELD(bool, shooting) = false;
  FIELD(std::uint8_t, shotCount) = 0;  // of the gun in hand: the flag alone would double or lose single shots
  FIELD(Vector3, gunTarget);
  FIELD(bool, turboInUse) = false;
  FIELD(int, activeCarGunIndex) = 0;
  FIELD(float, motorRPM) = 0;
  FIELD(int, gearIndex) = 0;
  FIELD(int, respawnID) = 0;
  FIELD(std::int16_t, ping) = 0;
  FIELD(Vector2, input);
  FIELD(bool, jumping) = false;
  FIELD(bool, recharging) = false;
  FIELD(bool, braking) = false;
  FIELD(WheelFlags, wheelWorking){};
  FIELD(bool, movedSinceSpawned) = false;
  FIELD(int, playerIDLockingOnto) = -1;
  FIELD(bool, isOnMap) = false;  // not while it is dead, nor before it has been set down
};

class RobotStream : public Component, public Streamed<RobotState>, public ContactListener {
  MEMBERS(RobotStream);
  static constexpr int order = UpdateOrder::Arrivals;
  PositionHistory positions;  // also of the robots that are simulated here

  std::optional<RobotState> WriteState() override;
  void ReadState(const RobotState& state, double sentAt) override;

 private:
  Ref<Player> player;
  MotionSender sender;
  RemoteMotion remote;
  bool hasStepToTell = false;

  void Created() override;
  void PhysicsStep() override;
  void Update() override;
  void TouchBegan(const Contact& touch) override;
  void TouchStayed(const Contact& touch) override;
  bool IsSent() const;
  void NoteStep();
  void TellOthers();
  void MoveRemoteRobot();
  void TakeLife(const RobotState& state);
};
