// The sound of a shot that passes close to the camera.
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "player/player.h"
#include "sound/mixer.h"
#include "weapons/bullets/bullet.h"

namespace {

struct Whiz {
  const char* sound;
  float reach;
  float closeness;  // it is heard from this share of its true distance
};

Whiz WhizOf(const Weapon& weapon) {
  const bool isAlien = weapon.alien && !weapon.human;
  if (weapon.firesLikeMortar) return {"flyby_mortar", 20, 1};
  if (weapon.explosive) return {isAlien ? "flyby_rocket_alien" : "flyby_rocket", 15, .5f};
  return {isAlien ? "flyby_laser" : "flyby_bullet", 13, .7f};
}

}  // namespace

void Bullet::WhizPast(Vector3 from, Vector3 to) {
  if (!canPlayWhizSound || !Mixer::IsOpen()) return;
  const bool fallsFromAbove = weapon->firesLikeMortar || weapon->weaponType() == WeaponType::Airstrike;
  if (owner->isMine && !(fallsFromAbove && flight.age > 1)) return;
  const Vector3 ears = FrameContext::Current().cameraPose.position;
  if (Dot(ears - from, to - from) <= 0) return;  // it is on its way elsewhere
  const Vector3 toShot = PointDistanceOnLine(from, to, ears) - ears;
  const Whiz whiz = WhizOf(*weapon);
  if (Length(toShot) >= whiz.reach) return;
  canPlayWhizSound = false;
  Mixer::PlayAt(Sound::Named(whiz.sound), ears + toShot * whiz.closeness, {.priority = 90, .doppler = 0});
}
