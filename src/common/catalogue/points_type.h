// What one player can be paid for by another's machine. The numbers are in messages.
#pragma once
#include "base/enumeration.h"

ENUMERATION(PointsType, TeammateRespawned, AbilityGiven, AbilitiesNulled, Healed);
