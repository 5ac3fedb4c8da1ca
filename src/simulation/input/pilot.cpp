/*
 * Hands out the Pilot that PerGame keeps for the game.
 */
#include "input/pilot.h"

#include "objects/per_game.h"

Pilot& Pilot::Current() {
  return PerGame<Pilot>();
}
