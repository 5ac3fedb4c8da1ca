// The robots of this room by their players' ids, and whether this machine decides for them.
#pragma once
#include <span>

class Player;

bool IsMasterClient();

class Players {
 public:
  static void Register(Player& player);
  static void Unregister(Player& player);
  static Player* Find(int playerID);
  static std::span<Player* const> All();  // by their ids
  static Player* ClosestOrFocusPlayer();  // the one that is worth every detail
};
