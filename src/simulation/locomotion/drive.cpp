// How the change of speed reaches the body: through the wheels that touch, or along the plane of flight.
#include "base/easing.h"
#include "locomotion/rotation_step.h"
#include "physics/wheel.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/wheel_settings.h"
#include "tuning/wing_settings.h"

namespace {
float WorldRadius(const SprungWheel& wheel) {
  return wheel.radius * wheel.Object().WorldScale().y;
}

// A robot that stands level may have a kerb before its wheels.
float RiseUnderWheels(const RotationStep& step, float way) {
  // Wheels that point downward count as zero instead of cancelling others. With four grounded, two
  // of them at 0.3, the rise is 0.6 / 4 = 0.15.
  float sum = 0;
  for (const SprungWheel* wheel : step.car.wheels)
    if (const WheelContact* contact = wheel->Touched()) sum += std::max(0.f, contact->forward.y * way);
  return sum / std::max(1, step.car.wheelsGrounded);
}

// Uphill the drive also makes good what gravity takes along the slope.
float UphillHelp(const RotationStep& step, const SpeedChange& change) {
  const WheelSettings& wheels = GameSettings::Wheels();
  const float way = SignOf(change.Amount());
  // The larger of the body's slope and the wheels' rise counts; way turns both round in reverse,
  // so that backing up a hill is helped as well.
  const float rise = Clamp01(std::max((step.rotation * Forward).y * way, RiseUnderWheels(step, way)));
  // Braking gets no help, as the change then runs against the acceleration, and neither does
  // pushing against a wall.
  if (change.Amount() * change.acceleration <= 0 || step.car.hittingWallLastFrame) return 0;
  const Curve& help = step.part.tracks ? wheels.gravityHelpVsAngleTracks : wheels.gravityHelpVsAngle;
  // A rise of 0.5 is a slope of 30 degrees, at which the curve is read; where it gives 1, half of
  // gravity's pull over this step is made good.
  return way * rise * help.At(std::asin(rise) * DegreesPerRadian) * -GameSettings::General().gravity.y *
         step.seconds;
}

bool CanPush(const RotationStep& step, const WheelContact& contact, bool isDownhill) {
  constexpr float SteepestToClimb = 85;
  // Downhill the limit of 85 degrees is waived, but the ground must still lie near enough to the
  // robot's own floor.
  return (isDownhill || Angle(contact.normal, Up) <= SteepestToClimb) &&
         Angle(contact.normal, step.rotation * Up) <=
             GameSettings::Wheels().wheelForceMaxAngleBetweenVehicleAndGround;
}

// The lower the point, the more the body squats and dives.
Vector3 PushPoint(const RotationStep& step, int index) {
  const SprungWheel& wheel = *step.car.wheels[index];
  // The wheel must touch, which PushAtWheels checks before it asks for the point.
  const Vector3 contact = wheel.Touched()->point, local = Inverse(step.body.Exact()) * contact;
  // With a setting of 0.5, a contact 1 to the right moves by -2 * 1 * 0.5 = -1, just onto the
  // middle line. More would carry it across to the other side.
  const float inward = -2 * local.x * GameSettings::General().wheelForceMoveToCenter;
  const float lift =
      Blend(WorldRadius(wheel) * step.part.wheelForceMoveUpPercentage, step.car.localCenterOfMass.y - local.y,
            Clamp01(GameSettings::Wheels().lerpWheelForceToCenterOfMass));
  return contact + step.rotation * Vector3{inward, lift, 0};
}

void PushAtWheels(const RotationStep& step, const SpeedChange& change) {
  const SimpleCarController& car = step.car;
  if (!car.hasAnyGround || change.Amount() == 0) return;
  const float steepness = Ratio(change.climb, step.part.groundHighAngle);
  // A change of 8 gives each of four wheels 2. A single wheel gets 4, so the robot has only half
  // the drive, while six wheels still get 2 each. The curve for steep ground then scales this
  // share.
  const float perWheel = change.Amount() / std::clamp(car.wheelsGrounded, 2, 4) *
                             GameSettings::General().accelVsMaxAngleMult.At(steepness) +
                         UphillHelp(step, change) / car.wheelsGrounded;
  const Vector3 ahead = step.rotation * Forward,
                steered = step.rotation * (About(Up, car.steerValue) * Forward);
  const bool isDownhill = ahead.y * change.Amount() < 0;
  // Only the front axle pushes where it is steered; the wheels behind it push straight ahead.
  for (int i = 0; i < std::ssize(car.wheels); i++)
    if (const WheelContact* contact = car.wheels[i]->Touched();
        contact && CanPush(step, *contact, isDownhill))
      step.body.PushAt((i < 2 ? steered : ahead) * perWheel, PushPoint(step, i), PushKind::VelocityChange);
}

void SetFlyingVelocity(const RotationStep& step, const SpeedChange& change) {
  const SimpleCarController& car = step.car;
  const Vector3 planeUp = car.hasAnyGround ? car.shallowestGroundAngle : step.wanted * Up;
  Vector3 ahead = Cross(step.rotation * Right, planeUp);
  // Above the greatest height, wings lose the upward part of their heading but can still dive.
  if (step.part.wings && step.player.helicopterDistanceAboveGround > GameSettings::Wings().maxFlyHeight)
    ahead.y = std::min(ahead.y, 0.f);
  const Vector3 added = ahead * change.Amount();
  // This takes the present speed off the wanted heading and puts the target speed on the actual
  // one, so the motion turns with the robot. A share of 0 only adds speed along the nose.
  const Vector3 redirected = ahead * change.target - Cross(step.wanted * Right, planeUp) * change.current;
  step.body.SetVelocity(step.body.Velocity() +
                        Blend(added, redirected, Clamp01(car.adjustVelocityOnGroundPercentage)));
}

bool FacesWall(const RotationStep& step, int index, float way) {
  const WheelSettings& wheels = GameSettings::Wheels();
  const float radius = WorldRadius(*step.car.wheels[index]);
  const Vector3 place = step.car.WheelPlace(index) + Up * (radius * wheels.wallHitWheelRadiusUp);
  const Pose pose = step.body.Exact();
  const std::optional<Hit> hit =
      step.CastAtScenery({pose * Vector3{place.x, place.y, 0}, pose.rotation * Forward * way},
                         std::fabs(place.z) + radius / 2 + wheels.wallHitForwardCheck);
  return hit && (Angle(hit->normal, Up) > wheels.wallAngle ||
                 Angle(hit->normal, step.rotation * Up) > wheels.wallMaxAngleBetweenVehicleAndGround);
}
}  // namespace

void ApplyDrive(const RotationStep& step, const SpeedChange& change) {
  constexpr float HandBrakeDeceleration = 5;
  if (step.player.flying)
    SetFlyingVelocity(step, change);
  else
    PushAtWheels(step, change);
  // In flight the hand brake works only on the ground, and not at all with wings.
  const bool canBrake = !step.player.flying || (step.car.hasAnyGround && !step.part.wings);
  if (step.player.handBraking && canBrake)
    step.body.SetVelocity(
        Toward(step.body.Velocity(), {}, step.seconds * step.car.brakeIntensity * HandBrakeDeceleration));
}

void StopAtWall(const RotationStep& step, const SpeedChange& change) {
  constexpr float RiseSeconds = 1;
  const float way = SignOf(change.acceleration);
  // Forward the front axle leads, wheels 0 and 1; in reverse it is wheels 2 and 3.
  const int leadingLeft = way > 0 ? 0 : 2;
  step.car.hittingWallLastFrame =
      step.player.isMine && (FacesWall(step, leadingLeft, way) || FacesWall(step, leadingLeft + 1, way));
  // It shall not climb the wall, but may jump and fly up along it.
  const bool rises = step.player.flying || step.Since(step.player.timeLastDidVerticalMovement) < RiseSeconds;
  if (!step.car.hittingWallLastFrame || rises) return;
  const Vector3 velocity = step.body.Velocity();
  step.body.SetVelocity({velocity.x, std::min(velocity.y, 0.f), velocity.z});
  // Only the spin about the sideways axis is removed, so the nose does not rear up at the wall
  // while the robot can still turn away.
  step.body.SetSpin(OnPlane(step.body.Spin(), step.rotation * Right));
}
