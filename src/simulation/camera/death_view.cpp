// While the local robot is dead: the camera stays, turns to the killer, and then flies over to ride with him
// or with whomever the player watches.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "physics/cast.h"
#include "picture/camera.h"
#include "picture/ground.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

namespace {
constexpr float TurnTime = 0.35f, WreckTurnRate = 10, LeastDistance = 0.3f;
constexpr float ZoomDelay = 0.7f, WidthTimesDistance = 500, WidestOnKiller = 80, SpectatingWidth = 65;
constexpr float PitchBelowGun = 10, SteepestWatching = 70;  // the crosshair leads down by a few more
constexpr float LookoutHeights[] = {0, 1.5f, 3, 5, 8}, LookoutRate = 4, LensRoom = 0.4f, WreckRadius = 1.8f;
constexpr Vector3 ToWheels{0, -0.9f, 0};  // from a turret
constexpr float FlightTime = 2.5f, FlightStartTime = 0.5f, FastestFlightRate = 19;
constexpr float TurnRate = 40;  // a far killer is zoomed in on, and would soon be out of the picture

float TimeDead(const Player& robot) {
  return Clock::Since(robot.timeLastKilled);
}

float TimeSinceFlightBegan(const Player& robot) {
  return TimeDead(robot) - GameSettings::General().timeToShowLocalPlayerWhenKilled;
}

bool IsHiddenBy(const SceneObject* wreck, Vector3 from, Vector3 focus) {
  if (!wreck) return false;
  const Vector3 way = focus - from, toWreck = wreck->Position() - from;
  const float along = Clamp01(Dot(toWreck, way) / std::max(0.01f, Dot(way, way)));
  return Distance(toWreck, way * along) < WreckRadius;
}
}  // namespace

Player* CarSmoothFollow::WatchedRobot(const Player& robot) const {
  if (spectatingPlayer) return spectatingPlayer;
  if (robot.IsAlive() || !killerPlayer || !killerPlayer->IsAlive() || MatchManager::HardcoreMode())
    return nullptr;
  return TimeSinceFlightBegan(robot) > 0 ? killerPlayer.Get() : nullptr;
}

bool CarSmoothFollow::ShowsKiller() const {
  return !killerPlayerDied && Gamemodes::CurrentGamemode().showKillerOnDeath && !MatchManager::HardcoreMode();
}

// A robot that is gone has no place to follow it to.
void CarSmoothFollow::StayWith(const SceneObject* wreck) {
  Pose& lens = Lens();
  lens = poseWithoutAdjustments;
  boom.reset();
  if (wreck)
    lens.rotation =
        Damp(lens.rotation, Along(wreck->Position() - lens.position), WreckTurnRate, Clock::FrameTime());
}

// Who dies in the sights or in first person would look at the inside of the wreck until the next life.
Vector3 CarSmoothFollow::OutOfWreck(Vector3 wreck) const {
  constexpr Vector3 Behind{0, 3, -5}, Above{0, 3, 0};
  constexpr float LargestHull = 3;  // from its middle to a lens on it
  if (Distance(posLastTimeAlive, wreck) > LargestHull) return posLastTimeAlive;
  const Rotation view = Euler({0, EulerOf(poseWithoutAdjustments.rotation).y, 0});
  for (const Vector3 way : {view * Behind, Above})
    if (IsWayClear(wreck, wreck + way + Unit(way) * LensRoom)) return wreck + way;
  return posLastTimeAlive;
}

void CarSmoothFollow::ShowDeath(const Player& robot) {
  Pose& lens = Lens();
  if (killerPlayer && killerPlayer != &robot) outlinedPlayer = killerPlayer;
  if (killerPlayer && !killerPlayer->IsAlive()) killerPlayerDied = true;

  const SceneObject* killersWreck =
      killerPlayer && !killerPlayer->IsAlive() ? killerPlayer->destroyedBody.Get() : nullptr;
  const bool isWreckShown = killersWreck && (killerPlayer == &robot || TimeSinceFlightBegan(robot) > 0);
  StayWith(isWreckShown ? killersWreck : nullptr);
  if (!isWreckShown && TimeDead(robot) > GameSettings::General().timeToFocusOnLocalPlayerWhenKilled &&
      ShowsKiller()) {
    const Vector3 focus = killerPlayer          ? killerPlayer->AverageTurretPosition()
                          : robot.destroyedBody ? robot.destroyedBody->Position()
                                                : lens.position;
    if (killerPlayer && killerPlayer != &robot) LookOver(robot, focus);
    if (Distance(focus, lens.position) > LeastDistance) {
      const Rotation goal = Along(focus - lens.position);
      const float left = Angle(lens.rotation, goal);
      // The further it is zoomed in, the less he may get ahead of the view.
      const float turnTime = TurnTime * Clamp01(camera->fieldOfView / CameraManager::Default_Game_FOV());
      lens.rotation =
          Toward(lens.rotation, goal, left - Spring(left, 0, deathCamVel, turnTime, Clock::FrameTime()));
    }
  }
  lens.rotation = Along(lens.rotation * Forward);
}

// Rises until neither a wall nor the own wreck hides the killer; where nothing helps, it stays.
void CarSmoothFollow::LookOver(const Player& robot, Vector3 focus) {
  float rise = 0;
  seesKiller = false;
  for (const float height : LookoutHeights) {
    const Vector3 lookout = posLastTimeAlive + Up * height;
    if (!IsWayClear(posLastTimeAlive, lookout + Up * LensRoom)) break;
    seesKiller = IsWayClear(lookout, focus + ToWheels) && !IsHiddenBy(robot.destroyedBody, lookout, focus);
    if (!seesKiller) continue;
    rise = height;
    break;
  }
  Lens().position = Damp(Lens().position, posLastTimeAlive + Up * rise, LookoutRate, Clock::FrameTime());
}

void CarSmoothFollow::Watch(const Player& robot, Player& watched) {
  if (!watched.visible) return StayWith(watched.destroyedBody);
  Vector3 aim = EulerOf(watched.easedGunRotation);
  aim.x = std::min(NormalizeAngle(aim.x) + PitchBelowGun, SteepestWatching);
  angleOffset = lerpedAngleOffset = Euler(aim);
  Follow(watched, angleOffset);
  if (spectatingPlayer) return;  // whom the player has chosen is there at once

  const float flown = TimeSinceFlightBegan(robot), seconds = Clock::FrameTime();
  Pose& lens = Lens();
  const Pose& before = poseWithoutAdjustments;
  const Vector3 turret = watched.AverageTurretPosition();
  const float effort = Clamp01(flown / FlightStartTime), radius = Distance(lens.position, turret);
  if (flown < FlightTime) {
    lens.position =
        Damp(before.position, lens.position, effort * FastestFlightRate * flown / FlightTime, seconds);
    // Round the robot rather than through it.
    if (const Vector3 way = lens.position - turret; Length(way) < radius)
      lens.position = boom->Reachable(turret + Unit(way) * radius);
    lens.position = Ground::LiftOut(lens.position, LensRoom);  // over hills rather than through them
  }
  // What tells of the killer covers the lower third of the picture, so he is kept in the middle.
  lens.rotation = Damp(before.rotation, Along(turret - lens.position), TurnRate, seconds);
}

std::optional<float> CarSmoothFollow::DeathFieldOfView(const Player& robot) const {
  if (spectatingPlayer) return SpectatingWidth;
  if (robot.IsAlive() || !killerPlayer || !seesKiller || !ShowsKiller() ||
      TimeDead(robot) <= GameSettings::General().timeToFocusOnLocalPlayerWhenKilled + ZoomDelay)
    return std::nullopt;
  const float distance = std::max(1.f, Distance(Lens().position, killerPlayer->centerPosition));
  return std::min(WidthTimesDistance / distance * deathCamFOVMultiplier, WidestOnKiller);
}

void CarSmoothFollow::StartSpectating() {
  if (!Player::LocalPlayer) return;
  isSpectator = true;
  if (Player::LocalPlayer->IsAlive()) Pilot::Current().Respawn();
}

void CarSmoothFollow::StopWatching() {
  isSpectator = false;
  FreeSpectator::SetSpectating(false);
}
