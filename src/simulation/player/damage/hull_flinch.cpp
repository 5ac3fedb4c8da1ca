// A hull rocks away from a hit. It is tilted only while the
// frame is drawn, so that aim and physics never notice.
#include "base/clock.h"
#include "base/easing.h"
#include "input/pilot.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/update_order.h"
#include "picture/display.h"
#include "robot/player.h"

class HullFlinch : public Component {
  MEMBERS(HullFlinch);
  static constexpr int order = UpdateOrder::Last;  // after all that looks at the robot
  FIELD(float, mostDegrees) = 10;
  FIELD(float, damageForMost) = 45;
  FIELD(float, seconds) = 0.35f;

 private:
  Ref<Player> player;
  Vector3 axis;
  std::optional<Rotation> rest;  // while it is tilted
  float degrees = 0, timeHit = 0;

  void Created() override {
    player = Object().Find<Player>();
    Display::drawingInterface.Subscribe(*this, [this] {
      if (rest) player->playerObjects->local.rotation = *std::exchange(rest, std::nullopt);
    });
    Player::gotHit.Subscribe(*this, [this](const RobotHit& blow) {
      if (&blow.victim == player && &blow.damager != player && blow.damage > 0) Flinch(blow);
    });
  }

  void Flinch(const RobotHit& blow) {
    const Vector3 way =
        Inverse(Object().WorldRotation()) * (Object().Position() - blow.damager.centerPosition);
    axis = Unit(Cross(Up, way));
    // By the root, or the many small hits of a quick gun would go unseen.
    degrees = std::max(Tilt(), mostDegrees * std::sqrt(Clamp01(blow.damage / damageForMost)));
    timeHit = Clock::Now();
  }

  // It swings back a little past its rest.
  float Tilt() const {
    constexpr float Swing = 270 / DegreesPerRadian;
    const float share = ShareOf(Clock::Since(timeHit), 0, seconds);
    return degrees * (1 - share) * (1 - share) * std::cos(share * Swing);
  }

  void LateUpdate() override {
    const bool isLookedThrough = player->isMine && (player->aiming || Pilot::Current().firstPersonMode);
    if (Clock::Since(timeHit) < seconds && axis != Vector3{} && Game::IsFrameDrawn() && !isLookedThrough)
      TiltForThisFrame();
  }

  void TiltForThisFrame() {
    Rotation& hull = player->playerObjects->local.rotation;
    if (!rest) rest = hull;
    hull = About(axis, Tilt()) * *rest;
  }
};
COMPONENT(HullFlinch);
