// Which reports of a hit are believed, and which hits count.
#pragma once
#include "robot/moments.h"

// For a report that a member other than the master has sent at that time of the room's: what is impossible
// about it, or none. One that is believed is booked against the weapon's rate of fire.
const char* WhyForged(const HitReport& hit, int sender, const Player& damager, Player& victim, double sentAt);

// Not on the dead, the newly arrived and friends, and not from the dead.
bool HitCounts(const HitReport& hit, float damage, const Player& damager, const Player& victim);
