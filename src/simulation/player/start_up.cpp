// How a robot comes to be. In a room it finds its owner and waits to be spawned. Outside of one, in the
// garage or on a test field, nobody would ever spawn it: there it is alive from the start.
#include "assembly/customizable_body.h"
#include "assembly/customizable_camo.h"
#include "assembly/customizable_turret.h"
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/log.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/movement.h"
#include "core/ui_settings.h"
#include "input/pilot.h"
#include "locomotion/first_person_movement.h"
#include "locomotion/robot_gravity.h"
#include "locomotion/turbo.h"
#include "match/match_manager.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "running_gear/movement_part.h"
#include "weapons/guns/car_gun.h"

COMPONENT(Player);

constexpr float OwnerRetryDelay = 1;

void Player::Created() {
  SceneObject& root = Object();
  view = root.Find<NetworkView>();
  rigidbody = root.Find<RigidBody>();
  carController = root.Find<SimpleCarController>();
  carController->player = this;
  carController->vehicleRigidbody = rigidbody;
  fpsMovement = root.Find<FirstPersonMovement>();
  robotGravity = root.Find<RobotGravity>();
  figure = root.Find<Figure>();
  rotationTransform = root.At("rotationTransform");
  playerObjects = rotationTransform->At("playerObjects");
  nameTagTransform = playerObjects->At("nameTagTransform");

  playerCustomization = root.Find<PlayerCustomization>();
  customizableBody = root.FindBelow<CustomizableBody>();
  movementPart = root.FindBelow<MovementPart>();
  customizableTurret = root.FindBelow<CustomizableTurret>();
  customizableCamo = root.FindBelow<CustomizableCamo>();
  for (CarGun* gun : root.AllBelow<CarGun>()) carGuns.push_back(gun);

  if (IsInRoom()) isMine = view->IsMine();
  if (isCustomizationPlayer) isMine = false;
  RefreshNames();
  Log::Info("player awake ", profileName, " mine: ", isMine, " cus: ", isCustomizationPlayer, " parent ",
            root.Parent() ? root.Parent()->name : "");
  figure->priority = isMine ? RendererTest::Priority::LocalPlayer : RendererTest::Priority::OtherPlayer;
  if (isMine) CarSmoothFollow::Provide();
}

void Player::FirstFrame() {
  didStart = true;
  SettleForCamera();
  UpdateCenterPosition();
  IsInRoom() ? StartInRoom() : StartAlone();
}

void Player::StartAlone() {
  if (isMine) LocalPlayer = this;
  if (playerID >= 0) Players::Register(*this);
  if (IsOnDisplay()) handBraking = braking = true;
  visible = hasSpawned = hasSpawnedForFirstTime = hasMovedToSpawnPoint = movedSinceSpawned = true;
  refreshTeam = true;
  health = maxHealthCached;
  shield = maxShieldCached;
  BodyUpdated();
}

void Player::StartInRoom() {
  Scenes::Keep(Object());
  if (MatchManager::Instance) MatchManager::Instance->RoomStuff();
  FollowRoom();
  ReloadPlayerObjects();
  DoStartStuffWithOwner();
  StopTurboEffects();
}

void Player::ReloadPlayerObjects() {
  timePlayerLoaded = Clock::Now();
  killsInARow = 0;
}

void Player::DoStartStuffWithOwner() {
  const RoomMember* owner = OwnerMember();
  if (!owner) {
    Log::Warning("the owner ", view->OwnerId(), " of the robot with view ", view->id, " is still missing");
    return After(OwnerRetryDelay, &Player::DoStartStuffWithOwner);
  }
  playerID = owner->id;
  RefreshNames();
  const Properties properties = owner->properties;
  // Nobody gets a second robot, which the match would not know and no shot could hurt.
  if (Players::Find(playerID)) {
    Log::WarnOnce("member ", playerID, " has placed a second robot");
    return Object().SetActive(false);
  }
  Players::Register(*this);
  refreshTeam = true;
  if (isMine) StartAsLocalPlayer();
  carController->SetCarEnabled(false);
  SetVisible(false);
  RefreshChangedProperties(properties, RoomClient::MasterId());
  // When it was hit last is not known here: without a wait, it would regenerate before its time.
  timeLastDamaged = Clock::Now();
  timeUntilRegen = movement->healthRegenDelay;
  if (MatchManager::Instance) MatchManager::Instance->PlayerJoined(*this);
  EquipWeapon(0, 0);
}

void Player::StartAsLocalPlayer() {
  Log::Info("OWNER PLAYER ", OwnerMember()->name);
  Turbo::Current().ResetTurbo();
  LocalPlayer = this;
  timeLastMovedFast = Clock::Now();
  health = 0;
  Pilot::Current().SetActiveControlType(ActiveControlType::Vehicle);
  Pilot::Current().EquipWeapon(0, false, 0);
  UISettings::changed.Subscribe(*this, [this](const std::string& name) {
    if (name == "FPS_MODE") Pilot::Current().SetActiveControlType(activeControl);
  });
}

void Player::Destroyed() {
  if (playerID < 0 || Players::Find(playerID) != this) return;
  if (MatchManager::Instance) MatchManager::Instance->PlayerLeft(*this);
  Players::Unregister(*this);
  for (Player* other : Players::All()) other->UpdatePlayerLists();
}
