// The rule for changing sides by one's own wish. The owner asks it first, and the master again.
#pragma once

class Player;

const char* WhyNoTeamSwitch(const Player& robot);  // none where it may
// Offline, where nobody else will come to fill the side that the player has just left.
void TradeSidesWithBot(const Player& newcomer);
