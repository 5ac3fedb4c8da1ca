/*
 * Binds a player's car controller, rigid body, movement part and hull into one set of references
 * and answers questions about contact, lean and steering from them. IsComplete has to hold before
 * the constructor runs, since that dereferences all four. The clock is read once at construction,
 * so each Since within a stage measures from the same moment.
 */
#include "locomotion/driven_robot.h"

#include "base/clock.h"
#include "camera/aim_ray.h"
#include "core/frame_context.h"
#include "objects/layers.h"
#include "objects/per_game.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
struct SceneryLayers {
  LayerMask mask = Layers::Mask({"Default"});
};
}  // namespace

bool DrivenRobot::IsComplete(const Player& player) {
  return player.carController && player.rigidbody && player.movement && player.body;
}

DrivenRobot::DrivenRobot(Player& player, float seconds)
    : player(player),
      car(*player.carController),
      body(*player.rigidbody),
      part(*player.movement),
      hull(*player.body),
      seconds(seconds),
      now(Clock::Now()) {}

bool DrivenRobot::HasLostSteerContact() const {
  return !car.hasAnyGround && !player.flying &&
         Since(car.timeLastHadAnyGround) > GameSettings::General().timeToHaveSteerControlSinceUngrounded;
}

bool DrivenRobot::FallsBack() const {
  // A pushed stick counts as driving only if the car hasn't hung within the last second, so a
  // stuck robot comes down even at full stick. Leaning 30 degrees on an equal slope passes both
  // tests; the same lean over level ground is 30 > 15 and falls back.
  constexpr float MostLeanOnGround = 15, SlipSeconds = 1;
  const bool isDriven =
      std::fabs(car.inputLastFrame.y) > StickAtRest && Since(car.timeLastHung) > SlipSeconds;
  if (!car.hasAnyGround || player.flying || isDriven) return false;
  const Vector3 up = body.Exact().rotation * Up;
  return Angle(up, Up) > SteepestSlope || Angle(up, car.shallowestGroundAngle) > MostLeanOnGround;
}

Vector3 DrivenRobot::LocalCentre() const {
  return player.bodyCenter ? player.Object().ToLocal(player.bodyCenter->Position()) : car.centerOfMass;
}

std::optional<Hit> DrivenRobot::CastAtScenery(const Ray& ray, float length) const {
  return CastRay(ray, length, {.layers = PerGame<SceneryLayers>().mask, .skippedBody = &body});
}

Vector3 DrivenRobot::StickDirection() const {
  const Rotation own = body.Exact().rotation;
  Vector2 stick = player.isMine ? car.RawInput() : car.forcedInput;
  // A resting stick becomes full forward, so the result has a direction even without input.
  if (Length(stick) <= StickAtRest) stick = {0, 1};
  return Unit(OnPlane((player.isMine ? CameraRotation() : own) * Vector3{stick.x, 0, stick.y}, own * Up));
}

Rotation CameraRotation() {
  // Along the crosshair: the camera's own axis points below it, and would fly wings into the ground.
  const FrameContext& frame = FrameContext::Current();
  return frame.cameraPose.rotation * Euler(AngleOffsetFromScreenCenter(frame.fieldOfView));
}
