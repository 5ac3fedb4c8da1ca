#include "player/network/robot_stream.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "player/network/lag_allowance.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

COMPONENT(RobotStream);

namespace {
constexpr float SendsWhileDead = 3;
constexpr float DeadForGood = 3;        // by then its owner has heard of its death
constexpr float FarthestPlace = 20000;  // from the map's middle

float AgeOfLastStep() {
  return Clock::StepShare() * Clock::StepTime();
}

float UnitRange(float input) {
  return Clamp(input, -1, 1);
}

void TakeDriving(Player& player, const RobotState& state) {
  constexpr float HighestRPM = 50000, FullLock = 45;  // degrees
  SimpleCarController& car = *player.carController;
  player.motor = UnitRange(state.motor);
  player.steeringSynced = Clamp(state.steering, -FullLock, FullLock);
  player.motorRPM = Clamp(state.motorRPM, -HighestRPM, HighestRPM);
  player.gearIndex = std::clamp(state.gearIndex, -car.reverseGearCount, car.gearCount);
  player.jumping = state.jumping;
  player.braking = state.braking;
  car.forcedInput = {UnitRange(state.input.x), UnitRange(state.input.y)};
  car.wheelWorking = state.wheelWorking;
  if (std::exchange(player.turboInUse, state.turboInUse) != state.turboInUse)
    state.turboInUse ? player.ShowTurboEffects() : player.StopTurboEffects();
}

void TakeGuns(Player& player, const RobotState& state) {
  player.aiming = true;
  player.shooting = state.shooting && player.IsAlive();
  if (state.shooting && state.isOnMap && player.timeHealthZero > DeadForGood) player.RepairLostRespawn();
  player.gunTarget = Toward({}, state.gunTarget, FarthestPlace);
  player.playerIDLockingOnto = state.playerIDLockingOnto;
  player.playerLockingOnto = Players::Find(state.playerIDLockingOnto);

  if (state.activeCarGunIndex < 0 || state.activeCarGunIndex >= std::ssize(player.carGuns))
    Log::WarnOnce("ignored from member ", player.playerID, ": a gun that its robot doesn't have");
  else if (state.activeCarGunIndex != player.activeCarGunIndex)
    player.EquipWeapon(state.activeCarGunIndex, 0);
  CarGun& gun = *player.ActiveCarGun();
  gun.TakeOwnersShotCount(state.shotCount);
  if (state.recharging != gun.recharging) state.recharging ? gun.Recharge() : gun.CancelRecharge();
}

// Its protection ends by this machine's watch too, whatever its owner says.
bool HasOutstayedProtection(const Player& player) {
  constexpr float Leniency = 1;
  return Clock::Since(player.timeLastRespawned) > player.RespawnMoveInvincibilityTime() + Leniency;
}
}  // namespace

void RobotStream::Created() {
  player = Object().Find<Player>();
  NetworkManager::enteredMatch.Subscribe(*this, [this] { remote.Forget(); });
}

bool RobotStream::IsSent() const {
  return player->isMine && player->IsInRoom() && !RoomClient::IsOffline();
}

// A step's result is known only once it is over: before the next, or in the update.
void RobotStream::PhysicsStep() {
  NoteStep();
  hasStepToTell = IsSent();
}

void RobotStream::NoteStep() {
  if (!std::exchange(hasStepToTell, false)) return;
  const RigidBody& body = *player->rigidbody;
  const Vector3 spin = player->angularVelocity / DegreesPerRadian;  // steering turns it without any spin
  sender.Step(body.Exact(), body.Velocity(), spin, player->flying, Clock::StepTime());
}

void RobotStream::Update() {
  player->IsSimulatedHere() ? TellOthers() : MoveRemoteRobot();
  if (player->IsInRoom()) positions.Note(RoomClient::Time(), player->Object().Position());
}

// Until its owner's word arrives, it would go on pushing, or standing, as if nothing had been in its way.
void RobotStream::TouchBegan(const Contact& touch) {
  if (!player->IsSimulatedHere() && !player->rigidbody->isKinematic &&
      touch.other.Object().FindAbove<Player>())
    remote.Knock(touch.normal * (touch.impulse / player->rigidbody->mass));
}

// Legs stem themselves against it anew in each step.
void RobotStream::TouchStayed(const Contact& touch) {
  const Player* other = touch.other.Object().FindAbove<Player>();
  if (other && other->HasLegs()) TouchBegan(touch);
}

void RobotStream::TellOthers() {
  if (!IsSent()) return;
  NoteStep();
  const bool isBusy = player->IsAlive() || IsMasterClient();
  NetworkView::sendsEachSecond = isBusy ? NetworkView::UsualSendsEachSecond : SendsWhileDead;
  if (player->IsAlive() && sender.IsUrgent(RoomClient::Time() - AgeOfLastStep()))
    player->view->SendStateEarly();
}

std::optional<RobotState> RobotStream::WriteState() {
  const CarGun& gun = *player->ActiveCarGun();
  const float age = AgeOfLastStep();
  RobotState state;
  state.motion = sender.Send(RoomClient::Time() - age);
  state.motionAge = static_cast<std::uint8_t>(Clamp(Round(age * 1000), 0, UINT8_MAX));
  // A respawn in this very frame has not been through a step yet.
  const bool hasStepped = Distance(state.motion.pose.position, player->rigidbody->Exact().position) < 1;
  state.isOnMap = player->IsOnMap() && hasStepped;

  state.motor = player->motor;
  state.steering = player->steering;
  state.shooting = player->shooting;
  state.shotCount = gun.shotCount;
  state.gunTarget = player->gunTarget;
  state.turboInUse = player->turboInUse;
  state.activeCarGunIndex = player->activeCarGunIndex;
  state.motorRPM = player->motorRPM;
  state.gearIndex = player->gearIndex;
  state.respawnID = player->respawnID;
  state.ping = static_cast<std::int16_t>(std::min<int>(player->ping, INT16_MAX));
  state.input = player->carController->ShapedInput();
  state.jumping = player->jumping;
  state.recharging = gun.recharging;
  state.braking = player->handBraking || (player->braking && !player->HasLegs());
  state.wheelWorking = player->carController->wheelWorking;
  state.movedSinceSpawned = player->movedSinceSpawned;
  state.playerIDLockingOnto = player->playerIDLockingOnto;
  return state;
}

void RobotStream::ReadState(const RobotState& state, double sentAt) {
  if (player->playerID < 0) return;
  if (!(Length(state.motion.pose.position) < FarthestPlace))
    return Log::WarnOnce("dropped from member ", player->playerID, ": a robot far outside the map");
  player->ping = std::max<int>(state.ping, 0);
  TakeDriving(*player, state);
  player->flyingSynced = state.motion.isFlying;
  TakeGuns(*player, state);
  if (!state.isOnMap) return;

  MotionPacket packet = state.motion;
  packet.time = sentAt - state.motionAge / 1000.;
  remote.Receive(packet);
  TakeLife(state);
}

void RobotStream::TakeLife(const RobotState& state) {
  constexpr float RepairDelay = 1;
  if (!player->IsAlive()) return;  // its health may arrive after its first states
  const bool isNewLife = std::exchange(player->respawnID, state.respawnID) != state.respawnID;
  const bool isOverdue = Clock::Since(player->timeLastRespawned) > RepairDelay;
  if (!player->IsOnMap() && (isNewLife || isOverdue)) {
    remote.PlaceAtOnce();
    player->rigidbody->Place(state.motion.pose);
    player->movedSinceSpawned = false;
    player->HandleNonLocalRespawn();
  }
  if (player->IsOnMap() && state.movedSinceSpawned) player->movedSinceSpawned = true;
}

void RobotStream::MoveRemoteRobot() {
  constexpr float SteeringRate = 15, AimRate = 15;
  constexpr float StiffnessForLegs = 8;  // legs turn round within two packets
  player->syncedVelocity = {};
  if (!player->IsAlive()) return;
  if (HasOutstayedProtection(*player)) player->movedSinceSpawned = true;
  if (!player->visible) return;
  player->steering = Damp(player->steering, player->steeringSynced, SteeringRate, Clock::FrameTime());
  const Vector3 aim = player->gunTarget - player->ActiveCarGun()->Object().Position();
  player->gunEulerAngles =
      EulerOf(Damp(Euler(player->gunEulerAngles), Along(aim), AimRate, Clock::FrameTime()));

  remote.stiffness = player->HasLegs() ? StiffnessForLegs : RemoteMotion().stiffness;
  remote.turnSmoothing = GameSettings::General().syncRotationLerpSpeed;
  const std::optional<PredictedMotion> shown = remote.Frame(RoomClient::Time(), Clock::UnscaledFrameTime());
  if (!shown) return;
  player->rigidbody->Place(shown->pose);
  player->syncedVelocity = Toward({}, shown->velocity, std::min(remote.MostSpeed(), FastestRobot));
}
