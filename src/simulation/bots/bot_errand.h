// Where a bot wants to be: at an objective, at its enemy, at its post, or back in the field.
#pragma once
#include <optional>

#include "base/space.h"
#include "bots/bot_timer.h"

class Player;
struct PlayerAttributes;

bool IsForbiddenTo(const Player& robot, Vector3 place);
int SpawnPointFor(const Player& robot);  // a point that its side holds near the front, or -1 for the base

class BotErrand {
 public:
  enum class Kind { Hunt, Chase, Post, Objective, Escape };
  Kind kind = Kind::Hunt;
  Vector3 target;
  float radius = 0;  // round an objective or a post, within which it is there

  bool LeadsTo(Vector3 point) const { return kind == Kind::Objective && target == point; }
  void Choose(const Player& robot, const PlayerAttributes& attributes, const Player* enemy);

 private:
  std::optional<Vector3> campingSpot, refuge;
  BotTimer camping, patience, looking, escape;

  void Set(Kind newKind, Vector3 place, float newRadius = 0);
  std::optional<Vector3> WayOut(const Player& robot);
  std::optional<Vector3> Refuge(const Player& robot);
  std::optional<Vector3> CampingSpot(const Player& robot, bool hasEnemy);
  void Hunt(const Player& robot);
};
