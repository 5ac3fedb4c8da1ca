#include "match/spawnpoint.h"

#include "objects/component_entry.h"

COMPONENT(Spawnpoint);
