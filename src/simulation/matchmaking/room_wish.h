// A room that is to be created, and the properties and options that follow from it.
#pragma once
#include <string>

#include "tuning/gamemode.h"

struct RoomOptions;
struct RoomSeeker;

struct RoomWish {
  std::string roomName = "Default Room";
  int maxPlayers = 20;
  Gamemode gamemode = Gamemode::Conquest;
  std::string map;  // a random one, unless set
  std::string password;
  bool allowMapVoting = true;
  bool customRoom = false;  // set up by the player, not by a search
  bool ranked = false;
};

RoomOptions OptionsOfNewRoom(const RoomWish& wish, const RoomSeeker& creator);
