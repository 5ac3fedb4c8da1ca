// Whether a robot is seen, and how much of it.
#include "assembly/customizable_body.h"
#include "base/easing.h"
#include "base/random.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/movement.h"
#include "core/frame_context.h"
#include "core/ui_settings.h"
#include "input/pilot.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "player/robot_effects.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"

namespace {
// The camera lies under the robot and looks up through it.
bool BlocksView(const Player& player) {
  // Negative pitch looks up.
  constexpr float SteepPitch = -30;
  const Rotation view = FrameContext::Current().cameraPose.rotation;
  const Vector3 angles = EulerOf(player.Object().WorldRotation());
  // The roll is left out, so a robot that banks gives the same answer as a level one. The camera's
  // pitch is normalized first, since 320 degrees has to compare as -40.
  return Dot(Euler({angles.x, angles.y, 0}) * Up, view * Forward) >= player.movement->invisibleUpDot &&
         NormalizeAngle(EulerOf(view).x) < SteepPitch;
}

// On the way back from the gun the camera comes out through the turret.
float ShareOutOfGun(const Player& player, const CarSmoothFollow& camera) {
  constexpr float Outside = 0.4f, FarAway = 0.8f;
  // While aiming this holds nothing back, since OpacityOfOwn has its own steps for the way in.
  return player.aiming ? 1 : ShareOf(camera.PositionFromADSToVehiclePct(player), Outside, FarAway);
}

// The cases go from the strongest to the weakest: hidden altogether, nearly in the sights, then
// merely in the way. In the last the lower value wins, so a chosen opacity of 0.5 and a share of
// 0.3 give 0.3.
float OpacityOfOwn(const Player& player, const CarSmoothFollow& camera) {
  const UISettings& chosen = UISettings::Current();
  if (player.InSpawnBox() || (player.aiming && camera.cameraCloseEnoughToAim)) return 0;
  const GameGraphicsSettings& graphics = GameSettings::Graphics();
  if (player.aiming && camera.localPositionInAdsPct > graphics.adsBecomeInvisibleAtPercent)
    return std::min(chosen.vehicleOpacity, graphics.adsTransparencyValue);
  const bool isInTheWay = chosen.vehicleAlwaysTransparent || Pilot::Current().firstPersonMode ||
                          camera.cameraCloseToVehicle || BlocksView(player);
  return std::min(isInTheWay ? chosen.vehicleOpacity : 1, ShareOutOfGun(player, camera));
}
}  // namespace

// Hiding also silences turbo, particles and effects, and does so again if the robot was hidden
// before. Only the change from hidden to shown clears willBlowUp.
void Player::SetVisible(bool isVisible, bool forceEnabled) {
  if (isVisible && !visible) willBlowUp = false;
  visible = isVisible;
  customizableBody->RefreshRenderers();
  // What the body really switched on is kept, which may differ from the wish in visible;
  // FocusForParticles goes by it.
  renderersShown = customizableBody->SetRenderersEnabled(visible, forceEnabled);
  if (isVisible) return;
  StopTurboEffects();
  for (Particles* particles : Object().AllBelow<Particles>(Which::InactiveToo)) particles->Stop();
  if (RobotEffects* effects = Object().Find<RobotEffects>()) effects->Hidden();
}

void Player::SetOutlineEffect(bool outline) {
  figure->outline = outline ? std::optional(GameSettings::Graphics().outlineEffectColorDeath) : std::nullopt;
}

// Death ends aiming for every robot, but only one's own fades, and only with a camera. Dead, it is
// drawn in full.
void Player::RefreshPlayerTransparency() {
  if (!IsAlive()) aiming = false;
  const CarSmoothFollow* camera = CarSmoothFollow::Instance;
  if (!isMine || !camera) return;
  opacity = IsAlive() ? OpacityOfOwn(*this, *camera) : 1;
  // True for anything less than full opacity, so also for a robot that is merely translucent.
  playerInvisible = opacity < 1;
  figure->coat.opacity = opacity;
}

bool Player::DoVisualUpdateForThisFrame() const {
  constexpr float FarAway = 200, SkippedFarAway = 0.6f;
  // The share of skipped frames grows with distance: none at 0, about 30 percent at 100, and 60
  // percent from 200 on, where the clamp holds it.
  return Chance().Real() >= SkippedFarAway * Clamp01(distanceFromCamera / FarAway);
}
