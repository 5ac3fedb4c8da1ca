// The rule for changing sides by one's own wish. The owner asks it first, and the master again.
#pragma once

class Player;

const char* WhyNoTeamSwitch(const Player& robot);  // none where it may
