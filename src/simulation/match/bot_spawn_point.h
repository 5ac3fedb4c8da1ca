// A campaign bot's home.
#pragma once
#include "objects/component.h"

class BotSpawnPoint : public Component {
  MEMBERS(BotSpawnPoint);
  FIELD(bool, guardArea) = false;  // its bot keeps to the target
  Vector3 target;                  // wanders about the point

  static void PlaceThoseOfMap(SceneObject& parent);
  static BotSpawnPoint* Of(int playerID);  // none outside the campaign, and for bots beyond the last point

 private:
  void Created() override;
  void MoveTarget();
};
