// The game modes. The numbers are in room properties.
#pragma once
#include "base/enumeration.h"

ENUMERATION(Gamemode, TeamDeathmatch, Conquest, Elimination, BattleRoyale, AttackDefend, FFA, CTF, AirBattles,
            Campaign);
