// Single parts of a robot that break, and are whole again.
#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/random.h"
#include "locomotion/simple_car_controller.h"
#include "objects/scene.h"
#include "physics/rigid_body.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "player/player.h"
#include "room/players.h"

namespace {
constexpr float SelfDestructDelay = 5;

void ThrowOffCopy(const Player& player, const SceneObject& part) {
  constexpr float Speed = 10, Spin = 15, Lifetime = 10;
  const Visual* visual = part.FindAbove<Visual>();
  if (!visual) return;
  SceneObject& copy = Scenes::Active().Add(part.name);
  copy.MoveTo(visual->Object().World());
  copy.localScale = visual->Object().WorldScale();
  copy.Add<Visual>([&](Visual& shown) {
    shown.shape = visual->shape;
    shown.coat = player.figure->coat;
  });
  RigidBody& body = copy.Add<RigidBody>();
  body.SetVelocity(player.Velocity() + Chance().InSphere() * Speed);
  body.SetSpin(Chance().InSphere() * Spin);
  copy.Destroy(Lifetime);
}

void SetBroken(Player& player, PlayerPartCollider& part, bool isBroken) {
  part.destroyed = isBroken;
  if (const int wheel = part.partIndex - FirstWheelPart; wheel >= 0 && wheel < MostWheels)
    player.carController->wheelWorking[wheel] = !isBroken;
  if (isBroken) Effects::Play("Sparks", {part.Object().Position(), Along(Chance().InSphere())});
  if (part.partType == PartType::FallOff) {
    if (isBroken) ThrowOffCopy(player, part.Object());
    part.Object().Parent()->SetActive(!isBroken);
  }
  if (part.partIndex != CorePart) return;
  player.Cancel(&Player::SelfDestruct);
  if (!isBroken) return;
  player.timeCPUDestroyed = Clock::Now();
  if (player.IsSimulatedHere()) player.After(SelfDestructDelay, &Player::SelfDestruct);
}
}  // namespace

void Player::TakePartHealth(int partIndex, float partHealth) {
  constexpr float Tolerance = 0.1f;
  const auto found = playerPartColliders.find(partIndex);
  if (found == playerPartColliders.end() || !found->second) return;
  PlayerPartCollider& part = *found->second;
  // The master counts the damage itself, and takes nothing but a repair.
  if (!IsMasterClient() || std::fabs(partHealth - part.startHealth) < Tolerance)
    part.health = std::min(partHealth, part.startHealth);
  if (part.destroyed != (part.health <= 0)) SetBroken(*this, part, part.health <= 0);
}
