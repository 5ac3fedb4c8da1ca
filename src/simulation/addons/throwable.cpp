/*
 * Flies a grenade from Throw to Explode. Throw has to come first, since it finds the rigid body
 * that PhysicsStep and TouchBegan use, and it lights the fuse. A flash grenade swaps that fuse for
 * a short one when it first touches something. Its burst then blinds the local player according to
 * distance and line of sight.
 */
#include "addons/throwable.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "camera/dazzle.h"
#include "core/frame_context.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "physics/world.h"
#include "robot/player.h"

COMPONENT(Throwable);

void Throwable::Throw(Player& by, Vector3 position, Vector3 velocity) {
  constexpr float FlashFuse = 2.5f, UsualFuse = 3;
  thrower = by;
  rigidbody = Object().Find<RigidBody>();
  rigidbody->Place({position});
  rigidbody->SetVelocity(velocity);
  rigidbody->SetSpin(Along(velocity) * Right);
  // It may start inside its thrower's robot and would bounce off it. Inactive colliders are
  // included, since they may be switched on during the flight.
  for (Collider* own : by.Object().AllBelow<Collider>(Which::InactiveToo))
    Object().Find<Collider>()->Ignore(*own);
  After(IsFlash() ? FlashFuse : UsualFuse, &Throwable::Explode);
}

void Throwable::PhysicsStep() {
  // The physics world already applies gravity once, so only the rest is added: with a multiplier
  // of 2, once more.
  rigidbody->Push(World::gravity * (GravityMultiplier - 1), PushKind::Acceleration);
}

// What is meant to blind goes off soon after it has landed. The rest bounces until its fuse is burnt.
void Throwable::TouchBegan(const Contact&) {
  constexpr float AfterImpact = .5f;
  rigidbody->SetVelocity(rigidbody->Velocity() / 2);
  // Only the first touch sets the new fuse, or each bounce would put the burst off again.
  if (!IsFlash() || std::exchange(toExplodeFromImpact, true)) return;
  // The old fuse would still be running. A landing after 1 second now bursts at 1.5 instead of
  // 2.5, and one after 2.4 seconds at 2.9.
  Cancel(&Throwable::Explode);
  After(AfterImpact, &Throwable::Explode);
}

void Throwable::Explode() {
  const Vector3 place = Object().Position();
  const std::optional<Hit> ground =
      CastRay({place, -Up}, 1, {.layers = CameraManager::GeometryRaycastMask()});
  ParticleSystemsManager::ShowParticleSystemAtPoint(explosionParticle, place,
                                                    Along(ground ? ground->normal : Up, Forward));
  if (IsFlash()) Dazzle();
  Object().Destroy();
}

// The thrower should have looked away, too.
void Throwable::Dazzle() const {
  constexpr float Reach = 200, Longest = 5, SparedAfterSpawn = 4, Shake = 500;
  const Player* eyes = Player::LocalPlayer;
  if (!eyes || !eyes->IsAlive() || !thrower) return;
  if ((thrower != eyes && eyes->SameTeamAs(*thrower)) ||
      Clock::Since(eyes->timeLastRespawned) <= SparedAfterSpawn)
    return;
  const Pose& view = FrameContext::Current().cameraPose;
  const Vector3 place = Object().Position(), way = place - view.position;
  const float facing = Dot(Unit(way), view.rotation * Forward);
  // Nothing happens where the burst is beside or behind the camera, or the map hides it.
  if (facing <= 0 ||
      CastRay({view.position, way}, Length(way), {.layers = CameraManager::GeometryRaycastMask()}))
    return;
  // A burst 50 away in the middle of the view gives (1 - .25) * 1 * 5 = 3.75; at 60 degrees off,
  // half of that.
  Dazzle::Current().Flash((1 - Clamp01(Length(way) / Reach)) * facing * Longest);
  CarSmoothFollow::JoltView({.position = place, .power = Shake, .isWave = true});
}
