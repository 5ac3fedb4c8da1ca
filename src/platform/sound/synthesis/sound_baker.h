// Bakes each recipe of content/sounds/ into the pack, as "sounds/NAME".
#pragma once
#include "base/bake.h"

std::vector<BakeJob> PlanSounds(const std::vector<BakeSource>& sources);
