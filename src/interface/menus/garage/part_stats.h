// The figures that the garage shows of a part.
#pragma once
#include <string>
#include <vector>

class CustomizedPart;
struct Weapon;
struct WeaponStats;

struct PartStat {
  enum Form { Bar, Number, Weight, Capacity };  // a bar is full at 1; only of a weight is less better

  std::string name;
  Form form;
  float value;
  float difference = 0;
};
using PartStats = std::vector<PartStat>;

constexpr const char* BotWeight = "Bot Weight";

float Accuracy(const Weapon& weapon, const WeaponStats& options);
float Stability(const Weapon& weapon, const WeaponStats& options);

// Of the part in the slot, and of its robot with it.
PartStats StatsOf(const CustomizedPart& slot);
PartStats ComparedWith(PartStats now, const PartStats& before);
