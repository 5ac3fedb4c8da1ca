// How a robot comes in. Its owner asks; the master picks the point and gives it health; the owner places it
// and raises respawnID, by which the others know to show it again.
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/log.h"
#include "camera/car_smooth_follow.h"
#include "device/ads.h"
#include "device/partners.h"
#include "input/pilot.h"
#include "locomotion/first_person_movement.h"
#include "locomotion/turbo.h"
#include "match/match_manager.h"
#include "match/spawn_box.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "objects/per_game.h"
#include "physics/rigid_body.h"
#include "physics/wheel.h"
#include "player/network/lag_allowance.h"
#include "player/spawning/spawn_pose.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "room/room_notices.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"

namespace {
constexpr float SecondRefillDelay = 1;  // by then the master knows the robot's new parts

bool IsOutForRound(const Player& player) {
  return !player.IsAlive() && !MatchManager::MayComeIn();
}

float WaitLeft(const Player& player) {
  constexpr float Slack = 1;  // the owner's clock and perks are not quite the master's
  if (!player.hasSpawned) return 0;
  return player.timeLastKilled + player.respawnDelayTime - Slack - Clock::Now();
}

struct EarlyRequests {
  std::map<int, float> timeOfDeath;  // by playerID: one request is kept for each death
};

// Kept instead of refused, since an honest owner asks early too, when it stops spectating.
void RespawnWhenDue(Player& player) {
  const float death = player.timeLastKilled;
  if (std::exchange(PerGame<EarlyRequests>().timeOfDeath[player.playerID], death) == death) return;
  player.After(WaitLeft(player), [&player, death] {
    const bool stillWaits = player.hasSpawned && !player.IsAlive() && player.timeLastKilled == death;
    if (stillWaits && !IsOutForRound(player))
      player.RespawnThisPlayer(false, player.lastSpawnConquestPointID);
  });
}

void BeginLife(Player& player) {
  player.timeLastRespawned = player.timeLastMovedFast = Clock::Now();
  player.hasSpawned = player.hasSpawnedForFirstTime = player.hasMovedToSpawnPoint = true;
  player.timeLastCollidingWithObject = -1;
  player.timeHealthZero = 0;
  player.airKillsThisLife = player.tracksKillsThisLife = 0;
  if (std::exchange(player.news, LifeNews::None) == LifeNews::Respawn) {
    player.scoreAtRespawnOrLastAbilityUsed = player.score;
    player.timeLastUsedAbility = TeamScore().timeLastUsedAbility;
    player.isChargeKnown = true;
  }
  player.assistedDamagers.clear();
  player.damagesReceived.clear();
  player.carController->SetCarEnabled(true);
  for (SprungWheel* wheel : player.carController->wheels)
    if (wheel) wheel->SetEnabled(true);
  // An option may hold more shots, and equal parts don't tell of it.
  player.RefreshCustomizationStatsChange();
  for (CarGun* gun : player.carGuns) {
    gun->FillAmmo();
    gun->RechargeNow();
  }
  player.SetVisible(true);
}

// What follows the robot softly must not come flying over from where it died.
void ForgetOldPlace(Player& player) {
  const Pose pose = player.Object().World();
  player.UpdateCenterPosition();
  player.lastSpottedPosition = pose.position;
  player.previousRotation = player.hullUnderTurret = pose.rotation;
  player.lastVelocity = player.smoothVelocity = player.smoothVelocitySpeed = {};
}

void SetDown(Player& player, const Pose& pose) {
  player.rigidbody->Place(pose);
  player.fpsMovement->SetToPosition(pose.position);
  player.rigidbody->SetSpin({});
  player.activeTurret->local.rotation = {};
  player.turboInUse = player.jumping = player.forceHandbrake = false;
  player.StopTurboEffects();
  player.hadAllGroundSinceJump = player.hadFlatGroundSinceJump = !player.IsAircraft();

  SimpleCarController& car = *player.carController;
  static_cast<DrivingInput&>(car) = {};  // wings go on as their stick last asked, and a turbo may still wait
  car.timeLastHitGroundAfterJump = Clock::Now();
  car.steerValue = car.rotationSpeed = 0;
  car.rotationLastFixedUpdate = car.actualRotationLastFixedUpdate = pose.rotation;
  car.poseHistory.clear();
  ForgetOldPlace(player);
}

void RevealEnemiesNear(const Player& player, Vector3 place) {
  for (Player* other : Players::All())
    if (other->IsOnMap() && !player.SameTeamAs(*other) &&
        Distance(other->Object().Position(), place) < Gamemodes::CurrentGamemode().respawnRevealEnemyDistance)
      other->LocalSpot();
}

void ResetPilot() {
  Pilot& pilot = Pilot::Current();
  const GameGeneralSettings& general = GameSettings::General();
  if (general.scopeAutoZoomsToDefault)
    pilot.aimZoom = pilot.aimZoomSliderValueSmooth = general.defaultScopeZoom;
  pilot.shootButtonDown = false;
  pilot.SetHandBrake(false);
  pilot.EquipWeapon(0, false, 0);
  pilot.SetActiveControlType(pilot.firstPersonMode ? ActiveControlType::FP : ActiveControlType::Vehicle,
                             true);
  Turbo::Current().ResetTurbo();
  if (NetworkManager::Instance) NetworkManager::Instance->SpawnsInMatch++;
  if (Ads::CanBeWatched()) Portal::GameplayStart();
}
}  // namespace

void Player::RequestRespawnToMasterClient(int pointID) {
  lastSpawnConquestPointID = pointID;
  view->Call<&Player::RpcRequestedRespawn>(To::Master, pointID);
}

void Player::RpcRequestedRespawn(int pointID) {
  if (!IsMasterClient()) return;
  const bool isFromPeer = !NetworkView::Caller().wasMaster;
  if (isFromPeer && IsOutForRound(*this)) return;
  // The owner has missed its respawn, or says so to be healed: it gets what it has, and no more. Who presses
  // twice before the answer arrives hasn't missed it, and must not be put back from where it has driven.
  if (isFromPeer && IsAlive()) {
    const auto underWay = static_cast<float>(RoomClient::Time() - NetworkView::Caller().sentAt);
    if (Clock::Since(timeLastRespawned) - underWay < LongestLag) return;
    PublishVitals();
    return view->Call<&Player::RpcRespawn>(To::All, lastRespawnPosition);
  }
  lastSpawnConquestPointID = pointID;
  // On a poor line, or where this machine was slow to load the map, it comes before the robot has a side.
  if (team == NoTeam)
    return After(0, [this, pointID] {
      if (!IsAlive()) RespawnThisPlayer(false, pointID);
    });
  if (isFromPeer && WaitLeft(*this) > 0) return RespawnWhenDue(*this);
  RespawnThisPlayer(false, pointID);
}

void Player::RespawnThisPlayer(bool isFirstSpawn, int pointID) {
  MatchManager* match = MatchManager::Instance;
  if (!IsMasterClient() || team == NoTeam || !match) return;
  hasMovedToSpawnPoint = movedSinceSpawned = false;
  lastRespawnPosition = match->GetSpawnPointForPlayer(*this, !isFirstSpawn, pointID);
  timeLastRespawned = Clock::Now();
  health = maxHealthCached;
  SetMaxHealth();
  view->Call<&Player::RpcRespawn>(To::All, lastRespawnPosition);
  Cancel(&Player::SetMaxHealth);
  After(SecondRefillDelay, &Player::SetMaxHealth);
}

void Player::RepairLostRespawn() {
  if (!IsMasterClient() || IsAlive() || !hasSpawned || IsOutForRound(*this) || WaitLeft(*this) > 0) return;
  Log::Error("PLAYER ", profileName, " WAS SHOOTING BUT DEAD SO LETS RESPAWN HIM ",
             Clock::Since(timeLastKilled));
  view->Call<&RoomNotices::RpcGlobalChatMessage>(To::Owner, std::string("You were bugged. Fixing..."));
  RespawnThisPlayer(false, lastSpawnConquestPointID);
}

void Player::SetMaxHealth() {
  if (!IsMasterClient() || !IsAlive()) return;
  RefreshCustomizationStatsChange();
  RefreshMaxHealth();
  health = maxHealthCached;
  shield = maxShieldCached;
  PublishVitals();
}

void Player::RpcRespawn(Vector3 spawnPosition) {
  timeLastMovedFast = Clock::Now();
  lastRespawnPosition = spawnPosition;
  news = LifeNews::Respawn;
  if (IsSimulatedHere()) {
    if (IsAlive()) return LocalRespawn(spawnPosition);
    Log::Info("tried to respawn ", profileName, " with health ", health, " shield ", shield);
  } else if (!IsMasterClient()) {
    timeLastRespawned = Clock::Now();
    hasMovedToSpawnPoint = movedSinceSpawned = false;
  }
}

void Player::LocalRespawn(Vector3 spawnPosition) {
  if (isMine && IsInRoom()) playerCustomization->ResetToSaved(team);
  PlayerCustomizationSync();
  BeginLife(*this);
  SetMaxHealth();
  movedSinceSpawned = isCustomizationPlayer;
  SetDown(*this, SpawnPose(*this, spawnPosition));
  if (isMine && !HasWings() && Gamemodes::CurrentGamemode().cooperative) SpawnBox::Drop(*this);
  respawnID++;
  EquipWeapon(0, 0);
  if (isMine) {
    ResetPilot();
    RevealEnemiesNear(*this, spawnPosition);
    view->SendStateEarly();
  }
  respawned.Raise(*this);
}

void Player::HandleNonLocalRespawn() {
  RefreshMaxHealth();
  BeginLife(*this);
  ForgetOldPlace(*this);
  respawned.Raise(*this);
}

Vector3 Player::WhereItIsOrWillBe() const {
  return hasMovedToSpawnPoint ? Object().Position() : lastRespawnPosition;
}

void Player::RpcShowSpawnScreen() {
  news = LifeNews::Death;  // or the next master would take this for a death that nobody has told of
  if (isMine) spawnScreenWanted.Raise();
}
