// The box in which the player's robot falls from the sky into a campaign level.
#pragma once
#include "objects/component.h"

class Player;

class SpawnBox : public Component {
  MEMBERS(SpawnBox);
  static void Drop(Player& player);  // from high above where it stands

 private:
  Ref<Player> player;
  float speed = 0;
  float seatHeight = 0;  // of the robot's origin above the box's floor

  void Update() override;
  void Carry();
  void Release();
};
