/*
 * Runs the damage of addons that hurt by touch, along with their moving pieces, their sound and
 * the push back. The base class counts down in Update and calls Check, in which the claw feels
 * through a box and the saw sweeps a circle. Both find robots with ReachFor and pass them to Hurt,
 * which deals the blow and notes the time. That time then drives the sound and the snapping of the
 * pieces, so whatever bites has to set it.
 */
#include "weapons/melee/contact_damagers.h"

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/decal_manager.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "room/players.h"
#include "sound/sound_source.h"
#include "weapons/bullets/hit_reports.h"
#include "weapons/melee/melee.h"

COMPONENT(InCollisionDamager);
COMPONENT(RadiusDamage);

// A hitForce of 2000 changes the own robot's speed by .4 with each hit.
constexpr float RecoilPerForce = .4f / 2000;

// The anchor bears the name of the component's own type; without such a node, or without a shape,
// the addon's object serves.
static const SceneObject& AnchorOf(const Component& damager) {
  Visual* shape = damager.Object().Find<Visual>();
  const SceneObject* anchor = shape ? shape->Node(damager.Type().name) : nullptr;
  return anchor ? *anchor : damager.Object();
}

void ContactDamager::FirstFrame() {
  player = Object().FindAbove<Player>();
  // Where nothing is displayed the list stays empty, and MovePieces has nothing to turn.
  if (Visual* shape = Object().Find<Visual>(); shape && Display::IsOpen())
    for (const Visual* piece : shape->Unfold())
      pieces.push_back({piece->Object(), piece->Object().local.rotation});
}

void ContactDamager::Update() {
  // Comes before the test for life, so that the sound still fades out once the robot is dead.
  Grind();
  if (!player || !player->IsAlive()) return;
  MovePieces();
  // These hold back the damage but not the turning pieces, and the countdown stands still
  // meanwhile.
  if (!player->movedSinceSpawned || !player->MayAttack() || player->IsOnDisplay()) return;
  // What is left over counts towards the next check, or slow machines would do less damage.
  timeUntilCheck -= Clock::FrameTime();
  if (timeUntilCheck > 0) return;
  // With checks .1 apart, a countdown at -.02 goes on from .08. A frame of .25 seconds still gets
  // one check, and the debt beyond that is dropped.
  timeUntilCheck = std::max(0.f, timeUntilCheck + timeBetweenDamageChecks);
  Check();
}

void ContactDamager::MovePieces() {
  constexpr float BitesASecond = 3, CalmsWithin = .5f;
  timeTurned += Clock::FrameTime();
  // A quarter of a second after the last damage the pieces still snap at half their angle.
  const float fury = biting ? 1 : std::max(0.f, 1 - Clock::Since(timeLastDidDamage) / CalmsWithin);
  // The sine's size peaks three times a second, and is never negative, so the pieces don't open
  // beyond their rest.
  const float shut = bite * fury * std::fabs(std::sin(timeTurned * BitesASecond * 180 / DegreesPerRadian));
  for (const auto& [object, rest] : pieces) {
    // Pieces on either side of the middle turn opposite ways, and so close on each other.
    const float inward = object->local.position.x > 0 ? -shut : shut;
    // Worked out from the rest each time rather than added to the last rotation, so no error
    // builds up.
    object->local.rotation = Euler(spin * timeTurned + Up * inward) * rest;
  }
}

void ContactDamager::Grind() {
  const float volume = 1 - Clock::Since(timeLastDidDamage) / soundFadesFor;
  // The source is made at the first damage, so an addon that never touches anything has none.
  if (!audioSource && volume > 0) {
    audioSource = Object().Add<SoundSource>();
    audioSource->sound = Sound::Named("saw_grinding");
  }
  if (!audioSource) return;
  audioSource->volume = Clamp01(volume);
  audioSource->PlayWhile(volume > 0);
}

void ContactDamager::Hurt(const MeleeHit& hit, float damagePerSecond, float recoil) {
  timeLastDidDamage = Clock::Now();
  // One check's share: 50 a second with checks .1 apart gives 5.
  DealBlow(*player, weaponType, hit, damagePerSecond * timeBetweenDamageChecks, Object().Position());
  ThrowBack(hit.point, recoil);
}

void ContactDamager::ThrowBack(Vector3 from, float recoil) {
  if (!player->IsSimulatedHere()) return;
  const Vector3 back = Unit(Object().Position() - from);
  // The mass cancels out, so recoil is the change of speed itself, whatever the robot weighs.
  player->rigidbody->PushAt(back * (recoil * player->rigidbody->mass), from, PushKind::Impulse);
}

// A coarse test that spares rays: it adds the whole length of the robot's dimensions, and leaves
// it to the rays to tell who is really touched.
bool ContactDamager::IsNear(const Player& robot, Vector3 place, float reach) const {
  return &robot != player && robot.IsOnMap() &&
         Distance(robot.centerPosition, place) <= reach + Length(robot.dimensionsCached);
}

// Robots meet with their bumpers, which a claw stands out of: so it feels ahead from within its own hull.
// From on top of legs it reaches down, or it would only scratch antennas, and from a low hull up to those on
// legs, but not to who flies above.
void InCollisionDamager::Check() {
  constexpr float Thickness = .3f, RunUp = 1, MostRise = 1.6f;
  const SceneObject& box = AnchorOf(*this);
  for (const Player* robot : Players::All()) {
    if (robot->SameTeamAs(*player) || !IsNear(*robot, box.Position(), RunUp)) continue;
    for (const float side : {0.f, -.35f, .35f}) {
      const Vector3 from = box.ToWorld({side, 0, -.5f}) - box.Ahead() * RunUp;
      Vector3 way = box.ToWorld({side, 0, .5f}) - from;
      // The rise is at least 1.6, but ends at the middle of the robot. From a height of 1 to a
      // middle at 2 it is 1; from 4 to a middle at 1 it is -3, so downwards.
      way.y = std::min(std::max(way.y, MostRise), robot->centerPosition.y - from.y);
      if (const std::optional<MeleeHit> hit =
              ReachFor(*player, {from, Unit(way)}, Length(way) - Thickness, Thickness))
        return Hurt(*hit, damagePerSecond,
                    PlayerCustomizables::Get(weaponType).hitForce * .15f / player->rigidbody->mass);
    }
  }
}

void RadiusDamage::Check() {
  const SceneObject& hub = AnchorOf(*this);
  const Pose pose = hub.World();
  // The radius grows with the model: 1 on a hub scaled by 1.5 reaches 1.5.
  const float reach = radius * hub.WorldScale().x;
  bool isAnybodyNear = false;
  playersHit.clear();
  // Enemies are aimed at, so that none slips through between the rays of the circle. From on top of legs the
  // blades would pass over most hulls, too.
  for (const Player* robot : Players::All()) {
    if (!IsNear(*robot, pose.position, reach)) continue;
    isAnybodyNear = true;
    const Vector3 ahead = Unit(robot->centerPosition - pose.position);
    // The ray starts runUp behind the hub and is longer by as much, so it still ends at reach.
    if (!robot->SameTeamAs(*player)) Sweep({pose.position - ahead * runUp, ahead}, runUp + reach);
  }
  // Six checks lie 60 degrees apart. With nobody near they are cast only by saws that grind
  // scenery, too.
  for (int i = 0; (isAnybodyNear || collidesWithEnvironment) && i < checksInCircle; i++)
    Sweep({pose.position, pose.rotation * (About(Up, 360.f * i / checksInCircle) * Forward)}, reach);
}

void RadiusDamage::Sweep(const Ray& ray, float length) {
  const std::optional<MeleeHit> hit = ReachFor(*player, ray, length);
  if (!hit && collidesWithEnvironment) return GrindScenery(ray, length);
  // The aimed rays and those of the circle may meet the same robot; it is hurt once in a check.
  if (!hit || std::ranges::count(playersHit, hit->victim)) return;
  playersHit.push_back(hit->victim);
  const Weapon& weapon = PlayerCustomizables::Get(weaponType);
  Hurt(*hit, weapon.directHitDamage, weapon.hitForce * RecoilPerForce);
}

// Hardest on what it meets head-on; it wears itself out on that.
void RadiusDamage::GrindScenery(const Ray& ray, float length) {
  constexpr float WearShare = .1f;
  const std::optional<Hit> hit =
      CastRay(ray, length, {.layers = Layers::Mask({"Default"}), .skippedBody = player->rigidbody});
  // A part of a robot isn't scenery, even though the ray met it.
  if (!hit || PartOf(hit->collider)) return;
  timeLastDidDamage = Clock::Now();
  // 1 where the blade meets the surface head-on, .5 at 60 degrees from its normal, 0 where it
  // slides along.
  const float bite = std::abs(Dot(Unit(hit->point - Object().Position()), hit->normal));
  const Weapon& weapon = PlayerCustomizables::Get(weaponType);
  ThrowBack(hit->point, bite * weapon.hitForce * RecoilPerForce);
  // The own robot is victim and dealer at once, and the part hit is this addon. With a
  // directHitDamage of 50, a bite of .5 and checks .1 apart, a ray costs it .25.
  if (HitReports::ReportsHits(*player, weapon))
    HitReports::Send(
        *player, *player,
        {.weaponType = weaponType,
         .hitIndex = FirstAddonPart + Object().FindAbove<AddonOnVehicle>()->slotNumber,
         .worldHitPoint = hit->point,
         .explosiveOrHitDamage = bite * weapon.directHitDamage * WearShare * timeBetweenDamageChecks,
         .damageAroundPart = true});
  DecalManager::AddScratchDecal(*hit);
  constexpr float SeenFromAfar = 1.6f;
  ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Sparks, hit->point,
                                                    Along(hit->normal), {.scale = SeenFromAfar});
}
