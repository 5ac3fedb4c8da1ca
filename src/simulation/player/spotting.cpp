// Which other robots this machine's minimap and markers give away.
#include "base/clock.h"
#include "core/session.h"
#include "match/match_manager.h"
#include "network/rooms/network_view.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "player/aim_spotting.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "tuning/gamemodes.h"
#include "tuning/map_settings.h"
#include "weapons/guns/car_gun.h"

namespace {
// Each gun tells for itself, also once another is in hand.
bool IsHeardShooting(const Player& player) {
  constexpr float Earshot = 70, Echo = 3;
  return player.distanceFromCamera < Earshot && std::ranges::any_of(player.carGuns, [](const CarGun* gun) {
           return !gun->isStealthy && Clock::Since(gun->timeLastShot) < Echo;
         });
}

bool IsOnRadar(const Player& player, const Player* viewer) {
  constexpr float Range = 250;
  return viewer && viewer->IsAlive() && viewer->countOfRadar > 0 &&
         Distance(player.Object().Position(), viewer->Object().Position()) < Range;
}

bool IsShownToNewcomer(const Player& player, const Player* viewer) {
  constexpr float Seconds = 3, Range = 100;
  return viewer && Clock::Since(viewer->timeLastRespawned) < Seconds && player.distanceFromCamera < Range;
}

bool IsAwayFromBase(const Player& player) {
  return Distance(player.Object().Position(), player.teamCenter) >
         GameSettings::Maps().MapInfoBySceneName(Scenes::Active().name).distanceFromSpawnToNotShowNametag;
}

bool HasInSight(const Player& spotter, const Player& target) {
  const Vector3 way = target.centerPosition - spotter.centerPosition;
  return Dot(way, Euler(spotter.gunEulerAngles) * Forward) > 0 &&
         IsWayClear(spotter.centerPosition, target.centerPosition);
}

// For the eyes at this machine at once, and for the side as long as it doesn't see the robot anyway.
void SpotByAim(Player& player) {
  constexpr float LeastInterval = 2;
  const Player* viewer = Player::LocalPlayer;
  const bool isNewsToSide = !player.spottedIn3D && Clock::Since(player.timeLastSpotted) > LeastInterval;
  if (!IsHeldInAim(player) || (player.spottedByMe && !isNewsToSide)) return;
  if (!player.IsInRoom() || !player.IsOnMap() || !viewer->IsAlive() || player.SameTeamAs(*viewer) ||
      !HasInSight(*viewer, player))
    return;
  for (Player* robot : Players::All()) robot->spottedByMe = robot == &player;
  if (isNewsToSide) player.view->Call<&Player::RpcBecameSpotted>(To::All, viewer->playerID);
}
}  // namespace

bool IsHeldInAim(const Player& robot) {
  constexpr float WidestAngle = 3, Seconds = 1;
  return Player::LocalPlayer && Player::LocalPlayer->playerAimAssistAimingAt == &robot &&
         robot.angleFromCamera < WidestAngle && robot.timeAimAssistingAt > Seconds;
}

void Player::RefreshSpotting() {
  constexpr float MuzzleFlash = 0.05f, SuperTurboTrail = 2, MarkerRange = 130, OnMinimap = 2, Marked = 5;
  SpotByAim(*this);
  spotted = spottedIn3D = false;
  if (isMine || !IsOnMap() || MatchManager::HardcoreMode()) return;

  const bool isTracked =
      Clock::Since(timeLastUsedSuperTurbo) < SuperTurboTrail || IsOnRadar(*this, LocalPlayer);
  if (isTracked || Clock::Since(ActiveCarGun()->timeLastShot) < MuzzleFlash)
    lastSpottedPosition = Object().Position();
  spotted = isTracked || IsHeardShooting(*this) || Session::Current().inTutorial;

  const bool isMarkedNearby =
      spotted && distanceFromCamera < MarkerRange &&
      Gamemodes::CurrentGamemode().enemyNametagShowOption != NametagShowOption::ShowWhenLookingAt;
  const bool isRevealed = IsShownToNewcomer(*this, LocalPlayer);
  if (!(isMarkedNearby || isRevealed || Clock::Since(timeLastSpotted) < Marked) || !IsAwayFromBase(*this))
    return;
  spottedIn3D = true;
  spotted = spotted || isRevealed || Clock::Since(timeLastSpotted) < OnMinimap;
}

// Tells who camps.
void Player::RememberPosition() {
  constexpr size_t SecondsKept = 10;
  if (Clock::Since(timeLastSavedHistoricPosition) < 1) return;
  timeLastSavedHistoricPosition = Clock::Now();
  if (historicPositionPerSecond.size() == SecondsKept)
    historicPositionPerSecond.erase(historicPositionPerSecond.begin());
  historicPositionPerSecond.push_back(Object().Position());
}

void Player::RpcDidSuperTurbo() {
  timeLastUsedSuperTurbo = Clock::Now();
}

void Player::LocalSpot() {
  timeLastSpotted = Clock::Now();
  spotted = spottedIn3D = true;
  lastSpottedPosition = Object().Position();
}

void Player::RpcBecameSpotted(int spotterID) {
  constexpr float LeastInterval = 1;
  const Player* spotter = Players::Find(spotterID);
  if (!spotter || !spotter->IsAlive() || SameTeamAs(*spotter)) return;
  const int sender = NetworkView::Caller().sender;  // 0 for a bot, which calls directly
  if (sender == 0 ? !spotter->IsSimulatedHere() : sender != spotterID) return;
  if (Clock::Since(timeLastSpotted) <= LeastInterval || !HasInSight(*spotter, *this)) return;
  if (!spotter->isMine && distanceFromCamera >= GameSettings::UI().maxEnemyDistanceToSpotFromOthers) return;
  LocalSpot();
}
