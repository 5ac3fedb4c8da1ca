// A shot in the air. Every machine flies every robot's shots; one of them reports what a shot hits.
//   Bullet::Fire({robot, WeaponType::RPG, muzzle, gunVelocity + direction * speed, gunVelocity, shotID});
#pragma once
#include <optional>

#include "base/event.h"
#include "catalogue/part_types.h"
#include "objects/component.h"
#include "objects/update_order.h"
#include "physics/cast.h"
#include "sound/sound.h"
#include "weapons/bullets/ballistics.h"

class BulletLook;
class Player;
class PlayerPartCollider;

struct Shot {
  Player& owner;
  WeaponType weaponType;
  Vector3 startPoint;
  Vector3 velocity;  // with the gun's own
  Vector3 startingGunVelocity{};
  int shotID = 0;
};

// Where a shot has ended.
struct BulletHit {
  Player& owner;
  const Weapon& weapon;
  Hit hit;          // without a collider where it went off in the air
  Player* victim;   // whose part that collider is
  bool isReported;  // by this machine
};

class Bullet : public Component {
  MEMBERS(Bullet);
  static constexpr int order = UpdateOrder::Bullets;  // once robots have moved and guns have fired
  static inline Event<const BulletHit&> struck;

  // What is heard of one that passes by. Rockets are heard from a share of their true distance, by whether
  // humans or aliens make them.
  FIELD(Asset<Sound>, bulletFlyby);
  FIELD(Asset<Sound>, laserFlyby);
  FIELD(Asset<Sound>, rocketFlyby);
  FIELD(Asset<Sound>, rocketFlybyAlien);
  FIELD(Asset<Sound>, mortarFlyby);
  FIELD(Vector2, rocketFlybyClosenessMultForTeams){1, 1};

  Ref<Player> owner;
  const Weapon* weapon = nullptr;
  int shotID = 0;
  int guidedBulletID = -1;  // the same on every machine
  bool wasListed = false;   // by the master, for which it is over once it no longer is
  Ref<Player> targetPlayer;
  bool live = false;  // afterwards its trail fades, and it is used for another shot
  Vector3 startPoint;
  Ballistics flight;
  std::optional<Hit> hitscanHit;  // an instant weapon has hit by the time Fire returns, and flies for show

  // bullet.cpp
  static Bullet& Fire(const Shot& shot);  // it moves from the next frame on
  static int RandomShotID();              // one for all projectiles of a shot
  void SetPositionAndVelocity(Vector3 position, Vector3 velocity, bool setAsStartPoint);
  void SetVisualOffset(Vector3 offset);  // it is drawn that far aside at first, and joins its true way
  void CatchFire();                      // for the eye only
  void KillBullet();                     // it goes off where it is
  // Another machine's rocket has hit a robot, which may be drawn some metres further on here.
  static void EndCopy(const Player& owner, int shotID, Vector3 place);

  // bullet_hits.cpp: what is seen and heard of a hit on a robot; no damage
  static void PlayerHitAnotherPlayer(const Player& damager, const Player& damagedPlayer,
                                     WeaponType weaponType, Vector3 worldHitPoint, Vector3 worldNormal,
                                     float damage, bool follow);

  // bullet_guidance.cpp: it is there at once, and is drawn gliding there
  void Correct(Vector3 position, Vector3 velocity);

  // blast.cpp: reports a hit on every robot in reach, so only the machine that ReportsHits calls it
  static void ExplosionDoPlayerDamage(Player& owner, Vector3 position, WeaponType weaponType,
                                      const PlayerPartCollider* playerPartHit, int shotID);

 private:
  Ref<BulletLook> look;  // none where nothing is drawn
  Vector3 visualOffset, correction;
  float lifetime = 0, timeToRecycle = 0;
  std::int64_t frameFired = 0;
  bool isOwn = false, canPlayWhizSound = false;

  // bullet.cpp
  static Bullet& Take(const Shot& shot);
  void Begin(const Shot& shot);
  void Update() override;
  void Fly();
  std::optional<Hit> FindHit(Vector3 from, Vector3 to) const;
  std::optional<Hit> FindFuse(Vector3 from, Vector3 to) const;
  bool IsStoppedBy(const Collider& collider) const;
  void End();
  void Place();

  // bullet_hits.cpp
  void HandleHit(const Hit& hit);
  void ShowBlast(const Hit& hit) const;
  void ShowHitOnRobot(const Hit& hit, const PlayerPartCollider& part) const;
  void ShowMiss(const Hit& hit) const;

  // bullet_guidance.cpp
  void Steer();

  // bullet_whiz.cpp
  void WhizPast(Vector3 from, Vector3 to);
};
