#include "bots/offline_player.h"

#include "assembly/player_customization.h"
#include "base/easing.h"
#include "base/log.h"
#include "base/random.h"
#include "base/text.h"
#include "bots/bot_addons.h"
#include "bots/bot_loadout.h"
#include "bots/bot_loot.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/weapon.h"
#include "core/colors.h"
#include "core/frame_context.h"
#include "core/session.h"
#include "environment/map_scene.h"
#include "input/pilot.h"
#include "items/item_pickup.h"
#include "language/language_manager.h"
#include "locomotion/driven_robot.h"
#include "locomotion/headings.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"

COMPONENT(OfflinePlayer);

namespace {
struct BrainGiver : Trackable {
  BrainGiver() {
    NetworkManager::botPlaced.Subscribe(*this, [](Player& robot) { robot.Object().Add<OfflinePlayer>(); });
  }
} brainGiver;

bool MaySpawn(const Player& robot) {
  const GamemodeRules& rules = Gamemodes::CurrentGamemode();
  // Or they would be in the midst of a fight once the person has chosen a robot.
  const bool isPersonThere = Player::LocalPlayer && Player::LocalPlayer->IsAlive();
  if (!robot.isMine && !isPersonThere && MatchManager::Warmup()) return false;
  if (!robot.hasSpawnedForFirstTime) return true;
  if (rules.cooperative && !robot.isMine) return false;
  if (!rules.canRespawn) return MatchManager::MatchStartingSoon();
  return robot.timeHealthZero > GameSettings::General().deathScreenTime;
}

// In the campaign, one robot has to get the better of all the others, so they are a step below the chosen
// difficulty. Below Easy there are only those of the tutorial, which hardly ever hit.
BotSkill SkillFor(const Player& robot, Difficulty difficulty) {
  using enum Difficulty;
  if (!Gamemodes::CurrentGamemode().cooperative || robot.isMine) return SkillOf(difficulty);
  BotSkill skill = SkillOf(std::max(Easy, Difficulty{int(difficulty) - 1}));
  if (difficulty <= Normal) skill.aimError *= difficulty == Normal ? 1.5f : 2.5f;
  return skill;
}

bool IsFriendInTutorial(const Player& robot) {
  return Session::Current().inTutorial && Player::LocalPlayer && robot.SameTeamAs(*Player::LocalPlayer);
}

// Early enough for two that rush at each other to turn aside.
bool IsNearEnoughToCircle(const Player& robot, const Player& enemy) {
  constexpr float Margin = 12, Foresight = 1;
  const Vector3 way = enemy.centerPosition - robot.centerPosition;
  const float closing = std::max(Dot(robot.Velocity() - enemy.Velocity(), Unit(way)), 0.f);
  return Length(way) < FightingDistance(robot) + Margin + closing * Foresight;
}

float UnderCeiling(float height, Vector3 ground) {
  constexpr float HeadRoom = 10;
  const MapScene* map = MapScene::Current();
  return map ? std::min(height, map->Limits().high.y - HeadRoom - ground.y) : height;
}
}  // namespace

void OfflinePlayer::Created() {
  player = Object().Find<Player>();
  // Or a lucky draw would win match after match. Here the loading screen still hides the work.
  NetworkManager::enteredMatch.Subscribe(*this, [this] {
    if (player->team != NoTeam && !player->isMine) TeamUpdated();
  });
  ItemPickup::pickedUp.Subscribe(*this, [this](const Player& robot) {
    if (&robot == player && !robot.isMine) hasFoundPart = true;
  });
  Player::respawned.Subscribe(*this, [this](Player& robot) {
    if (&robot != player) return;
    static_cast<BotMind&>(*this) = {};
    gunner.look = driver.heading = robot.Object().WorldRotation();
    if (IsEnabled()) robot.carController->inputCameraRot = driver.heading;
  });
}

void OfflinePlayer::Update() {
  constexpr float TemperLasts = 60;
  if (player->team == NoTeam || !MatchManager::Instance || RoomClient::IsPaused()) return;
  if (teamBefore != player->team && !player->isMine) TeamUpdated();
  if (temper.Every(TemperLasts)) attributes = PlayerAttributes::Draw();
  if (!player->IsAlive()) {
    player->shooting = wantsToMove = false;
    player->carController->forcedInput = {};
    return AskToSpawn();
  }
  if (!player->IsOnMap()) return;
  Fight();
  if (constexpr float Interval = 0.1f; looting.Every(Interval)) PickUpWantedPart(*player);
  Plan();
  driver.Update(*player, NextOrder());
  player->isMine ? WorkPilot() : WorkControls();
  if (driver.wantsJump) Jump();
  GiveUpWhenLost();
}

void OfflinePlayer::TeamUpdated() {
  teamBefore = player->team;
  if (Session::Current().inTutorial) {
    const bool isFriend = IsFriendInTutorial(*player);
    player->username = player->profileName =
        Translate(isFriend ? "Friendly Bot [x]" : "Enemy Bot [x]", Text(player->playerID));
    // A learner has just been told that this colour is a teammate, and that one an enemy.
    const Colors& colors = Colors::Current();
    player->Publish({{"color", Colors::RGBToHex(isFriend ? colors.teamColor : colors.enemyColor)}});
  }
  MovementKinds kinds = MovementKindsForBots(player->team);
  kinds.only = MatchMode::Current().MovementOf(*player);
  ownParts = DrawBotParts(player->team, kinds);
  player->playerCustomization->Fit(ownParts);
  player->FinishAssembly();
  player->PlayerCustomizationSync();
}

std::string OfflinePlayer::nametagString() const {
  return Text(lookout.timesAimingAtSameEnemy,
              "_tp: ", lookout.targetPlayer ? lookout.targetPlayer->profileName : "", "__aimingat_",
              TrueOrFalse(lookout.aimingAtPlayer), "_shoot_", TrueOrFalse(gunner.shooting));
}

void OfflinePlayer::AskToSpawn() {
  constexpr float Retry = 1;
  if (MatchManager::Instance->matchFinished || !MaySpawn(*player) || !spawnRequest.Every(Retry)) return;
  if (std::exchange(hasFoundPart, false)) {
    player->playerCustomization->Fit(ownParts);
    player->FinishAssembly();
  }
  player->RequestRespawnToMasterClient(SpawnPointFor(*player));
}

void OfflinePlayer::Fight() {
  constexpr float GunChoiceInterval = 0.5f, UsualDistance = 60, DodgeSpeed = 8, DodgeChance = 0.15f;
  const BotSkill skill = SkillFor(*player, attributes.difficulty);
  const bool hasLooked = lookout.Update(*player, gunner.look * Forward, skill);
  if (hasLooked && lookout.IsFacedByAnother() && Length(player->Velocity()) > DodgeSpeed &&
      Chance().Real() < DodgeChance)
    Jump();

  const Player* enemy = lookout.targetPlayer;
  if (gunChoice.Every(GunChoiceInterval)) {
    const int slot =
        BestGunSlot(*player, enemy ? Distance(enemy->centerPosition, player->centerPosition) : UsualDistance);
    if (slot != player->activeCarGunIndex) player->EquipWeapon(slot, 0);
    if (!Session::Current().inTutorial) UseAddons(*player);
  }
  gunner.Update(*player, lookout.aimingAtPlayer ? enemy : nullptr, skill);
}

void OfflinePlayer::Plan() {
  constexpr float Interval = 1, TurboRest = 5, TurboChance = 0.5f, TurboRun = 50;
  if (!planning.Every(Interval)) return;
  errand.Choose(*player, attributes, lookout.targetPlayer);
  LogPath(route.UpdatePath(*player, errand.target,
                           errand.kind != BotErrand::Kind::Escape && !lookout.targetPlayer));
  if (driver.HasClearRun() && !lookout.aimingAtPlayer && route.StraightAhead(*player) > TurboRun &&
      Clock::Since(player->timeLastUsedTurbo) > TurboRest && Chance().Real() < TurboChance)
    player->isMine ? Pilot::Current().UseTurbo() : player->TryUseTurbo();
}

void OfflinePlayer::LogPath(bool success) const {
  const CarSmoothFollow* camera = CarSmoothFollow::Instance;
  if (player != DebugPlayer && !(camera && camera->spectatingPlayer == player)) return;
  const auto [x, y, z] = errand.target;
  Log::Info("success? ", TrueOrFalse(success), " ", player->profileName, " target ", x, ", ", y, ", ", z);
}

DrivingOrder OfflinePlayer::NextOrder() {
  using enum BotErrand::Kind;
  constexpr float LowWithin = 40, CaptureHeight = 8, FightingSpeed = 14, TooClose = 0.8f;
  const Player* enemy =
      lookout.aimingAtPlayer && errand.kind != Escape ? lookout.targetPlayer.Get() : nullptr;
  const float toGo = LevelDistance(errand.target, player->centerPosition);
  const bool isTaking = errand.kind == Objective && toGo < LowWithin;
  // A point is not left for an enemy that keeps its distance.
  const bool circles =
      enemy && !player->HasWings() &&
      (isTaking && toGo < errand.radius
           ? Distance(enemy->centerPosition, player->centerPosition) < TooClose * FightingDistance(*player)
           : IsNearEnoughToCircle(*player, *enemy));

  const bool liesInWait = errand.kind == Post && !lookout.targetPlayer;

  DrivingOrder order{.place = route.NextCorner(*player), .enemy = enemy};
  if (circles) {
    order.place = route.Circle(*player, *enemy);
    if (FightingDistance(*player) > 0) order.speed = FightingSpeed;
  } else if (const auto round =
                 errand.radius > 0 ? route.Prowl(*player, errand.radius, liesInWait) : std::nullopt) {
    order.place = *round;
    order.stays = *round == player->centerPosition;
    order.strolls = true;
  } else {
    order.stays = route.HasArrived(*player);
    order.speed = route.SpeedForBends(*player);
    // Its way ends a few steps from what it is to touch, and further off where that lies on a slope.
    if (order.stays && errand.kind == Objective && errand.radius == 0) {
      order.place = errand.target;
      order.stays = false;
      order.strolls = true;
    }
  }
  order.height = UnderCeiling(isTaking ? CaptureHeight : attributes.flyHeight, order.place);
  wantsToMove = !order.stays;
  return order;
}

// In the air it would be a somersault, and end on the roof.
void OfflinePlayer::Jump() {
  if (player->hasGroundThisFrame) player->Jump();
}

void OfflinePlayer::WorkControls() {
  constexpr float HeadingRate = 12, WalkerTurnRate = 10, FlailsAfter = 1;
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
  player->shooting =
      (gunner.shooting || player->timeVehicleUpsideDown > FlailsAfter) && !IsFriendInTutorial(*player);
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
                        !Gamemodes::CurrentGamemode().cooperative;
  if (secondsOutOfBounds > secondsToReturn || player->centerPosition.y < Abyss || isWedged)
    player->SelfDestruct();
}
