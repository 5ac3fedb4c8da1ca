#include "bots/offline_player.h"

#include "assembly/player_customization.h"
#include "base/easing.h"
#include "base/random.h"
#include "base/text.h"
#include "bots/bot_loadout.h"
#include "camera_input/car_smooth_follow.h"
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "core/session.h"
#include "environment/map_scene.h"
#include "locomotion/driven_robot.h"
#include "locomotion/headings.h"
#include "match/conquest_point.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "network/room_client.h"
#include "objects/component_entry.h"
#include "player/pilot.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "weapons/car_gun.h"

COMPONENT(OfflinePlayer);

namespace {
struct BrainGiver : Mortal {
  BrainGiver() {
    NetworkManager::botPlaced.Tell(*this, [](Player& robot) { robot.Object().Add<OfflinePlayer>(); });
  }
} brainGiver;

bool MaySpawn(const Player& robot) {
  const GamemodeRules& rules = Gamemodes::CurrentGamemode();
  if (!robot.hasSpawnedForFirstTime) return true;
  if (rules.gamemode == Gamemode::Campaign) return false;
  if (!rules.canRespawn) return MatchManager::MatchStartingSoon();
  return robot.timeHealthZero > GameSettings::General().deathScreenTime;
}

// The base, or any point that its side holds.
int DrawSpawnPoint(int team) {
  std::vector<int> choices{-1};
  if (Gamemodes::CurrentGamemode().gamemode == Gamemode::Conquest)
    for (const ConquestPoint* point : MatchManager::Instance->conquestPoints)
      if (point->OwnerTeam == team) choices.push_back(point->pointID);
  return choices[Chance().Whole(0, static_cast<int>(choices.size()))];
}

bool IsFriendInTutorial(const Player& robot) {
  return Session::Current().inTutorial && Player::LocalPlayer && robot.SameTeamAs(*Player::LocalPlayer);
}

float FightsWithin(const Weapon& weapon) {
  return std::max(45.f, weapon.offlinePlayerAttackDistance * 0.6f);
}

float UnderCeiling(float height, Vector3 ground) {
  constexpr float HeadRoom = 10;
  const MapScene* map = MapScene::Current();
  return map ? std::min(height, map->Limits().high.y - HeadRoom - ground.y) : height;
}
}  // namespace

void OfflinePlayer::Created() {
  player = Object().Find<Player>();
  Player::respawned.Tell(*this, [this](Player& robot) {
    if (&robot != player) return;
    static_cast<BotMind&>(*this) = {};
    gunner.look = driver.heading = robot.Object().WorldRotation();
    if (IsEnabled()) robot.carController->inputCameraRot = driver.heading;
  });
}

void OfflinePlayer::Update() {
  constexpr float TemperLasts = 60;
  if (player->team == NoTeam || !MatchManager::Instance || RoomClient::IsPaused()) return;
  if (std::exchange(teamBefore, player->team) != player->team && !player->isMine) TeamUpdated();
  if (temper.Every(TemperLasts)) attributes = PlayerAttributes::Draw();
  if (!player->IsAlive()) {
    player->shooting = wantsToMove = false;
    player->carController->forcedInput = {};
    return AskToSpawn();
  }
  if (!player->hasMovedToSpawnPoint) return;
  Fight();
  Plan();
  driver.Update(*player, NextOrder());
  player->isMine ? WorkPilot() : WorkControls();
  if (driver.wantsJump) Jump();
  GiveUpWhenLost();
}

void OfflinePlayer::TeamUpdated() {
  if (Session::Current().inTutorial)
    player->username = player->profileName =
        Text(IsFriendInTutorial(*player) ? "Friendly Bot " : "Enemy Bot ", player->playerID);
  player->playerCustomization->Fit(DrawBotParts(player->team, MovementKindsForBots(player->team)));
  player->FinishAssembly();
  player->PlayerCustomizationSync();
}

void OfflinePlayer::AskToSpawn() {
  constexpr float Retry = 1;
  if (!MatchManager::Instance->matchFinished && MaySpawn(*player) && spawnRequest.Every(Retry))
    player->RequestRespawnToMasterClient(DrawSpawnPoint(player->team));
}

void OfflinePlayer::Fight() {
  constexpr float GunChoiceInterval = 0.5f, UsualDistance = 60, DodgeSpeed = 8, DodgeChance = 0.15f;
  const BotSkill& skill = SkillOf(attributes.difficulty);
  const bool hasLooked = lookout.Update(*player, gunner.look * Forward, skill);
  if (hasLooked && lookout.IsFacedByAnother() && Length(player->Velocity()) > DodgeSpeed &&
      Chance().Real() < DodgeChance)
    Jump();

  const Player* enemy = lookout.targetPlayer;
  if (gunChoice.Every(GunChoiceInterval)) {
    const int slot =
        BestGunSlot(*player, enemy ? Distance(enemy->centerPosition, player->centerPosition) : UsualDistance);
    if (slot != player->activeCarGunIndex) player->EquipWeapon(slot, 0);
  }
  gunner.Update(*player, lookout.aimingAtPlayer ? enemy : nullptr, skill);
}

void OfflinePlayer::Plan() {
  constexpr float Interval = 1, TurboRest = 5, TurboChance = 0.3f, TurboRun = 30;
  if (!planning.Every(Interval)) return;
  errand.Choose(*player, attributes, lookout.targetPlayer);
  route.UpdatePath(*player, errand.target, errand.kind != BotErrand::Kind::Escape && !lookout.targetPlayer);
  if (driver.HasClearRun() && Distance(route.NextCorner(*player), player->centerPosition) > TurboRun &&
      Clock::Now() - player->timeLastUsedTurbo > TurboRest && Chance().Real() < TurboChance)
    player->isMine ? Pilot::Current().UseTurbo() : player->TryUseTurbo();
}

DrivingOrder OfflinePlayer::NextOrder() {
  using enum BotErrand::Kind;
  constexpr float AtObjective = 12, LowWithin = 40, CaptureHeight = 8;
  const Player* enemy = lookout.aimingAtPlayer ? lookout.targetPlayer.Get() : nullptr;
  const float toGo = Length(OnPlane(errand.target - player->centerPosition, Up));
  const bool pressesOn = errand.kind == Escape || (errand.kind == Objective && toGo > AtObjective);
  const bool circles =
      enemy && !pressesOn && !player->HasWings() &&
      Distance(enemy->centerPosition, player->centerPosition) < FightsWithin(*player->ActiveCarGun()->weapon);
  const bool holdsPlace = !circles && (errand.kind == Objective || errand.kind == Post);
  const std::optional<Vector3> round = holdsPlace ? route.Prowl(*player) : std::nullopt;
  const Vector3 place = circles ? route.Circle(*player, *enemy) : round.value_or(route.NextCorner(*player));
  const float height = errand.kind == Objective && toGo < LowWithin ? CaptureHeight : attributes.flyHeight;
  wantsToMove = circles || round || !route.HasArrived(*player);
  return {.place = place,
          .stays = !wantsToMove,
          .height = UnderCeiling(height, place),
          .strolls = round.has_value(),
          .enemy = errand.kind == Escape ? nullptr : enemy};
}

// In the air it would be a somersault, and end on the roof.
void OfflinePlayer::Jump() {
  if (player->hasGroundThisFrame) player->Jump();
}

void OfflinePlayer::WorkControls() {
  constexpr float HeadingRate = 12, WalkerTurnRate = 10;
  const float seconds = Clock::FrameTime();
  SimpleCarController& car = *player->carController;
  car.forcedInput = driver.input;
  car.forcedRawInput = driver.rawInput;
  car.inputCameraRot = Damp(car.inputCameraRot, driver.heading, HeadingRate, seconds);
  player->handBraking = MatchManager::FreezeMovement();
  if (player->HasLegs() && player->hasGroundThisFrame)
    player->rigidbody->TurnTo(
        Damp(player->rigidbody->NextRotation(), driver.heading, WalkerTurnRate, seconds));

  player->gunEulerAngles = EulerOf(gunner.look);
  player->gunTarget = gunner.gunTarget;
  player->aiming = gunner.aiming;
  player->shooting = gunner.shooting && !IsFriendInTutorial(*player);
}

void OfflinePlayer::WorkPilot() {
  Pilot& pilot = Pilot::Current();
  const Rotation view = Along(gunner.gunTarget - FrameContext::Current().cameraPose.position);
  CarSmoothFollow::Provide().angleOffset = view;
  // A person's legs go by the view.
  const float turn = player->HasLegs() ? HeadingOf(Object().WorldRotation()) - HeadingOf(view) : 0;
  const Vector3 stick = About(Up, turn) * Vector3{driver.input.x, 0, driver.input.y};
  pilot.stick = Vector2{stick.x, stick.z};
  // Some guns want the trigger pressed anew for each shot.
  const bool letsGo = pilot.shootButtonDown && player->ActiveCarGun()->weapon->semiAuto;
  if (const bool pulls = gunner.shooting && !letsGo; pulls != pilot.shootButtonDown) pilot.SetShooting(pulls);
}

// It has as long to return as a person has. One that is wedged in for good makes room for a fresh robot.
void OfflinePlayer::GiveUpWhenLost() {
  constexpr float Abyss = -1000, WedgedSeconds = 25;
  const float secondsToReturn = player->HasWings() ? 15 : 5;
  const bool isOutside = IsForbiddenTo(*player, player->centerPosition);
  secondsOutOfBounds = isOutside ? secondsOutOfBounds + Clock::FrameTime() : 0;
  const bool isWedged = driver.SecondsWithoutHeadway() > WedgedSeconds && !lookout.targetPlayer &&
                        Gamemodes::CurrentGamemode().gamemode != Gamemode::Campaign;
  if (secondsOutOfBounds > secondsToReturn || player->centerPosition.y < Abyss || isWedged)
    player->SelfDestruct();
}
