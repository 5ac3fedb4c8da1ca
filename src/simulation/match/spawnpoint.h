// Marks on the places where robots come in, for scenes that stand on no baked map.
#pragma once
#include "objects/component.h"

constexpr const char* TeamSpawnTags[] = {"Spawn_Team0", "Spawn_Team1"};
constexpr const char* FFASpawnTag = "FFASpawn";

// Beside a team's tag. A place without one belongs to group 0.
class Spawnpoint : public Component {
  MEMBERS(Spawnpoint);
  FIELD(int, index) = 0;  // of its group
};
