// The sound of a shot that passes close to whoever listens.
#include "base/clock.h"
#include "catalogue/weapon.h"
#include "objects/per_game.h"
#include "robot/player.h"
#include "sound/listener.h"
#include "sound/mixer.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/bullet_look.h"

namespace {
struct LastWhiz {
  float time = LongAgo;
};
}  // namespace

// Judges one stretch of flight, from one position to the next, against the listener's ears. A shot
// that comes near enough uses up its flag here, whether or not it is then heard.
void Bullet::WhizPast(Vector3 from, Vector3 to) {
  constexpr float BulletReach = 13, RocketReach = 15, MortarReach = 20, BulletCloseness = .7f;
  constexpr float Apart = .06f;
  if (!canPlayWhizSound || !Mixer::IsOpen()) return;
  const bool isMortar = weapon->firesLikeMortar, isAlien = weapon->alien && !weapon->human;
  const bool fallsFromAbove = isMortar || weapon->weaponType() == WeaponType::Airstrike;
  // One's own shots are silent unless they come down from above and have flown for more than a
  // second, so that firing them makes no whiz.
  if (owner->isMine && !(fallsFromAbove && flight.age > 1)) return;
  const Listener* listener = Listener::Current();
  if (!listener) return;
  const Vector3 ears = listener->Object().Position();
  if (Dot(ears - from, to - from) <= 0) return;  // it is on its way elsewhere
  // Points from the ears to the shot's path; its length is the miss distance, and its direction
  // later places the sound.
  const Vector3 toShot = PointDistanceOnLine(from, to, ears) - ears;
  if (Length(toShot) >= (isMortar ? MortarReach : weapon->explosive ? RocketReach : BulletReach)) return;
  // Cleared before the check on spacing, so a pellet silenced by its neighbour does not sound a
  // moment later instead.
  canPlayWhizSound = false;
  // Pellets and salvos go past as one, or they would drown everything else.
  if (Clock::Since(PerGame<LastWhiz>().time) < Apart) return;
  PerGame<LastWhiz>().time = Clock::Now();
  if (isMortar) {
    if (look) look->Whistle(mortarFlyby);
    return;
  }
  // The factor pulls the sound towards the ears along the same direction: a bullet that passes 10
  // away is played 7 away, with .7.
  const Vector2 ofRockets = rocketFlybyClosenessMultForTeams;
  const float closeness = !weapon->explosive ? BulletCloseness : isAlien ? ofRockets.y : ofRockets.x;
  const Asset<Sound>& sound =
      weapon->explosive ? (isAlien ? rocketFlybyAlien : rocketFlyby) : (isAlien ? laserFlyby : bulletFlyby);
  Mixer::PlayAt(sound, ears + toShot * closeness, {.priority = 90});
}
