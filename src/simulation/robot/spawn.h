// Where and when the robot last came into the match.
#pragma once
#include "base/space.h"
#include "objects/ref.h"

class SceneObject;
class SpawnBox;

struct Spawn {
  int respawnID = 0;  // the owner raises it with each life; others learn of a respawn by it
  bool hasSpawned = false, hasSpawnedForFirstTime = false, hasMovedToSpawnPoint = false;
  bool heardOfRespawn = false;     // whose life has yet to begin here
  bool movedSinceSpawned = false;  // which ends its protection
  float timeLastRespawned = 0, respawnDelayTime = 0;
  bool wasKilled =
      false;  // in this life; times can't tell, since a slow frame may bring a death and a respawn
  Vector3 lastRespawnPosition;
  int lastSpawnConquestPointID = -1;  // -1 is a base
  Ref<SpawnBox> spawnBox;
  Ref<SceneObject> holdingBox;  // the object of that box, until it lets the robot out
};
