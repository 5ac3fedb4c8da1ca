// The marks that a fight leaves: on the world until the map goes, and on robots until they die.
#pragma once
#include "base/space.h"

class Player;
class SceneObject;
struct Hit;

class DecalManager {
 public:
  enum class HitType { Bullet = 2, Scratch = 4 };

  static void CreateExplosion(const Player& killedPlayer);  // below one that blows up near the ground
  static void AddExplosionDecal(const Hit& hit);            // under a dead robot's fire
  static void AddFire(Vector3 place);
  static float DistanceToFire(Vector3 place);  // NoFire where none burns
  static constexpr float NoFire = 1000;
  static void CreateExplosionFromBullet(const Hit& hit, float size);
  static void CreateBloodDecal(const Hit& hit);  // a machine's: oil
  static void AddScratchDecal(const Hit& hit);

  // The mark moves with the part that was struck.
  static void AddHitToPlayer(SceneObject& hitParent, Vector3 worldHitPoint, Vector3 worldNormal,
                             HitType hitType);
  static void ClearHits(Player& player);
};
