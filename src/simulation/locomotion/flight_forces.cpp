// What keeps wings and rotors in the air. Which way they face is the rotation step's business.
#include "assembly/player_customization.h"
#include "base/easing.h"
#include "base/log.h"
#include "base/random.h"
#include "core/debug_values.h"
#include "locomotion/physics_step.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"
#include "tuning/wing_settings.h"

namespace {
float Gravity() {
  return Length(GameSettings::General().gravity);
}

// The threshold is drawn anew at each call, which spreads the casts of many robots over different
// steps. Fly does nothing at all in a step that isn't due.
bool IsDueToMeasure(const DrivenRobot& robot) {
  // Nobody asks how high a bot is that can't fly.
  if (robot.car.playerControlledByClient) return robot.player.isMine || robot.player.IsAircraft();
  return robot.Since(robot.car.timeLastCheckedHelicopter) > Chance().Real(0.3f, 0.4f) ||
         robot.player.IsLocalPlayerKiller();
}

void MeasureHeight(const DrivenRobot& robot) {
  constexpr float Reach = 9999, OverNothing = 50, SinkingRate = 5;
  SimpleCarController& car = robot.car;
  const std::optional<Hit> hit = robot.CastAtScenery({robot.Centre(), -Up}, Reach);
  // Without a hit, touching anything means height 0, and otherwise a fixed 50 stands in.
  const float height = hit ? hit->distance : car.hasAnyGround ? 0 : OverNothing;
  car.timeLastCheckedHelicopter = robot.now;
  const float before = std::exchange(robot.player.helicopterDistanceAboveGround, height);
  const float ceiling = GameSettings::Wings().maxFlyHeight;
  // The exchanged old height limits the message to the step that crosses the ceiling from below.
  if (robot.player.isMine && robot.FliesOnWings() && before < ceiling && height >= ceiling)
    Log::Info("distance: ", height);
  // The larger value wins, so a rise counts at once and a drop is eased in: from 10 to 40 it jumps
  // to 40, from 40 to 10 it sinks gradually. Passing over a tall roof thus doesn't make the robot
  // seem low right away.
  car.heliCurrentFlyHeightSmooth =
      std::max(height, Damp(car.heliCurrentFlyHeightSmooth, height, SinkingRate, robot.seconds));
}

void FlyOnWings(const DrivenRobot& robot) {
  constexpr float LiftAtCruise = 1.3f;  // times gravity
  const WingSettings& wings = GameSettings::Wings();
  SimpleCarController& car = robot.car;
  // The sign is dropped, so pulling back asks for thrust just as pushing does.
  const float throttle = std::fabs(car.RawInput().y) < StickAtRest ? 0 : std::fabs(car.ShapedInput().y);
  car.wingsTargetSpeedNormalized = Blend(wings.throttleWhenNoInputReceived, 1, Clamp01(throttle));

  const Rotation own = robot.body.Exact().rotation;
  const bool liftsStraightUp = (own * Forward).y > 0 || robot.Since(robot.player.timeLastFlipped) < 1;
  // Nose up, the lift is vertical and carries the weight from 1 / 1.3, about 77%, of cruising
  // speed. Diving, it follows the robot's own up and shrinks with it: at 60 degrees up.y is 0.5,
  // so at cruise 0.65 of gravity remains, half of that vertical.
  const Vector3 up = liftsStraightUp ? Up : own * Up;
  Vector3 lift = up * (Gravity() * LiftAtCruise * std::max(up.y, 0.f) *
                       Clamp01(Ratio(car.ForwardVelocity(), robot.CruiseSpeed())));
  // At the ceiling only the level part of a tilted lift is left.
  if (robot.player.helicopterDistanceAboveGround >= wings.maxFlyHeight) lift.y = 0;
  robot.body.Push(lift, PushKind::Acceleration);
}

// One physics step of a helicopter. The stick forward or sideways
// moves it, back lets it down, and at rest it holds its height.
class RotorStep {
 public:
  explicit RotorStep(const DrivenRobot& robot) : robot(robot) {}
  void Apply();

 private:
  const DrivenRobot& robot;
  const HeliSettings& heli = GameSettings::Heli();
  const float gravity = Gravity();
  const Vector2 stick = robot.car.RawInput();
  const bool isDescending = stick.y < StickToDescend, isMoving = !isDescending && Length(stick) > StickAtRest;
  // Members are initialised in the order they are declared. ThrustDirection reads robot, heli and
  // isDescending, and climbSpeed needs velocity and thrust, so these lines must keep their order.
  const Vector3 velocity = robot.body.Velocity(), thrust = ThrustDirection();
  const float climbSpeed = isDescending ? velocity.y : Dot(velocity, Blend(thrust, Up, 0.5f));
  // A slow robot also climbs and sinks slowly.
  const float agility = Clamp01(Ratio(robot.car.maxSpeed, heli.maxSpeedForFullVerticalVelocity));
  const float fastestClimb = agility * heli.maxUpVelocity;

  Vector3 ThrustDirection() const;
  float TopSpeed() const { return robot.player.playerCustomization->TopSpeed(robot.player.turboInUse); }
  float FadingTopSpeed() const;
  float Throw() const;
  float Power() const;
  bool IsLifted() const;
  // The answer stiffens with the fall, from gravity at no sinking speed to 90 at 20; at 10 it is
  // halfway between.
  float AgainstSinking() const { return Blend(gravity, 90, ShareOf(-velocity.y, 0, 20)); }
  float Lift() const;
  float UnderCeiling(float lift) const;
};

Vector3 RotorStep::ThrustDirection() const {
  const Rotation own = robot.body.Exact().rotation;
  const Vector3 angles = EulerOf(own);
  const Rotation heading = About(Up, angles.y);
  // Moving from 0 by at most the limit clamps the pitch on both sides: 5 plus an assist of 10
  // under a limit of 12 gives 12.
  const float pitch =
      Toward(0, NormalizeAngle(angles.x) + heli.xRotationMoveForwardAssistAngle, heli.xRotationMovementLimit);
  const Vector3 ahead = heading * Forward * (std::sin(pitch / DegreesPerRadian) * heli.forwardVelocityAdd);
  const Vector3 aside = heading * Right * (-std::sin(angles.z / DegreesPerRadian) * heli.sideVelocityAdd);
  if (!isDescending) return Unit(own * Up + ahead + aside);
  return Unit(-Up + ahead * heli.forwardVelocityDownMultiplier + aside * heli.sideVelocityDownMultiplier);
}

// What a turbo has given, maybe before the take-off, goes little by little, or its end would be a wall.
float RotorStep::FadingTopSpeed() const {
  constexpr float LossASecond = 12;
  float& top = robot.car.heliTopSpeed;
  // The stored top drops by 12 a second until it meets the present one: from 30 down to 20 takes
  // about 0.8 seconds. Fly feeds it the level speed while no rotor flies, so a run-up counts too.
  return top = std::max(TopSpeed(), top - LossASecond * robot.seconds);
}

// How much further an addon may just have taken it.
float RotorStep::Throw() const {
  constexpr float Strongest = 22, Seconds = 1.2f;
  // It starts at 22, is 11 after 0.6 seconds and gone after 1.2.
  return Strongest * (1 - ShareOf(robot.Since(robot.player.timeLastThrownAhead), 0, Seconds));
}

// Along the thrust, times gravity.
float RotorStep::Power() const {
  if (isDescending) {
    const float fastestSink = agility * heli.maxDownVelocity;
    // The result is multiplied by a thrust that points down. With fastestSink at -10, a climbSpeed
    // of -5 gives the full 4 downwards, and -12 gives 1 - 1.2 = -0.2, which turns into a brake
    // upwards.
    return heli.downForceMultiplier * (climbSpeed > fastestSink ? 4 : 1 - Ratio(climbSpeed, fastestSink));
  }
  if (!isMoving) return 0.95f;
  const float most = std::min(fastestClimb, std::max(TopSpeed(), 25.f));
  // Power fades evenly as the climb nears its limit: at half of it, half of upForceMultiplier is
  // left.
  return Clamp01(Ratio(most - climbSpeed, most)) * heli.upForceMultiplier;
}

// By a jump or a propeller, which its hold on its height would undo.
bool RotorStep::IsLifted() const {
  constexpr float Longest = 4;
  return robot.Since(robot.player.timeLastDidVerticalMovement) < Longest;
}

float RotorStep::Lift() const {
  const float weight = robot.player.weightAccelMult;
  if (isDescending) return UnderCeiling(Power() * thrust.y * gravity * weight + gravity);
  if (!isMoving) {
    // Called only for what it does to the store; its result is dropped.
    UnderCeiling(gravity);  // holding its height takes from the store too
    return velocity.y <= 0 ? AgainstSinking() : IsLifted() ? 0 : -30 * ShareOf(velocity.y, 0, 20);
  }
  const float reserve = Clamp01(agility * Ratio(fastestClimb - climbSpeed, heli.maxUpVelocity));
  // The reserve keeps some lift while there is climbing speed to spare, even where Power has
  // faded. Both shrink as the thrust tilts away from vertical.
  float lift = std::max(Power() * thrust.y, reserve * heli.upForceMultiplier * thrust.y) * gravity;
  if (velocity.y < 0) {
    lift *= heli.upForceMultiplierWhenMovingDown;
    if (lift < gravity) lift = AgainstSinking();
  }
  return UnderCeiling(lift * weight - gravity);
}

// High up it climbs on a store, which only refills further down.
float RotorStep::UnderCeiling(float lift) const {
  constexpr float ThinAir = 0.4f;
  float& store = robot.car.heliPreventFallForce;
  const float height = robot.car.heliCurrentFlyHeightSmooth;
  // From 40% of the greatest height a positive lift is replaced by what the store held before this
  // step. A store of 10 is empty after 5 seconds and takes 10 to refill.
  if (lift > 0 && height >= ThinAir * heli.maxFlyHeight)
    return std::exchange(store, Toward(store, 0, 2 * robot.seconds));
  // A lift of zero or less passes unchanged, and then the store refills anywhere below the
  // greatest height.
  if (height < heli.maxFlyHeight) store = Toward(store, gravity, robot.seconds);
  return lift;
}

void RotorStep::Apply() {
  const Vector3 level{velocity.x, 0, velocity.z};
  // Only the level speed is cut; the climb stays. The velocity member keeps the value from before
  // the cut, and the rest of the step reckons with that.
  if (const float fastest = FadingTopSpeed() + Throw(); Length(level) > fastest)
    robot.body.SetVelocity(Unit(level) * fastest + Up * velocity.y);

  const bool isOnGround = robot.car.hasAnyGround, isCaught = isMoving && velocity.y < 0;
  // On the ground nothing presses it down. With gravity 10 and multipliers of 1, the lift in the
  // air stays between -40 and 40.
  const float least = isOnGround ? 0 : (gravity - 50) * heli.downForceMultiplier;
  const float most = (gravity + 30) * (isCaught ? heli.upForceMultiplierWhenMovingDown : 1);
  Vector3 acceleration = Up * std::min(std::max(Lift(), least), most);
  if (robot.player.isMine) DebugValues::Current().heliUpForce = acceleration.y;
  // The square of the stick is compared, so this needs a length of about 0.22. A lighter touch
  // already changes the lift but doesn't yet push sideways.
  if (!isOnGround && Dot(stick, stick) >= 0.05f) {
    const float boost = robot.player.turboInUse ? robot.part.turboAccelerationMultiplier : 1;
    acceleration += OnPlane(thrust, Up) * (gravity * Power() * boost * robot.player.weightAccelMult);
  }
  // Past the fastest climb the whole push is left out, its level part included; a descent is
  // exempt.
  if (isDescending || climbSpeed < fastestClimb) robot.body.Push(acceleration, PushKind::Acceleration);

  // The wind rocks it most when it hovers and fades out towards speedForZeroWind.
  const float stillness = 1 - ShareOf(Length(velocity), 0, heli.speedForZeroWind);
  robot.body.Twist(heli.windAxis * (heli.GetNoiseThisFrame() * stillness), PushKind::Acceleration);
}
}  // namespace

void Fly(const DrivenRobot& robot) {
  if (!IsDueToMeasure(robot)) return;
  MeasureHeight(robot);
  // Set before the return, so rotors of robots steered elsewhere spin in SpinRotor as well.
  robot.car.fly = robot.player.flying;
  if (!robot.car.playerControlledByClient) return;
  if (robot.FliesOnWings()) FlyOnWings(robot);
  if (robot.FliesOnRotor())
    RotorStep(robot).Apply();
  else
    robot.car.heliTopSpeed = Length(OnPlane(robot.body.Velocity(), Up));
}

void SpinRotor(const DrivenRobot& robot) {
  constexpr float SpinUp = 5, SpinDown = 0.8f;
  float& speed = robot.car.helicopterBladeRotateSpeed;
  // The flag serves as a target of 1 or 0: full speed is reached in 0.2 seconds and lost in 1.25.
  speed = Toward(speed, robot.car.fly, robot.seconds * (robot.car.fly ? SpinUp : SpinDown));
}
