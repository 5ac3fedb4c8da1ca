// What is left of a robot: burnt copies of its parts, which go on as it moved. Every machine builds its own,
// and they stop neither robots nor shots.
#pragma once

class Player;
class SceneObject;

struct WreckFate {
  bool explodes = false;      // wheels and turret are thrown; else it only slumps
  bool isViolent = false;     // wings break off, and the fire is as large as can be
  bool isBlownApart = false;  // nothing stays of the hull
  bool burns = false;
  float explodesAgainAfter = -1;  // seconds; never, below 0
};

// Gives the hull; none where nothing of it stays. It and the loose pieces go by themselves after a while.
SceneObject* BuildWreck(const Player& robot, const WreckFate& fate, const Player* killer = nullptr);
