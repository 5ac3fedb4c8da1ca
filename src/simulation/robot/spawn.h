// Where and when the robot last came into the match.
#pragma once
#include "base/space.h"
#include "objects/ref.h"

class SceneObject;
class SpawnBox;

// The master's last word on a robot's life, until the next one begins on this machine.
enum class LifeNews { None, Death, Respawn };

struct Spawn {
  int respawnID = 0;  // the owner raises it with each life; others learn of a respawn by it
  bool hasSpawned = false, hasSpawnedForFirstTime = false, hasMovedToSpawnPoint = false;
  bool movedSinceSpawned = false;  // which ends its protection
  float timeLastRespawned = 0, respawnDelayTime = 0;
  LifeNews news{};  // times can't tell, since a slow frame may bring a death and a respawn
  Vector3 lastRespawnPosition;
  int lastSpawnConquestPointID = -1;  // -1 is a base
  Ref<SpawnBox> spawnBox;
  Ref<SceneObject> holdingBox;  // the object of that box, until it lets the robot out
};
