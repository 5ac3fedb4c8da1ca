#include "environment/scene_lut.h"

#include "objects/component_entry.h"

COMPONENT(SceneLUT);
