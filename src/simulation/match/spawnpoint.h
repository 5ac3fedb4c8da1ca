// Marks on the places where robots come in.
#pragma once
#include "catalogue/part_types.h"
#include "objects/component.h"

constexpr const char* TeamSpawnTags[] = {"Spawn_Team0", "Spawn_Team1"};
constexpr const char* FFASpawnTag = "FFASpawn";

// Beside a team's tag. A place without one belongs to group 0.
class Spawnpoint : public Component {
  MEMBERS(Spawnpoint);
  FIELD(int, index) = 0;  // of its group
};

// The home of one of the campaign's bots.
class BotSpawnPoint : public Component {
  MEMBERS(BotSpawnPoint);
  FIELD(MovementType, movementType){};
  FIELD(bool, guardArea) = false;
};
