// How well the parts of one kind can be told apart in a fight: each on the same robot, 40 m away.
#pragma once
#include "support/robot_studio.h"

ENUMERATION(LookKind, Weapons, Addons, Bodies, Movements, Turrets, Accessories, Camos);

struct PartLook {
  std::string name;
  std::vector<Snapshot> views;  // from the front, the side and behind
};

struct LookPair {
  std::string one, other;
  int pixels;  // that plainly differ, in the mean of the views; a square metre has 243
};

class PartLooks {
 public:
  std::vector<PartLook> Of(LookKind kind,
                           int team);  // all in that side's paint, or the paint would tell them apart

 private:
  RobotStudio studio{96, 64};
  PartLook Look(const std::string& name);
};

std::vector<LookPair> MostAlikeFirst(const std::vector<PartLook>& looks);
