// The missiles in the air, and what leads them astray. Every machine steers its own copies so that they fly
// smoothly, but the master's are the true ones: it streams where they are, and reports what they hit.
#pragma once
#include <vector>

#include "base/members.h"
#include "base/space.h"
#include "objects/ref.h"

class Bullet;
class Player;

struct GuidedShotState {
  MEMBERS(GuidedShotState);
  FIELD(int, guidedBulletID) = -1;
  FIELD(Vector3, position);
  FIELD(Vector3, velocity);

  bool IsPossible() const;
};

struct GuidedShots {
  // Shots enter and leave these themselves. One that went with its map reads as none.
  std::vector<Ref<Bullet>> guidedBullets, lockonDistractions;

  static GuidedShots& Current();
  void Enter(Bullet& bullet);
  void Leave(const Bullet& bullet);
  const Bullet* DecoyFor(const Bullet& missile) const;
  static bool IsAimedAt(const Bullet* missile, const Player& robot);

  bool HasNews() const;  // also for a while after the last has gone, which is news too
  std::vector<GuidedShotState> States() const;
  void FollowMaster(const std::vector<GuidedShotState>& states, float age);

 private:
  float timeLastEnded = -100;
};
