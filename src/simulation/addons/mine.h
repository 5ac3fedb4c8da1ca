// What makes a dropped part a mine: it lies in wait for the enemies of who laid it.
#pragma once
#include "objects/component.h"
#include "robot/team_score.h"

class DroppedItem;
class Player;
struct BulletHit;

class Mine : public Component {
  MEMBERS(Mine);
  Ref<Player> owner;  // none where that has left

  static std::vector<DroppedItem*> LaidBy(const Player& robot);  // the oldest first

 private:
  Ref<DroppedItem> droppedItem;
  float timeSpawned = 0;
  int side = NoTeam;  // that it was laid for

  void Created() override;
  void Beep();
  void Check();
  bool Reaches(const Player& robot) const;
  bool ShowsTo(const Player& robot) const;
  void Explode();
  void Blast() const;
  void Struck(const BulletHit& end);
};
