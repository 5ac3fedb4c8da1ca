// How a robot ends: chance and the weapon decide whether it slumps, explodes or is blown apart.
#pragma once

class Player;

void Ragdoll(Player& robot, const Player* killer);  // sets its destroyedBody
