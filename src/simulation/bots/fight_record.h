// Counts what the robots of a match do, to tell whether it is worth playing.
#pragma once
#include <map>
#include <vector>

#include "base/space.h"
#include "bots/bot_timer.h"
#include "objects/component.h"

class OfflinePlayer;
class Player;
struct Death;
struct RobotHit;

struct FightFigures {
  int kills = 0, accidents = 0, shots = 0, addonUses = 0;
  int captures = 0, flagCaptures = 0, pickups = 0;  // of points, of the flag, and of parts that lay about
  int propsBroken = 0;
  std::map<int, int> killsOfTeam;
  float metresDriven = 0;
  // Of all robots together. Stuck is wanting to move and
  // getting nowhere, standing is being slow for any reason.
  float secondsAlive = 0, secondsStuck = 0, secondsStanding = 0, secondsOverturned = 0;
  float secondsAlone = 0;                            // with no enemy in sight, whichever way one looks
  std::vector<float> killRanges, secondsToFirstHit;  // from a spawn until it hits or is hit

  float ShareOfLife(float seconds) const { return secondsAlive > 0 ? seconds / secondsAlive : 0; }
  static float Median(std::vector<float> values);  // 0 of none
};

// Add it to any object that lasts as long as the count should.
class FightRecord : public Component {
  MEMBERS(FightRecord);
  FightFigures figures;

 private:
  struct Trace {
    Vector3 place, placeOfHeadway;
    Ref<OfflinePlayer> brain;
    float secondsSinceHeadway = 0, age = 0;
    bool hasFought = false;
  };
  std::map<int, Trace> lives;  // by playerID
  BotTimer look;

  void Created() override;
  void LateUpdate() override;
  void Follow(const Player& robot, Trace& life);
  void CountHit(const RobotHit& hit);
  void CountDeath(const Death& death);
};
