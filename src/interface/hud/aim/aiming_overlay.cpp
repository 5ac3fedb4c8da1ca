/*
 * Shows the sight of the gun that the local robot aims with, and moves it with shots and looks.
 * SightInUse decides whether there is a sight; Place compares that with the last answer, and on a
 * change calls Open and then PlayADSAnimation, in this order, since the motion depends on what
 * Open stored. While a sight is in use, Kick and Sway then ease its parts towards their targets.
 * NonADSItem hides other canvases by the same test, so both agree.
 */
#include "hud/aim/aiming_overlay.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/weapon.h"
#include "core/screen_state.h"
#include "hud/aim/sight_ring.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"
#include "widgets/canvas.h"
#include "widgets/image.h"
#include "widgets/panel_motion.h"

COMPONENT(AimingOverlay);

std::optional<SightType> SightInUse(const Player& robot) {
  const CarSmoothFollow* camera = CarSmoothFollow::Instance;
  const CarGun* gun = robot.ActiveCarGun();
  const bool aims = robot.aiming && robot.IsAlive() && !ScreenState::Current().arrangingHud;
  if (!camera || !gun || !aims) return std::nullopt;
  if (GameSettings::Camera().cameraMustBeCloseEnoughToADS && !camera->cameraCloseEnoughToAim)
    return std::nullopt;
  const SightType scope = gun->Scope();
  // FromWeapon stands for a gun without a sight picture: the robot may be aiming, and still there
  // is none in use.
  return scope == SightType::FromWeapon ? std::nullopt : std::optional(scope);
}

std::string RangeText(float metres) {
  constexpr float Farthest = 3000;
  return metres > Farthest ? "-" : Metres(metres);
}

void AimingOverlay::Place(const HudView& view) {
  constexpr float SpreadAtRest = 100, UnitsPerDegree = 50;
  const Player& robot = view.local;
  const std::optional<SightType> sight = SightInUse(robot);
  // Differs too when one sight directly follows another, so the new one is opened without a look
  // away between them.
  if (std::exchange(activeScopeType, sight) != sight) {
    inside->SetActive(sight.has_value());
    if (sight) Open(*sight, robot);
    PlayADSAnimation(sight.has_value());
  }
  fade->Object().SetActive(ring->Object().IsActive());
  // Past this line SightInUse has vouched for a camera and an active gun, which the code below
  // uses without asking again.
  if (!sight) return;

  const float speed = GameSettings::Graphics().aimingOverlayAlphaSpeed;
  fade->alpha = speed > 0 ? Damp(fade->alpha, 1.f, speed, Clock::FrameTime()) : 1;
  centered->position = view.Aim();
  ring->roll = EulerOf(robot.Object().WorldRotation()).z;
  spreadMarks->size = Vector2{1, 1} * (SpreadAtRest + UnitsPerDegree * robot.ActiveCarGun()->currentSpread);
  Kick(*robot.ActiveCarGun());
  Sway(robot);
}

void AimingOverlay::Open(SightType sight, const Player& robot) {
  fade->alpha = 0;
  // Makes the next Kick take the gun as new, so a shot fired before the look through the sight
  // doesn't jolt it.
  gunInView = nullptr;
  // Kept for the way out as well, when the robot may hold another gun or none.
  activeAnimation = robot.ActiveWeapon()->adsAnimationType;
  const auto picture = std::ranges::find(overlayArray, sight, &SightPicture::scopeType);
  if (picture == overlayArray.end()) return;
  ring->isShaded = picture->useBGImage;
  lines->SetActive(picture->useBGImage);
  grunge->SetActive(picture->useBGImage);
  mark->picture = picture->mark;
  reticle->tint = picture->color;
}

void AimingOverlay::PlayADSAnimation(bool adsIn) {
  const auto found = std::ranges::find(adsAnimations, activeAnimation, &ADSAnimation::animationType);
  const bool isAnimated = found != adsAnimations.end();
  // On the way out the ring stays only if there is a motion to play; without one it goes at once.
  ring->Object().SetActive(adsIn || isAnimated);
  if (isAnimated) ringMotion->Play(adsIn ? found->onADSIn : found->onADSOut);
}

void AimingOverlay::Kick(const CarGun& gun) {
  constexpr float ScaleRate = 16, SniperScaleRate = 20, OffsetRate = 16, Following = 27;
  const bool isSameGun = std::exchange(gunInView, &gun) == &gun;
  // The exchange has to stand before isSameGun. The other way round, a new gun's time would not be
  // stored in its first frame, and the next would take the difference for a shot.
  if (std::exchange(timeLastShot, gun.timeLastShot) != gun.timeLastShot && isSameGun) Jolt(*gun.weapon);
  const float rate = activeScopeType == SightType::Sniper ? SniperScaleRate : ScaleRate;
  aimOverlayScale = Damp(aimOverlayScale, 1.f, rate, Clock::FrameTime());
  aimOverlayOffset = Damp(aimOverlayOffset, {}, OffsetRate, Clock::FrameTime());
  Panel& panel = reticle->OwnPanel();
  // Eased twice: the target itself returns to rest while the panel follows it, so a jolt shows as
  // a quick swing and not as a jump.
  panel.position = Damp(panel.position, aimOverlayOffset, Following, Clock::FrameTime());
  mark->OwnPanel().scale =
      Damp(mark->OwnPanel().scale, {aimOverlayScale, aimOverlayScale}, Following, Clock::FrameTime());
}

// A long scope sits too firmly to jerk aside. That of a single shot closes in on the target after it.
void AimingOverlay::Jolt(const Weapon& weapon) {
  constexpr float ShotScale = 1.6f, Jerk = 5, SniperScale = 1.8f, CloseScale = 0.25f, CloseDelay = 0.05f;
  if (activeScopeType != SightType::Sniper) {
    aimOverlayScale = ShotScale;
    aimOverlayOffset = Chance().InCircle() * (Jerk * weapon.aimReticleJerk);
  } else if (weapon.semiAuto) {
    After(CloseDelay, [this] { aimOverlayScale = CloseScale; });
  } else {
    // Between 1.53 and 1.89, so that shots differ a little; Kick brings it back to 1.
    aimOverlayScale = SniperScale * Chance().Real(0.85f, 1.05f);
  }
}

// The tube lags behind the look; the reticle does not, since the shots follow that.
void AimingOverlay::Sway(const Player& robot) {
  constexpr float UnitsPerSpeed = 0.15f, Widest = 40;
  const Vector3 look =
      CarSmoothFollow::Instance->lookDeltaSpeed * (UnitsPerSpeed * robot.ActiveWeapon()->adsWeaponSway);
  Vector2& position = ring->OwnPanel().position;
  // Turning about y shifts the ring sideways, about x up or down. With a sway of 1, a speed of 200
  // gives 30 units, and 300 would give 45 but is held at 40.
  position = Damp(position, {Clamp(look.y, -Widest, Widest), Clamp(-look.x, -Widest, Widest)},
                  GameSettings::Camera().aimOverlaySwayLerpSpeed, Clock::FrameTime());
}

// Hides its canvas while the player looks through a sight.
class NonADSItem : public Component {
  MEMBERS(NonADSItem);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Canvas>, canvas);

 private:
  void LateUpdate() override {
    // Without a local player the canvas is shown. Only the canvas is switched, which leaves this
    // component running to bring it back.
    canvas->SetEnabled(!Player::LocalPlayer || !SightInUse(*Player::LocalPlayer));
  }
};
COMPONENT(NonADSItem);
