/*
 * Takes a shot from firing to its end and hands what it met to HandleHit. Fire draws an idle
 * bullet or places a new one, and Begin resets it and, for an instant weapon, settles the hit at
 * once. From the next frame on, Update steers a bullet that has a target, moves it through Fly
 * and, once it is over, waits for its trail to fade before shelving it for reuse. In Fly and
 * KillBullet, End has to run before HandleHit, because it clears live, which guards against a
 * second end.
 */
#include "weapons/bullets/bullet.h"

#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/random.h"
#include "camera/camera_manager.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "picture/display.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gun_settings.h"
#include "weapons/bullets/bullet_look.h"
#include "weapons/bullets/bullet_pass_effect.h"
#include "weapons/bullets/guided_shots.h"
#include "weapons/bullets/hit_reports.h"

COMPONENT(Bullet);

namespace {
constexpr float HitscanReach = 4000, FarthestFlight = 2500;
constexpr float JoinsItsWayAfter = 40;  // metres

// By weapon, and own ones apart, so that a bullet looks right already.
struct IdleBullets {
  std::map<std::pair<WeaponType, bool>, std::vector<Ref<Bullet>>> bullets;
};

// Explosive shots in the air whose hits another machine reports. The master's word ends guided ones.
struct Copies {
  std::vector<Ref<Bullet>> bullets;
};
}  // namespace

// There are as many as were once in the air together: taking one that still flies would lose its hit.
Bullet& Bullet::Take(const Shot& shot) {
  // The key matches the one under which Update shelves a bullet. Entries that have become null are
  // popped and passed over.
  std::vector<Ref<Bullet>>& idle = PerGame<IdleBullets>().bullets[{shot.weaponType, shot.owner.isMine}];
  while (!idle.empty()) {
    Bullet* bullet = idle.back();
    idle.pop_back();
    if (bullet) return *bullet;
  }
  return *Assets::Find<Template>("bullet")->Place({}).Find<Bullet>();
}

Bullet& Bullet::Fire(const Shot& shot) {
  Bullet& bullet = Take(shot);
  bullet.Begin(shot);
  return bullet;
}

int Bullet::RandomShotID() {
  return Chance().Whole(100, 10000000);
}

void Bullet::Begin(const Shot& shot) {
  owner = shot.owner;
  weapon = &PlayerCustomizables::Get(shot.weaponType);
  shotID = shot.shotID;
  guidedBulletID = -1;
  wasListed = false;
  targetPlayer = nullptr;
  hitscanHit.reset();
  frameFired = Clock::FrameNumber();
  // With 0 here, a bullet that ends without a look is shelved at its next Update.
  timeToRecycle = 0;
  isOwn = owner->isMine;
  SetEnabled(true);
  // Peers send these numbers.
  live = IsFinite(shot.startPoint) && IsFinite(shot.velocity) && IsFinite(shot.startingGunVelocity);
  // Owner, weapon and isOwn are set by now, and Update needs them to shelve the rejected bullet in
  // the next frame. It has not entered the guided shots or the copies.
  if (!live) return;

  startPoint = shot.startPoint;
  flight = Ballistics::Launch(startPoint, shot.velocity, shot.startingGunVelocity);
  lifetime = LifetimeOfShot(*weapon, owner->isMine);
  visualOffset = correction = {};
  GuidedShots::Current().Enter(*this);
  if (weapon->explosive && !weapon->UsesGuidedBullets() && !owner->IsSimulatedHere())
    PerGame<Copies>().bullets.push_back(*this);
  canPlayWhizSound = !owner->IsOnDisplay();
  if (!look && Display::IsOpen()) look = Object().Add<BulletLook>();
  Place();
  if (look) look->Begin(shot, *weapon);

  // An instant weapon settles its hit here, along a ray of 4000 metres. The flight that follows
  // doesn't call HandleHit again.
  if (!weapon->hitscanInstantRaycast) return;
  hitscanHit = FindHit(startPoint, startPoint + Unit(shot.velocity) * HitscanReach);
  if (hitscanHit) HandleHit(*hitscanHit);
}

void Bullet::SetPositionAndVelocity(Vector3 position, Vector3 velocity, bool setAsStartPoint) {
  if (!live || !IsFinite(position) || !IsFinite(velocity)) return;
  flight.position = position;
  flight.velocity = velocity;
  // Distance flown, the fading of the visual offset and the start point sent with a hit are all
  // measured from startPoint, so a mere correction must leave it alone.
  if (setAsStartPoint) startPoint = position;
  Place();
  if (look && setAsStartPoint) look->RestartTrail();
}

void Bullet::SetVisualOffset(Vector3 offset) {
  visualOffset = offset;
  Place();
  if (look) look->RestartTrail();
}

void Bullet::CatchFire() {
  if (look) look->CatchFire();
}

void Bullet::KillBullet() {
  // End clears live before the hit is handled, so a second call during that returns here.
  if (!live) return;
  End();
  // Without a collider this counts as going off in the air, with Up for a normal. An instant shot
  // has had its hit in Begin.
  if (owner && !weapon->hitscanInstantRaycast) HandleHit({nullptr, flight.position, Up, 0});
}

void Bullet::EndCopy(const Player& owner, int shotID, Vector3 place) {
  const auto& copies = PerGame<Copies>().bullets;
  const auto copy = std::ranges::find_if(
      copies, [&](const Bullet* one) { return one && one->owner == &owner && one->shotID == shotID; });
  if (copy == copies.end()) return;
  // The reference is taken first, because KillBullet ends in erasing this entry from the very list
  // that was searched.
  Bullet& bullet = **copy;
  bullet.SetPositionAndVelocity(place, bullet.flight.velocity, false);
  bullet.KillBullet();
}

void Bullet::Update() {
  if (Clock::FrameNumber() == frameFired) return;
  // Steer may kill the bullet, so live is asked again before it flies.
  if (live && owner && targetPlayer) Steer();
  if (live) return Fly();
  if (Clock::Now() < timeToRecycle) return;
  if (look) look->Hide();
  SetEnabled(false);
  // isOwn was kept from Begin, so the bullet returns to the right shelf even when its owner is
  // gone.
  PerGame<IdleBullets>().bullets[{weapon->weaponType(), isOwn}].push_back(this);
}

void Bullet::Fly() {
  if (!owner) return End();
  const Vector3 from = flight.position;
  // The last step is cut to what is left of the lifetime: at an age of 2.99 of 3 seconds, a frame
  // of .02 advances by .01. Running out of time ends the shot without a hit, and so without a
  // blast.
  const bool isLastStep = lifetime - flight.age <= Clock::FrameTime();
  flight.Advance(*weapon, isLastStep ? lifetime - flight.age : Clock::FrameTime());

  std::optional<Hit> hit;
  if (!weapon->hitscanInstantRaycast) {
    hit = FindHit(from, flight.position);
    // The fuse is searched no further than the hit, so an enemy whose reach begins behind a wall
    // doesn't set the shot off.
    if (const std::optional<Hit> fuse = FindFuse(from, hit ? hit->point : flight.position)) hit = fuse;
  } else if (hitscanHit && Distance(startPoint, flight.position) >= Distance(startPoint, hitscanHit->point)) {
    hit = hitscanHit;
  }
  if (hit) {
    flight.position = hit->point;
    // Whatever was drawn aside is dropped, so that the shot is seen to end where it hit.
    visualOffset = correction = {};
  }
  WhizPast(from, flight.position);
  if (look) BulletPassEffect::MarkPassing(*this, from, flight.position);
  Place();
  const float flown = Distance(startPoint, flight.position);
  if (look) look->Fly(flown);
  if (hit || isLastStep || flown > FarthestFlight) End();
  if (hit && !weapon->hitscanInstantRaycast) HandleHit(*hit);
}

std::optional<Hit> Bullet::FindHit(Vector3 from, Vector3 to) const {
  constexpr float FastestRobot = 50;
  if (from == to) return {};
  const Vector3 way = Unit(to - from);
  CastFilter filter{.layers = CameraManager::OnlyPlayerRaycastMask(),
                    .skippedBody = owner->rigidbody,
                    .accepts = [this](const Collider& collider) { return IsStoppedBy(collider); }};
  // A robot that drives at it may be around its last place by now, and a cast passes over what it starts in.
  // No wall does, and one that a missile has turned away from may stand right behind it.
  const float mostMet = FastestRobot * (Clock::FrameTime() + Clock::StepTime());
  // With a frame and a step of .02 seconds each, the look back is 50 * .04 = 2 metres. It stops at
  // the start point, so nothing behind the muzzle is met.
  const float back = std::min(mostMet, Distance(startPoint, from));
  if (const std::optional<Hit> met = CastRay({from - way * back, way}, back, filter)) return met;

  filter.layers = ShotLayers();
  const bool isThick = owner->isMine && weapon->rayThickness > 0 && !weapon->hitscanInstantRaycast &&
                       GameSettings::Guns().useSphereCasts;
  return isThick ? CastSphere({from, way}, weapon->rayThickness, Distance(from, to), filter)
                 : CastRay({from, way}, Distance(from, to), filter);
}

bool Bullet::IsStoppedBy(const Collider& collider) const {
  const PlayerPartCollider* part = PartOf(&collider);
  if (!part) return true;
  // The shooter's own parts let the shot through. Team-mates do stop a flying one, while the test
  // below lets an instant one pass.
  if (part->player.Get() == owner.Get() || part->partType == PartType::ShootThrough) return false;
  // Another machine's instant shot hits whom that machine says, which may differ from what is seen here.
  return !weapon->hitscanInstantRaycast ||
         (!part->player->SameTeamAs(*owner) && HitReports::ReportsHits(*owner, *weapon));
}

// It goes off where it comes within reach of an enemy, whatever the length of the frame.
std::optional<Hit> Bullet::FindFuse(Vector3 from, Vector3 to) const {
  if (weapon->explodeDistanceWhenCloseToVehicle <= 0) return {};
  // For a shot simulated elsewhere the reach grows with the robot's speed: 20 metres a second and
  // a delay of .1 turn a reach of 6 into 8.
  const float lag = owner->IsSimulatedHere() ? 0 : GameSettings::General().explodeDistanceNetworkDelay;
  const Ray way{from, Unit(to - from)};
  std::optional<Hit> first;
  for (const Player* robot : Players::All()) {
    if (robot == owner || !robot->IsOnMap() || robot->SameTeamAs(*owner)) continue;
    if ((weapon->onlyExplodeNearAirTargets && !robot->flying) || GuidedShots::IsDazzled(*robot)) continue;
    const float reach = weapon->explodeDistanceWhenCloseToVehicle + Length(robot->Velocity()) * lag;
    const Vector3 middle = robot->centerPosition;
    if (Distance(PointDistanceOnLine(from, to, middle), middle) > reach) continue;
    const float abreast = Dot(middle - from, way.direction), aside = Distance(way.At(abreast), middle);
    // This is where the path enters the sphere of that reach around the robot. With a reach of 5,
    // a middle 20 ahead and 3 aside, it is 20 - sqrt(25 - 9) = 16. A path that starts inside gives
    // 0.
    const float entry = std::max(0.f, abreast - std::sqrt(std::max(0.f, reach * reach - aside * aside)));
    if (!first || entry < first->distance) first = Hit{nullptr, way.At(entry), Up, entry};
  }
  return first;
}

void Bullet::End() {
  live = false;
  GuidedShots::Current().Leave(*this);
  // Entries that have become null go along with this one.
  std::erase_if(PerGame<Copies>().bullets, [&](const Bullet* copy) { return !copy || copy == this; });
  if (look) timeToRecycle = Clock::Now() + look->End();
}

void Bullet::Place() {
  if (!look) return;
  // The offset fades over the first 40 metres: 10 metres out, three quarters of it are left. The
  // correction isn't faded by distance, as Steer damps it over time.
  const float aside = std::max(0.f, 1 - Distance(startPoint, flight.position) / JoinsItsWayAfter);
  Object().local = {flight.position + visualOffset * aside + correction,
                    Along(flight.velocity - look->GunVelocity())};
}
