// How far what a peer reports may differ from what this machine knows. The peer saw the robots a moment ago,
// and here they still stand where they were before the last frame, however long that took.
#pragma once

class Player;

constexpr float LongestLag = 1;     // seconds
constexpr float FastestRobot = 80;  // metres a second: wings in a dive

float UnseenWay(const Player& robot);      // metres
float PossibleSpeed(const Player& robot);  // the most that it may have had just now
