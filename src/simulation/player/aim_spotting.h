// An enemy that the player keeps in the aim is given away to the whole side.
#pragma once

class Player;

bool IsHeldInAim(const Player& robot);  // of the local robot, for long enough
