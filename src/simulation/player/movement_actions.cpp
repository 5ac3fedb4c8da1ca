// Turbo, jump and flip, as a person or a bot asks for them.
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "catalogue/addon.h"
#include "catalogue/player_customizables.h"
#include "input/pilot.h"
#include "locomotion/driven_robot.h"
#include "locomotion/thruster_effects.h"
#include "match/match_manager.h"
#include "network/rooms/network_view.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/global_config.h"

namespace {
// Expects that Jump has checked ground and delay; it checks nothing itself.
void TakeOff(const DrivenRobot& robot) {
  constexpr float SpeedPerStrength = 2.548f;
  constexpr Vector2 JumpshotPush{10, 2};  // ahead and up
  Player& player = robot.player;
  const float speed = SpeedPerStrength * player.JumpStrength() * player.statsChange.jumpMultiplier *
                      GlobalConfig::Current().jumpMultiplier *
                      player.bodyClassCustomizationStatsChange.jumpMultiplier;
  // A change of velocity, so a heavy robot leaves the ground as fast as a light one.
  robot.body.Push(Up * speed, PushKind::VelocityChange);
  // The count is only tested for not being zero, so a second Jumpshot adds no further push.
  if (player.playerCustomization->GetCountOfPartsOfTypeOnVehicle(
          PlayerCustomizables::Get(AddonType::Jumpshot)))
    robot.body.SetVelocity(robot.body.Velocity() + robot.body.Exact().rotation * Forward * JumpshotPush.x +
                           Up * JumpshotPush.y);
  player.timeLastJumped = player.timeLastDidVerticalMovement = robot.now;
  // Lets a flip follow right after the jump, whenever the last one was.
  player.timeLastFlipped = LongAgo;
  // Until ground is noted again, Jump takes the branch of the flip.
  player.hadAllGroundSinceJump = player.hadFlatGroundSinceJump = false;
  player.handBraking = player.forceHandbrake = false;
  player.jumping = true;
  robot.car.lastCameraRotationWhenMoving = player.isMine ? CameraRotation() : robot.body.Exact().rotation;
}

// Movement part and hull must both allow it. Wings also need more than 6 of room below, while
// rotors and legs never flip.
bool CanFlip(const DrivenRobot& robot) {
  constexpr float SecondsBetweenFlips = 1.3f, RoomForWings = 6;
  const Movement& part = robot.part;
  return part.canFlip && robot.hull.canFlip && !part.helicopter && !part.legs &&
         robot.Since(robot.player.timeLastFlipped) > SecondsBetweenFlips &&
         (!part.wings || robot.car.distanceToGround > RoomForWings);
}

// Head over heels towards the stick, taking some of its speed along.
void Somersault(const DrivenRobot& robot) {
  constexpr float Lunge = 6;
  const Vector3 ahead = robot.StickDirection(), axle = Along(ahead) * Right, velocity = robot.body.Velocity();
  // Only the velocity along the axle and along the stick is redirected; what is at right angles to
  // both stays. With 10 sideways, the stick ahead and a share of 0.5, 5 remain sideways and 6 + 5
  // = 11 go ahead.
  const Vector3 redirected =
      (axle * Dot(axle, velocity) + ahead * Dot(ahead, velocity)) * robot.hull.flipVelocityPercentage;
  robot.body.SetSpin(axle * robot.body.spinLimit);
  robot.body.SetVelocity(velocity - redirected + ahead * (Lunge + Length(redirected)));
}
}  // namespace

// Attaching an item holds back only the robot of the player at this machine.
bool Player::MayMove() const {
  return !MatchManager::FreezeMovement() && !InSpawnBox() && !(isMine && Pilot::Current().attachingItem);
}

// Not from where nobody can answer, nor once the match is decided.
bool Player::MayAttack() const {
  return !forceFieldActive && !MatchManager::ShootingDisabled();
}

// Leaves no more than a request on carController; nothing is burnt here.
void Player::TryUseTurbo() {
  if (MayMove()) carController->turboNextFrame = true;
}

// With the root of gravity, so that a jump is as high whatever that is tuned to.
float Player::JumpStrength() const {
  // Height is speed squared over twice the gravity. With all factors at 1, a gravity of 9 gives a
  // take-off speed of 7.64 and one of 16 gives 10.19, and both reach about 3.25.
  return body->jumpMultiplier * movement->jumpMultiplier *
         std::sqrt(std::fabs(GameSettings::General().gravity.y));
}

void Player::Jump() {
  constexpr float NeverJumps = 100;
  // A delay above 100 marks a part that never jumps, and as this comes first it can't flip either.
  if (!MayMove() || movement->delayBeforeCanJump > NeverJumps) return;
  const DrivenRobot robot(*this, Clock::FrameTime());
  // Wings need only be able to land, while others must have finished their last jump. If the
  // ground is there but the delay isn't over, the owner gets the failing turbo and no flip is
  // tried.
  if (hadFlatGroundSinceJump && (movement->wings ? movement->canLand : !jumping)) {
    if (robot.Since(carController->timeLastHitGroundAfterJump) >= movement->delayBeforeCanJump)
      TakeOff(robot);
    else if (isMine)
      TurboFailEffect();
  } else if (CanFlip(robot)) {
    // Outside a room there is no view to call through, so the method is called directly. It
    // carries only the moment of the flip; the push comes from Somersault on this machine.
    IsInRoom() ? view->Call<&Player::RpcFlip>(To::All, Forward) : RpcFlip(Forward);
    if (movement->wings) {
      hadAllGroundSinceJump = false;  // its roll is only seen
      carController->timeFlippedAround = robot.now;
    } else {
      Somersault(robot);
    }
  }
}

// Each machine notes the time by its own clock. The argument isn't used.
void Player::RpcFlip(Vector3 /*speedAndAxis*/) {
  timeLastFlipped = Clock::Now();
}

void Player::ShowTurboEffects() {
  Object().Find<ThrusterEffects>()->StartTurbo();
}

void Player::StopTurboEffects() {
  Object().Find<ThrusterEffects>()->StopTurbo();
}

void Player::TurboFailEffect() {
  Object().Find<ThrusterEffects>()->Cough();
}
