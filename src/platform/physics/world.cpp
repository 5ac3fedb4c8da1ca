#include "physics/world.h"

void World::Step(float) {}
