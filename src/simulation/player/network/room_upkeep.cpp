// What a robot in a room looks after: on the master, on its owner's machine, and from map to map.
#include "backend/analytics/screen_time.h"
#include "base/clock.h"
#include "base/log.h"
#include "input/pilot.h"
#include "match/game_bounds.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_messages.h"
#include "objects/scene.h"
#include "physics/rigid_body.h"
#include "picture/ground.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"

namespace {
constexpr float PlaceCheckInterval = 4, DropInDelay = 1, TimeBetweenPingUpdates = 1.5f;

bool HasFallenOffMap(const Player& player) {
  constexpr float Abyss = -1000, Settling = 0.5f;
  return player.Object().Position().y < Abyss && Clock::Since(player.timeLastRespawned) > Settling;
}

bool IsUnderneathTerrain(const Player& player) {
  const std::optional<GroundPoint> ground = Ground::At(player.centerPosition);
  return ground && player.centerPosition.y < ground->height &&
         !GameBounds::IsInsideAnyBounds(GameBounds::BoundsType::AllowedUnderTerrain, player.centerPosition);
}

// A request that reaches a master as it leaves is lost.
void RepeatRequest(const Player& robot) {
  constexpr float StillWaits = 6;
  const float asked = Pilot::Current().timeLastRequestRespawn;
  if (robot.isMine && !robot.IsAlive() && asked > robot.timeLastKilled && Clock::Since(asked) < StillWaits)
    Pilot::Current().RequestRespawnNoDelay();
}

void CheckForIfSpawned(Player& robot, const MatchManager* match) {
  constexpr float Patience = 1.5f;
  if (robot.hasSpawned || MatchManager::Instance != match) return;
  Pilot::Current().RequestRespawnNoDelay();
  robot.After(Patience, [&robot, match] { CheckForIfSpawned(robot, match); });
}

void DoMapCheck() {
  if (RoomClient::IsPaused() || !MatchManager::MatchInProgress()) return;
  const std::string &scene = Scenes::Active().name, &map = RoomState::Current().Map;
  const auto isMap = [](const auto& one) {
    return !one->isLasting && NetworkManager::IsGameScene(one->name);
  };
  // The master writes what it likes there, but a change of map is announced.
  const bool mayDiffer = MatchManager::Instance->cameToRoomsMap || !NetworkManager::IsPlayableMap(map);
  if (!IsNamed(scene, map) && !mayDiffer)
    Log::Error("I'M PLAYING ON THE WRONG MAP! MY MAP: ", scene, " ROOM MAP: ", Quoted(map));
  else if (std::ranges::count_if(Scenes::All(), isMap) > 1)
    Log::Error("MORE THAN ONE GAME MAPS ARE LOADED! LEAVE ROOM NOW!");
  else
    return;
  RoomClient::Leave();
}
}  // namespace

void Player::FollowRoom() {
  Every(TimeBetweenPingUpdates, &Player::RefreshPing);
  // From now on the new master's copies count, which may have regenerated further than the properties say.
  // Nor does anybody stay indestructible because the last one wanted it.
  RoomClient::masterChanged.Subscribe(*this, [this](int) {
    health = std::min(health, maxHealthCached * MostOverheal);
    shield = std::min(shield, maxShieldCached);
    PublishVitals();
    AnnounceMissedDeath();
    RepeatRequest(*this);
  });
  NetworkManager::enteredMatch.Subscribe(*this, &Player::EnterNextMap);
  NetworkManager::gamePrepared.Subscribe(*this, [this](const MatchOpening& opening) {
    if (!isMine || !opening.dropsIn) return;
    After(DropInDelay, [this] { CheckForIfSpawned(*this, MatchManager::Instance); });
  });
}

void Player::EnterNextMap() {
  health = shield = 0;
  hasSpawned = hasSpawnedForFirstTime = hasMovedToSpawnPoint = false;
  abilitiesInUse.clear();
  SetScore(0);
  hasCarriedFlag = false;
  mostSpinsPaid = 0;
  pointsForMatch.clear();  // also a defeat without any score
  playersWhoCanBeRevenged.clear();
  unansweredKills.clear();
  lastRefreshedTeam = NoTeam;
  refreshTeam = true;
  TakeOffMap();
  ReloadPlayerObjects();
  if (!IsMasterClient()) return;
  PublishVitals();
  Publish({{"kills", 0}, {"deaths", 0}, {"killstreak", 0}});
  PublishScore(0);
  UploadAbilitiesInUse();
}

void Player::KeepUpInRoom() {
  if (playerID < 0 || !RoomClient::InRoom()) return;
  if (IsMasterClient()) KeepUpAsMaster();
  if (isMine) KeepUpAsOwner();
  CountDamagePoints();
}

void Player::KeepUpAsMaster() {
  if (team == NoTeam && OwnerMember() && MatchManager::Instance)
    PublishTeam(MatchManager::GetBestTeamNumberForPlayer(*this));
  Burn();
  WatchForStunts();
}

void Player::RefreshPing() {
  if (isMine && IsInRoom()) ping = RoomClient::RoundTrip();
}

void Player::KeepUpAsOwner() {
  using enum ScreenType;
  if (MatchManager::Instance && MatchManager::Instance->matchFinished) hasSpawnedForFirstTime = false;
  AnalyticsManager::OnScreen(!IsAlive()                ? DeathScreen
                             : RoomClient::IsOffline() ? PlayingGameOffline
                                                       : PlayingGame,
                             0);

  if (IsOnMap() && HasFallenOffMap(*this)) Pilot::Current().BringBack();
  if (Clock::Since(timeLastCheckedPlace) < PlaceCheckInterval) return;
  timeLastCheckedPlace = Clock::Now();
  if (IsOnMap() && IsUnderneathTerrain(*this)) Pilot::Current().BringBack();
  // With health but never a place to begin at, nothing can hurt it, and it would fall for ever.
  if (IsAlive() && !hasMovedToSpawnPoint && HasFallenOffMap(*this))
    RequestRespawnToMasterClient(lastSpawnConquestPointID);
  // It died by this machine's word just as another became the master, so for all others it lives on.
  if (IsAlive() && news != LifeNews::None) RequestRespawnToMasterClient(lastSpawnConquestPointID);
  DoMapCheck();
}

// Its wreck is another object. The robot waits below the map, where nothing finds it.
void Player::PutAwayWhenDead() {
  constexpr float HideDelay = 0.04f, ParkDelay = 1;
  constexpr Vector3 Parking{0, -100, 0};
  timeHealthZero = IsAlive() ? 0 : timeHealthZero + Clock::FrameTime();
  if (visible && timeHealthZero >= HideDelay) TakeOffMap();
  if (timeHealthZero < ParkDelay || Object().Position() == Parking) return;
  hasMovedToSpawnPoint = false;
  rigidbody->Place({Parking});
  rigidbody->SetVelocity({});
  rigidbody->SetSpin({});
}
