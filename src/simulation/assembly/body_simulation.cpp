// Robots that nobody sees are not drawn, and those of other machines then cost no physics either.
#include "assembly/customizable_body.h"
#include "assembly/customizable_camo.h"
#include "assembly/visibility_checker.h"
#include "base/clock.h"
#include "camera/car_smooth_follow.h"
#include "core/screen_state.h"
#include "objects/layers.h"
#include "physics/rigid_body.h"
#include "physics/wheel.h"
#include "picture/camera.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float LongestCheckInterval = 0.1f, DistanceOfLongestInterval = 250, UnseenIntervalFactor = 4;

bool IsWatchedAsKiller(const Player& player) {
  return CarSmoothFollow::Instance && CarSmoothFollow::Instance->killerPlayer == &player &&
         Player::LocalPlayer && !Player::LocalPlayer->IsAlive() && !ScreenState::Current().garageVisible;
}

bool IsKinematic(const Player& player, bool isShown) {
  const std::vector<Ref<SprungWheel>>& wheels = player.carController->wheels;
  if (!wheels.empty() && wheels[0] && !wheels[0]->IsEnabled()) return true;
  if (!player.IsAlive() && !player.isCustomizationPlayer) return true;
  return !player.IsSimulatedHere() && (!isShown || player.HasLegs());
}

// Another machine's robot is put in its place frame by frame, which by itself is no motion to physics.
void PushWhatItMeets(RigidBody& body, Vector3 velocity) {
  if (!body.isKinematic) {
    body.SetVelocity(velocity);
    body.SetSpin({});
  } else if (velocity != Vector3{}) {
    body.MoveTo(body.Exact().position + velocity * Clock::StepTime());
  }
}
}  // namespace

bool CustomizableBody::CouldBeSeen() const {
  return player->isMine || player->IsOnDisplay() || visibilityChecker->isVisibleByCamera ||
         IsWatchedAsKiller(*player);
}

bool CustomizableBody::SetRenderersEnabled(bool enabled, bool forceEnabled) {
  const bool isShown = enabled && CouldBeSeen(), isDrawn = isShown || forceEnabled;
  player->customizableCamo->SetObjectsVisible(enabled && player->opacity > 0);
  if (renderersEnabled == isDrawn) return isShown;
  renderersEnabled = isDrawn;
  player->figure->SetEnabled(isDrawn);
  for (Visual* visual : player->Object().AllBelow<Visual>(Which::InactiveToo)) visual->SetEnabled(isDrawn);
  return isShown;
}

void CustomizableBody::PhysicsStep() {
  if (std::exchange(frameLastDidUpdate, Clock::FrameNumber()) == Clock::FrameNumber()) return;
  const bool isOutlined = player->visible && player->figure->outline;
  const bool isShown = SetRenderersEnabled(player->visible, isOutlined) || player->isCustomizationPlayer;
  const Camera* camera = Camera::Main();
  const Vector3 fromCamera = camera ? player->centerPosition - camera->Object().Position() : Vector3{};
  const bool isInFront = !camera || Dot(camera->Object().Ahead(), fromCamera) >= 0;

  player->inCameraView = isInFront || player->isMine || player->isCustomizationPlayer;
  player->renderersShown = isShown && (player->IsAlive() || player->isCustomizationPlayer);
  SwitchSimulation(isShown, isInFront);

  const float farness =
      Length(fromCamera) / DistanceOfLongestInterval * (player->inCameraView ? 1 : UnseenIntervalFactor);
  visibilityChecker->timeBetweenVisibilityChecks = LongestCheckInterval * std::min(1.f, farness);
  visibilityChecker->SetEnabled(player->IsAlive() && !player->isMine && !player->IsOnDisplay());
}

void CustomizableBody::SwitchSimulation(bool isShown, bool isInFront) {
  RigidBody& body = *player->rigidbody;
  body.isKinematic = IsKinematic(*player, isShown);
  body.isInterpolated = (isInFront && isShown) || player->isMine;
  if (Player::LocalPlayer) body.detectsCollisions = true;
  const bool isWatchedClosely = player->isMine || player->isCustomizationPlayer;
  const GameGeneralSettings& general = GameSettings::General();
  body.solverIterations = isWatchedClosely ? general.playerSolverIterations : 1;
  body.solverVelocityIterations = isWatchedClosely ? general.playerVelocitySolverIterations : 1;
  if (!player->IsSimulatedHere()) PushWhatItMeets(body, player->syncedVelocity);

  static const int carryingLayer = Layers::Number("NonLocalPlayer"), idleLayer = Layers::Number("Water");
  for (SprungWheel* wheel : player->carController->wheels)
    if (wheel) wheel->Object().layer = isShown || player->IsSimulatedHere() ? carryingLayer : idleLayer;
}
