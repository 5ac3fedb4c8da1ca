// Where a bot wants to be: at an objective, at its enemy, at its post, or back in the field.
#pragma once
#include <optional>

#include "base/space.h"
#include "bots/bot_timer.h"

class Player;
struct PlayerAttributes;

bool IsForbiddenTo(const Player& robot, Vector3 place);

class BotErrand {
 public:
  enum class Kind { Hunt, Chase, Post, Objective, Escape };
  Kind kind = Kind::Hunt;
  Vector3 target;

  void Choose(const Player& robot, const PlayerAttributes& attributes, const Player* enemy);

 private:
  std::optional<Vector3> campingSpot;
  Vector3 huntingGround;
  BotTimer camping, hunt, escape;

  void Set(Kind newKind, Vector3 place);
  std::optional<Vector3> WayOut(const Player& robot);
  std::optional<Vector3> CampingSpot(const Player& robot);
  Vector3 HuntingGround(const Player& robot);
};
