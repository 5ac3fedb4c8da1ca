// A robot as the stages of moving see it, for the length of one frame or one physics step.
#pragma once
#include <optional>

#include "base/arithmetic.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"

constexpr float StickAtRest = 0.05f;  // a shorter stick asks for nothing
constexpr float StickToDescend = -0.25f;
constexpr float FlipSeconds = 0.85f;
constexpr float TakeOffSeconds = 0.2f;  // for this long after a jump the robot may still touch the ground
constexpr float UsualMass = 1900;       // kilograms, for which forces are given

struct DrivenRobot {
  static constexpr float SteepestSlope = 45;
  static bool IsComplete(const Player& player);  // has all that the constructor takes
  DrivenRobot(Player& player, float seconds);

  Player& player;
  SimpleCarController& car;
  RigidBody& body;
  const Movement& part;
  const Body& hull;
  const float seconds, now;

  float Since(float time) const { return now - time; }
  bool FliesOnWings() const { return player.flying && part.wings; }
  bool FliesOnRotor() const { return player.flying && part.helicopter; }
  bool IsFlipping() const { return !car.hasAnyGround && Since(player.timeLastFlipped) < FlipSeconds; }
  bool HasLostSteerContact() const;  // in the air for more than a hop
  // Reared up at a cliff, it comes down by its own weight once it isn't driven any more, or can't get
  // further. Brakes, grip and all that lines it up or stops it at walls would hold it there.
  bool FallsBack() const;
  float CruiseSpeed() const { return car.maxSpeed * player.movementSizeSpeed + part.maxSpeedAdd; }
  Vector3 LocalCentre() const;  // of the hull
  Vector3 Centre() const { return body.Exact() * LocalCentre(); }

  std::optional<Hit> CastAtScenery(const Ray& ray, float length) const;
  // Where the driver points, level with the robot: straight ahead while the stick is at rest.
  Vector3 StickDirection() const;
};

Rotation CameraRotation();
