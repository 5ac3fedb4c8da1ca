/*
 * Tells whether a place lies in at least one box of the wanted type, looking through the scene's
 * bounds at every call.
 */
#include "match/game_bounds.h"

#include "objects/component_entry.h"
#include "objects/scene.h"

COMPONENT(GameBounds);

bool GameBounds::IsInsideAnyBounds(BoundsType boundsType, Vector3 place) {
  return std::ranges::any_of(Scenes::AllOf<GameBounds>(), [&](const GameBounds* one) {
    return one->boundsType == boundsType && one->IsInsideBounds(place);
  });
}

bool GameBounds::IsInsideBounds(Vector3 place) const {
  return Box::Around(Object().Position(), size).Holds(place);
}
