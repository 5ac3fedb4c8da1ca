/*
 * Moves, turns, resizes, swaps or spawns effects for the objects that carry these components. They
 * share no state: each works on its own object, some from a frame hook and some when their
 * operation is called. BulletSpawner alone runs on a timetable, and passes what it spawns to
 * ParticleSystemsManager or to Bullet.
 */
#include "effects/placed_effects.h"

#include "base/clock.h"
#include "base/random.h"
#include "camera/camera_manager.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/screen_state.h"
#include "effects/particle_systems_manager.h"
#include "effects/skidmarks.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "weapons/bullets/bullet.h"
#include "weapons/guns/gun_shot.h"

COMPONENT(MoveAndRotateToGround);
COMPONENT(ParticleInheritThenExit);
COMPONENT(RandomScaleOnEnable);
COMPONENT(TransformSlack);
COMPONENT(ScaleChangeMesh);
COMPONENT(BulletSpawner);

static float Within(Vector2 range) {
  return Chance().Real(range.x, range.y);
}

void MoveAndRotateToGround::FirstFrame() {
  if (movesAtOnce) MoveToGround();
}

void MoveAndRotateToGround::MoveToGround() {
  const Vector3 start = startPos ? startPos->Position() : Object().Position();
  const std::optional<Hit> hit =
      CastRay({start, -Up}, maxRaycastDistance, {CameraManager::GeometryRaycastMask()});
  Particles* particles = Object().Find<Particles>();
  // This comes before the return, so that a miss switches the particles off and a later call that
  // finds ground switches them on again.
  if (particles) particles->SetEnabled(hit.has_value());  // what lies on the ground doesn't hang in the air
  if (!hit) return Object().MoveTo(start);
  Object().MoveTo({hit->point, Along(hit->normal, Forward)});
  if (colorParticles && particles)
    particles->groundTint = Skidmarks::GetGroundTypeFromHit(hit->point, *hit->collider).dust;
}

void ParticleInheritThenExit::Unparent() {
  constexpr float LongestEffect = 5;
  Scenes::Move(Object(), *Object().InScene());
  // The five seconds count from here, so with the default delay the object lives 5.1 seconds after
  // StartDelay.
  Object().Destroy(LongestEffect);  // nobody else would
}

void RandomScaleOnEnable::Enabled() {
  Object().localScale = {Within(randomScaleX), Within(randomScaleY), Within(randomScaleZ)};
}

void TransformSlack::LateUpdate() {
  // Both sets of angles are read before the move, which changes them. The world's roll is then set
  // to 0, and of the local angles that result only z is kept; x and y go back to what they were.
  const Vector3 own = EulerOf(Object().local.rotation), world = EulerOf(Object().WorldRotation());
  Object().MoveTo({Object().Position(), Euler({world.x, world.y, 0})});
  Object().local.rotation = Euler({own.x, own.y, EulerOf(Object().local.rotation).z});
}

void ScaleChangeMesh::UpdateMesh() {
  constexpr float LeastChange = .5f;
  const Vector3 scale = scaleForReference->localScale;
  const float ratio = scale.z / scale.x;
  // The comparison is with the last ratio that was accepted, not with the last call's, so slow
  // growth adds up. After a ratio of 3 one of 3.4 changes nothing, while 3.6 picks again: among
  // meshes for 1 and 4 it takes the one for 4. An empty list leaves the shape alone.
  if (std::fabs(ratio - lastScaleChecked) <= LeastChange) return;
  lastScaleChecked = ratio;
  const auto nearest = std::ranges::min_element(
      meshScales, {}, [&](const MeshScale& one) { return std::fabs(one.scale - ratio); });
  if (nearest != meshScales.end()) Object().Find<Visual>()->shape = nearest->mesh;
}

void BulletSpawner::Update() {
  if (ScreenState::Current().garageVisible || Clock::Now() < nextBurstTime) return;
  // A burst that is over, or was missed behind an open garage, leads to a new plan instead of a
  // shot. At 10 seconds, a delay of 4 and a length of 1 give a burst from 14 to 15.
  if (Clock::Now() >= nextBurstEndTime) {
    nextBurstTime = Clock::Now() + Within(delayBetweenBurstsMinMax);
    nextBurstEndTime = nextBurstTime + Within(burstTimeMinMax);
    return;
  }
  const float rate = spawnParticles ? particleRPM : PlayerCustomizables::Get(typeOfWeapon).RPM;
  // Shots per minute become seconds between shots: 600 gives 0.1, and the default particleRPM of
  // 10 gives 6, so that a default burst of at most 1.5 seconds shows one effect. The floor of 1
  // keeps a rate of 0 from dividing by zero.
  if (Clock::Since(timeLastShot) < 60 / std::max(1.f, rate)) return;
  timeLastShot = Clock::Now();
  Spawn();
}

void BulletSpawner::Spawn() {
  const Pose pose = Object().World();
  if (spawnParticles)
    ParticleSystemsManager::ShowParticleSystemAtPoint(
        particleSystemType, pose.position, {}, {.scale = Object().WorldScale().x, .variant = particleVariant},
        {.volume = 0});
  else if (player)
    SpawnShot(pose);
}

// Not from a gun, whose flash and sound would be the robot's own.
void BulletSpawner::SpawnShot(const Pose& muzzle) const {
  constexpr int Seeds = 1000;
  const Weapon& weapon = PlayerCustomizables::Get(typeOfWeapon);
  const GunShot shot{.firePosition = muzzle.position,
                     .muzzleForward = muzzle.rotation * Forward,
                     .weaponType = typeOfWeapon,
                     .randomSeed = Chance().Whole(0, Seeds),
                     .spread = spread};
  // All rounds of one shot come from the same seed and spread; the loop runs until the spray has
  // no more.
  Spray spray(weapon, shot);
  while (const std::optional<Spray::Round> round = spray.Next())
    Bullet::Fire({*player, typeOfWeapon, shot.firePosition, round->direction * ProjectileSpeed(weapon)});
}
