/*
 * Switches off the body's built-in gravity on creation and instead pushes the tuned gravity on it
 * at each physics step.
 */
#include "locomotion/robot_gravity.h"

#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(RobotGravity);

void RobotGravity::Created() {
  body = Object().Find<RigidBody>();
  body->hasGravity = false;
}

void RobotGravity::PhysicsStep() {
  body->Push(GameSettings::General().gravity, PushKind::Acceleration);
}
