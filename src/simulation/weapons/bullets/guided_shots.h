// The missiles in the air, and what leads them astray. Every machine steers its own copies so that they fly
// smoothly, but the master's are the true ones: it streams where they are, and reports what they hit.
#pragma once
#include <map>
#include <optional>
#include <vector>

#include "base/clock.h"
#include "base/members.h"
#include "base/space.h"
#include "objects/ref.h"

class Bullet;
class Player;
class SceneObject;

struct GuidedShotState {
  MEMBERS(GuidedShotState);
  FIELD(int, guidedBulletID) = -1;
  FIELD(Vector3, position);
  FIELD(Vector3, velocity);

  bool IsPossible() const;
};

// What missiles may take for their target: flares, and shots of some weapons.
struct LockOnDistraction {
  Ref<Player> owner;
  Ref<SceneObject> object;  // it leads nobody astray once this is gone or hidden

  bool IsEnemyOfPlayer(const Player& player) const;
  Vector3 Position() const;
};

struct GuidedShots {
  // Shots enter and leave these themselves. One that went with its map reads as none.
  std::vector<Ref<Bullet>> guidedBullets;
  std::vector<LockOnDistraction> lockonDistractions;
  std::map<int, float> timeLastUsedAntiGuidedMissile;  // by playerID

  static GuidedShots& Current();
  void Enter(Bullet& bullet);
  void Leave(const Bullet& bullet);
  std::optional<Vector3> DecoyFor(const Bullet& missile);  // where it is
  static bool IsAimedAt(const Bullet* missile, const Player& robot);
  static bool IsDazzled(const Player& robot);  // it has flares out: no lock holds, no fuse notices it

  bool HasNews() const;  // also for a while after the last has gone, which is news too
  std::vector<GuidedShotState> States() const;
  void FollowMaster(const std::vector<GuidedShotState>& states, float age);

 private:
  float timeLastEnded = LongAgo;
};
