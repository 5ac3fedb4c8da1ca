// How the camera comes to be, and its frame in order.
#include "base/clock.h"
#include "base/content.h"
#include "base/easing.h"
#include "base/log.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "core/screen_state.h"
#include "environment/light_shafts.h"
#include "input/pilot.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/particles.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/camera_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/map_settings.h"

COMPONENT(CarSmoothFollow);

namespace {
const std::string FollowingFile = "tuning/CarSmoothFollow";
// Statics of one file are set up in the order they stand, so FollowingFile has to come first.
const bool followingIsKnown = ContentKind::Enter<CarSmoothFollow>(FollowingFile);

constexpr float GarageFieldOfView = 60, MenuFieldOfView = 55, MatchEndFieldOfView = 70;
constexpr Vector3 OutOfSight{0, -5000, 0};  // behind the spawn screen nothing of the map need be drawn

// Scenes that bring a camera of their own keep it.
void MeetScene(Scene& scene) {
  const Ground* ground = Ground::Current();
  if (!ground || !ground->map || ground->Object().InScene() != &scene) return;
  // Runs even where the scene has its own camera, and ends a flight that the player had asked for.
  FreeSpectator::Current().HoverAboveSpawn(*ground->map);
  // A main camera with a negative depth does not count as the scene's own.
  if (!Camera::Main() || Camera::Main()->depth < 0) CarSmoothFollow::Provide();
}

const struct SceneWatcher : Trackable {
  SceneWatcher() { Scenes::loaded.Subscribe(*this, MeetScene); }
} sceneWatcher;
}  // namespace

// Created sets Instance while the template is being placed, and the reference returned here
// depends on that. Later calls return the same camera.
CarSmoothFollow& CarSmoothFollow::Provide() {
  if (!Instance) Assets::Find<Template>("GameCamera")->Place(Origin);
  return *Instance;
}

void CarSmoothFollow::Created() {
  // Has to come before nearClipPlane is handed to the camera, since that value is read from the
  // file.
  Content::Read(FollowingFile, *this);
  Instance = this;
  Scenes::Keep(Object());
  camera = Object().Find<Camera>();
  camera->nearest = nearClipPlane;
  ears = Object().At("Ears");
  aimDownSightsMesh = Object().At("AimDownSightsMesh");
  defaultADSMeshDistance = aimDownSightsMesh->local.position.z;
  windParticles = Object().FindBelow<Particles>();
  Pilot::Current().aimZoom = GameSettings::General().defaultScopeZoom;
  Player::gotHit.Subscribe(*this, &CarSmoothFollow::GotHit);
  Player::died.Subscribe(*this, &CarSmoothFollow::Killed);
  Player::respawned.Subscribe(*this, &CarSmoothFollow::Respawned);
  Log::Info("Carsmooth awake");
}

// The marks of the last frame are cleared before PlaceView, which sets them again where they still
// hold. What depends on the finished view, such as the wind and the robots' angles, comes after
// it.
void CarSmoothFollow::LateUpdate() {
  CameraManager::UpdateCursorMode();
  Pilot::Current().UpdateAiming();
  FeelArrivedJolts();
  ears->local = Origin;
  activePlayerLookingAt = nullptr;
  hideGun = cameraCloseEnoughToAim = false;

  // The old outline is compared only after PlaceView, so a robot that stays outlined is not
  // switched off and on again.
  Player* const outlinedBefore = std::exchange(outlinedPlayer, nullptr);
  PlaceView();
  if (outlinedBefore && outlinedBefore != outlinedPlayer) outlinedBefore->SetOutlineEffect(false);
  if (outlinedPlayer) outlinedPlayer->SetOutlineEffect(true);
  if (!cameraCloseEnoughToAim) aimDownSightsMesh->SetActive(false);
  placingView.Raise(Lens());

  BlowWind(activePlayerLookingAt);
  CameraManager::UpdateCachedPosRot();
  Effects::crosshairPlace =
      GameSettings::Camera().CrosshairRestPositionReal(Display::Size().x / Display::Size().y);
  for (Player* robot : Players::All()) robot->UpdateAngleFromCameraEtc();
  viewPlaced.Raise();
}

// The first case that applies wins: garage or menu, then spectating, the spawn screen and the own
// robot. If none does, the lens stays put. Only the own robot returns early; the others reach
// boom.reset(), so the view from behind starts afresh when it comes back.
void CarSmoothFollow::PlaceView() {
  const ScreenState& screens = ScreenState::Current();
  if (screens.garageVisible || screens.mainMenuVisible) {
    // Without a viewpoint the lens keeps its place and only the width changes.
    if (const SceneObject* viewpoint = CameraManager::ScreenViewpoint()) Lens() = viewpoint->World();
    camera->fieldOfView = screens.garageVisible ? GarageFieldOfView : MenuFieldOfView;
  } else if (FreeSpectator::Spectating()) {
    // Unscaled time keeps the flight at its speed when the game's clock is slowed.
    Lens() = FreeSpectator::Current().Fly(lookDelta, Clock::UnscaledFrameTime());
    camera->fieldOfView = CameraManager::AdjustedFOVForScreen(CameraManager::Default_Game_FOV());
  } else if (screens.spawnScreenVisible && !Display::IsWarmingUp()) {
    Lens().position = OutOfSight;
  } else if (Player::LocalPlayer) {
    return ShowRobot(*Player::LocalPlayer);
  }
  boom.reset();
}

void CarSmoothFollow::ShowRobot(Player& robot) {
  // A robot that this camera has not followed yet is set up here, without waiting for the
  // respawned signal.
  if (ownRobot != &robot) Respawned(robot);
  activePlayerLookingAt = robot;
  Shake(robot);
  // Comes before the aiming, because the crosshair's ray is worked out from camera->fieldOfView.
  UpdateFOV(robot);
  AssistAim(robot);
  switch (robot.activeControl) {
    case ActiveControlType::Vehicle:
      ShowFromBehind(robot);
      break;
    case ActiveControlType::Gun:
      ShowSights(robot);
      break;
    case ActiveControlType::FP:
    case ActiveControlType::FPGun:
      ShowFirstPerson(robot);
      break;
  }
  // Has to wait until after the switch, where ShowFirstPerson compares it with the current control
  // to notice a change.
  activeControlBefore = robot.activeControl;
  // Once the robot is dead, this stays at the place of its last living frame.
  if (robot.IsAlive()) posLastTimeAlive = Lens().position;
  robot.RefreshPlayerTransparency();
}

void CarSmoothFollow::UpdateFOV(const Player& robot) {
  // Advanced even while the match end is shown, so the zoom is up to date when the fixed width
  // goes away.
  const float width = fieldOfView.Advance(robot, DeathFieldOfView(robot), Clock::FrameTime());
  camera->fieldOfView = CameraManager::AdjustedFOVForScreen(
      ScreenState::Current().matchEndVisible ? MatchEndFieldOfView : width);
}

// Changes only the stored zoom; the camera takes it over at the next UpdateFOV.
void CarSmoothFollow::SnapFieldOfView() {
  if (Player::LocalPlayer) fieldOfView.Settle(*Player::LocalPlayer);
}

void CarSmoothFollow::BlowWind(const Player* robot) {
  const LightShafts* look = Object().Find<LightShafts>();
  const Vector2 heights = look ? look->CurrentMapInfo().windParticlesStartEnd : Vector2();
  // LateUpdate passes no robot in menus or while spectating, so the share is 0 and no wind blows.
  const float share = robot ? ShareOf(robot->helicopterDistanceAboveGround, heights.x, heights.y) : 0;
  windParticles->rateFactor =
      share * GameSettings::Graphics().maxWindParticlesPerSecond;  // its recipe has one
}
