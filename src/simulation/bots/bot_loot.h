// What a bot takes of the parts that lie about.
#pragma once

class Player;
struct PlayerCustomizable;

bool HasGun(const Player& robot);  // one that reaches further than its arm
bool WantsPart(const Player& robot, const PlayerCustomizable& part);
void PickUpWantedPart(const Player& robot);  // if one is in reach
