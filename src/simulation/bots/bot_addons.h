// When a bot presses the buttons of its addons.
#pragma once
#include "catalogue/part_types.h"

class Player;

bool CanBotUse(AddonType type);
void UseAddons(Player& robot);  // a few times a second
