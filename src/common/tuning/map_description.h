// What menus and the loading screen say about a map.
#pragma once
#include <string>
#include <vector>

#include "base/members.h"
#include "base/space.h"
#include "tuning/gamemode.h"

struct MapDescription {
  MEMBERS(MapDescription);
  FIELD(std::string, name);                // of its scene
  FIELD(bool, enabled) = true;             // offered for new rooms and in votes
  FIELD(std::vector<Gamemode>, drawnFor);  // left to chance and votes in these modes only; all where empty
  FIELD(std::string, visibleName);
  FIELD(std::string, mapGeographicalSetting);
  FIELD(std::string, yearText) = "A.D. 2052";
  FIELD(std::string, description);
  FIELD(Color, grungeOverlayColor){0, 0, 0, 1};  // tints the aiming overlay
  FIELD(std::string, lutTexture);
};
