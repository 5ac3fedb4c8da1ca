// The kick with which a turbo begins. It is asked for in a frame, and given in the next physics step.
#include "base/random.h"
#include "locomotion/movement_shakes.h"
#include "locomotion/physics_step.h"
#include "locomotion/turbo.h"

static bool PayForBurst(const DrivenRobot& robot) {
  if (!robot.player.isMine) return true;
  Turbo& turbo = Turbo::Current();
  if (turbo.UseTurbo(turbo.MaxTurbo * robot.part.turboDischargePerUse, robot.part.turboDischargeRate))
    return true;
  robot.player.TurboFailEffect();
  return false;
}

// A bot in the air leaps aside, which makes it hard to hit.
static Vector3 BurstDirection(const DrivenRobot& robot) {
  if (!robot.player.hasGroundThisFrame) {
    if (robot.player.isMine) return robot.StickDirection();
    return robot.body.Exact().rotation * About(Up, Chance().Real(0, 360)) * Forward;
  }
  return robot.body.Exact().rotation * Forward * SignOf(robot.car.ShapedInput().y);
}

void StartTurboBurst(const DrivenRobot& robot) {
  Player& player = robot.player;
  if (!player.turboInUse) {
    if (!PayForBurst(robot)) return;
    player.turboInUse = true;
    player.timeLastUsedTurboWhenNotUsingBefore = robot.now;
    robot.body.SetVelocity(robot.body.Velocity() + BurstDirection(robot) * robot.part.turboPushVelocity);
    player.ShowTurboEffects();
    if (player.isMine) {
      ShakeForTurbo(player);
      ShakeForJump(player);
    }
  }
  player.timeLastUsedTurbo = robot.now;
}
