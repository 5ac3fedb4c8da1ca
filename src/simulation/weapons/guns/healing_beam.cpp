/*
 * Runs a gun's healing beam while the gun fires steadily. Every frame the beam is turned towards a
 * remembered teammate and cast, and whatever the cast meets decides who is healed and where the
 * picture ends. Healing is reported once per due pulse, however many frames the beam is shown. The
 * particles exist only where a display is open, and the healing does not depend on them.
 */
#include "weapons/guns/healing_beam.h"

#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "camera/camera_manager.h"
#include "camera/follow_sizes.h"
#include "catalogue/weapon.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "picture/display.h"
#include "picture/particles.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/bullets/hit_reports.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/weapon_object.h"

COMPONENT(HealingBeam);

void HealingBeam::Created() {
  gun = Object().FindAbove<CarGun>();
  // Without a display, ray and signs stay empty. They are made together, so a check of ray covers
  // both.
  if (!Display::IsOpen()) return;
  const auto add = [&](SceneObject& parent, const char* effect) -> Particles& {
    return parent.AddChild(effect).Add<Particles>([&](Particles& made) {
      made.effect = effect;
      made.playsAtOnce = made.isOnFloor = false;
      made.mainTint = gun->weapon->bulletColor;
    });
  };
  ray = add(*gun->weaponObject->muzzle, "HealBeam");
  signs = add(Object(), "HealTarget");
}

void HealingBeam::LateUpdate() {
  if (!gun->IsFiringSteadily()) {
    if (!ray || !ray->IsPlaying()) return;
    ray->Stop();
    ray->Clear();
    return signs->Stop();
  }
  Player& robot = *gun->player;
  const float length = gun->weapon->beamMaxLength;
  const Vector3 start = gun->Object().Position();
  Ray line{start, robot.isMine ? Unit(robot.gunTarget - start) : gun->aim * Forward};
  // The search goes through all players, so it runs five times a second for one's own robot and
  // twice for others. In between, the line still follows the target it found.
  if (Clock::Since(timeLastCheckedBeamTarget) >= (robot.isMine ? .2f : .5f)) {
    timeLastCheckedBeamTarget = Clock::Now();
    beamTarget = FindTarget(line);
  }
  if (beamTarget) line.direction = Unit(beamTarget->centerPosition - start);

  const std::optional<Hit> hit = CastRay(line, length, {CameraManager::PlayerRaycastMask(), robot.rigidbody});
  const PlayerPartCollider* part = hit ? PartOf(hit->collider) : nullptr;
  // A teammate who stands in the way is healed in place of beamTarget, since only the part that
  // was hit counts.
  Player* healed = part && CanHeal(*part->player) ? part->player.Get() : nullptr;
  // The flag is cleared first, even if nobody is hit. Tested after the others, a missed pulse
  // would wait and heal whoever entered the beam later.
  if (std::exchange(isPulseDue, false) && healed && HitReports::ReportsHits(robot, *gun->weapon))
    HitReports::Send(*healed, robot,
                     {.weaponType = gun->weaponType,
                      .hitIndex = part->partIndex,
                      .worldHitPoint = hit->point,
                      .worldHitNormal = {},
                      .bulletStartPosition = {},
                      .damageAroundPart = true});
  if (ray) Show(hit ? hit->point : line.At(length), healed);
}

bool HealingBeam::CanHeal(const Player& robot) const {
  return &robot != gun->player.Get() && robot.IsOnMap() && robot.SameTeamAs(*gun->player);
}

Player* HealingBeam::FindTarget(const Ray& aim) const {
  Player* best = nullptr;
  // Only robots less than 90 degrees off the aim qualify, and the smallest angle wins whatever the
  // distance: 10 degrees at 30 m beats 20 degrees at 5 m, if the beam is long enough.
  float bestAngle = 90;
  if (gun->player->IsOnDisplay()) return best;
  for (Player* robot : Players::All()) {
    const Vector3 way = robot->centerPosition - aim.start;
    const float angle = Angle(aim.direction, way);
    if (!CanHeal(*robot) || angle >= bestAngle || Length(way) > gun->weapon->beamMaxLength) continue;
    // A robot behind cover must not set bestAngle, or it would shut out a visible one farther to
    // the side.
    if (!IsWayClear(aim.start, robot->centerPosition)) continue;
    best = robot;
    bestAngle = angle;
  }
  return best;
}

void HealingBeam::Show(Vector3 end, const Player* healed) {
  // The sights look straight along it, and would see no more than a dot.
  constexpr Vector3 BelowSights{0, -.45f, 0};
  const bool isInSights = gun->player->isMine && gun->player->aiming;
  ray->Object().local.position = isInSights ? BelowSights : Vector3{};
  ray->scale = isInSights ? .8f : 1.7f;
  ray->beamEnd = end;
  ray->Play();
  if (!healed) return signs->Stop();
  // They would rise right before the eye.
  signs->isShown = !(healed->isMine && healed->aiming) && !IsInFirstPerson(*healed);
  signs->Object().MoveTo({healed->centerPosition, Along(Up, Forward)});
  signs->Play();
}
