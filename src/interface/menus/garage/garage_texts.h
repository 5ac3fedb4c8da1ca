// What the garage writes about parts, classes and times. All of it is translated already.
#pragma once
#include <string>

#include "catalogue/player_customizable.h"

struct BodyClass;
struct Camo;

std::string CategoryName(CategoryType category);  // "Heat Seeking"
std::string RespawnCountdown(float seconds);      // "01:02"; empty once it is over
std::string MatchStartText();                     // in two lines; empty while it runs
std::string SaleCountdown(std::int64_t seconds);  // "ENDS IN 2h 14m 9s"
std::string MinutesAndSeconds(double seconds);    // "3:05"
std::string HoursAndMinutes(float seconds);       // "1h 30m"; empty below a minute
std::string StatNumber(float value);              // with one place at most
std::string AbilityStats(const BodyClass& bodyClass, int level);
std::string ClassesOf(const PlayerCustomizable& part);       // "Scout, Tank"
const Camo* CamoThatBrings(const PlayerCustomizable& part);  // none where it is sold by itself
std::string PriceNote(const PlayerCustomizable& part);       // of one that isn't owned: "Rank 5  900 CREDITS"
std::string WhyNotForSale(const PlayerCustomizable& part);   // empty if only the price is in the way
