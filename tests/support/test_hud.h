// An offline match with its HUD, to be used through support/screen.h.
#pragma once
#include "device/device.h"
#include "support/screen.h"
#include "support/test_match.h"

class Player;

class HUDMatch : public TestGame {
 public:
  explicit HUDMatch(const DirectStart& start = {}, DeviceKind device = DeviceKind::Desktop,
                    const std::string& language = "");

  void StayOnSide();  // answers the choice of a side, where there is one
  Player& Deploy();   // with all bots, and past the countdown
  static Player& Other(bool onOwnSide, int number = 0);
  void Kill(Player& victim, Player& killer);
  void End(int winner);
};
