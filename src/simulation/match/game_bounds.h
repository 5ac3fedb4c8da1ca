// A box in which robots may be where else they may not, such as a cave under the ground.
#pragma once
#include "objects/component.h"

class GameBounds : public Component {
  MEMBERS(GameBounds);
  INNER_ENUMERATION(BoundsType, AllowedUnderTerrain);
  FIELD(BoundsType, boundsType){};
  FIELD(Vector3, size){1, 1, 1};  // along the world's axes, round its object

  static bool IsInsideAnyBounds(BoundsType boundsType, Vector3 place);
  bool IsInsideBounds(Vector3 place) const;
};
