#include "camera/aim_assist.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/look_angles.h"
#include "catalogue/weapon.h"
#include "core/ui_settings.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"

namespace {
constexpr float ScanInterval = 0.1f, WidestScan = 50, OnTargetAngle = 10;
constexpr float DrivingRate = 4, AimingRate = 2, IdleHandShare = 0.05f;

bool IsEnemyInPlay(const Player& other, const Player& robot) {
  return &other != &robot && other.IsAlive() && other.renderersShown &&
         !(Gamemodes::TwoTeams() && other.team == robot.team);
}

float WidestPull(float distance) {
  return Clamp((100 - distance) * 0.4f, 5, 20);
}
}  // namespace

void DoAimAssist(Player& robot, const Ray& crosshair) {
  if (Clock::Since(robot.timeLastDidAimAssistCheck) < ScanInterval) return;
  robot.timeLastDidAimAssistCheck = Clock::Now();
  if (const CarGun* gun = robot.ActiveCarGun(); !gun || !gun->weaponObject) return;

  Player* nearest = nullptr;
  float leastAngle = WidestScan;
  for (Player* other : Players::All()) {
    if (!IsEnemyInPlay(*other, robot)) continue;
    const float angle = Angle(crosshair.direction, other->centerPosition - crosshair.start);
    if (angle >= leastAngle || !IsWayClear(crosshair.start, other->centerPosition)) continue;
    nearest = other;
    leastAngle = angle;
  }
  if (nearest && nearest != robot.playerAimAssistAimingAt) nearest->timeAimAssistingAt = 0;
  if (nearest && leastAngle < OnTargetAngle) nearest->timeAimAssistingAt += ScanInterval;
  robot.playerAimAssistAimingAt = nearest;
}

Vector3 AimAssistPull(const Player& robot, const Ray& aim, Vector3 lookDelta, float seconds) {
  const Player* enemy = robot.playerAimAssistAimingAt;
  if (!enemy || !enemy->IsOnMap() || !robot.IsAlive() || !UISettings::Current().aimAssist ||
      !GameSettings::General().aimAssistAllowed || !robot.ActiveWeapon()->hitscanInstantRaycast)
    return {};
  const Vector3 way = enemy->centerPosition - aim.start;
  if (Angle(aim.direction, way) >= WidestPull(Length(way))) return {};

  const Vector3 missing = Wrapped(LookAngles(way) - LookAngles(aim.direction));
  const float agreement = Clamp(Dot(Unit(lookDelta), Unit(missing)), IdleHandShare, 1);
  return missing * Clamp01(agreement * (robot.aiming ? AimingRate : DrivingRate) * seconds);
}
