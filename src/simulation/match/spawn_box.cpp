/*
 * Lets a robot fall from the sky inside a box and sets it free on the ground. Drop puts the box
 * above the robot and ties the two together; Update then moves the box by its own reckoning and
 * has Carry take the robot along, until a ray meets the floor and Release ends it. If the robot
 * dies or vanishes on the way, the box goes as well.
 */
#include "match/spawn_box.h"

#include "base/clock.h"
#include "camera/camera_manager.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "robot/player.h"

COMPONENT(SpawnBox);

void SpawnBox::Drop(Player& player) {
  constexpr float Height = 150, FirstSpeed = 70, Clearance = 0.3f;
  // One box for each robot: an earlier one would go on carrying it.
  if (player.spawnBox) player.spawnBox->Object().Discard();
  const Vector3 foot = player.BaseOfWheelPosition(), size = player.dimensionsCached;
  SceneObject& object = Scenes::Active().Add("RobotCube");
  object.MoveTo({foot + Up * Height, player.Object().World().rotation});
  object.localScale = Vector3{1, 1, 1} * std::max({size.x, size.y, size.z});
  Visual::Place("RobotCube", object);

  SpawnBox& box = object.Add<SpawnBox>();
  box.player = player;
  box.speed = FirstSpeed;
  box.seatHeight = player.Object().Position().y - foot.y + Clearance;
  player.spawnBox = box;
  player.holdingBox = object;
  box.Carry();
}

void SpawnBox::Update() {
  constexpr float Gravity = 19.62f;
  if (!player || !player->IsAlive()) return Object().Discard();
  speed += Gravity * Clock::FrameTime();
  const float way = speed * Clock::FrameTime();
  const Pose pose = Object().World();
  // The ray is as long as this frame's way, so even a fast box can't skip through a floor between
  // two frames.
  const std::optional<Hit> floor = CastRay({pose.position, -Up}, way, {CameraManager::GeometryRaycastMask()});
  Object().MoveTo({floor ? floor->point : pose.position - Up * way, pose.rotation});
  Carry();
  if (floor) Release();
}

void SpawnBox::Carry() {
  const Pose pose = Object().World();
  player->rigidbody->Place({pose.position + Up * seatHeight, pose.rotation});
  // Stopped in each frame, or the body would build up a motion of its own against the box's.
  player->rigidbody->SetVelocity({});
  player->rigidbody->SetSpin({});
}

// It bursts, or it would stand in the robot's way out.
void SpawnBox::Release() {
  const Pose ground{Object().Position(), Along(Up, Forward)};
  ParticleSystemsManager::Show("GroundShockwave", ground, {}, {.instead = "landing_heavy"});
  ParticleSystemsManager::Show("Car_Shrapnel", ground);
  player->holdingBox = nullptr;
  Object().Discard();
}
