// The figures that the garage shows of a part.
#pragma once
#include <string>
#include <vector>

class CustomizedPart;
struct Weapon;
struct WeaponStats;

struct PartStat {
  enum Form { Bar, Drawback, Number, Weight, Capacity };
  bool IsBar() const { return form == Bar || form == Drawback; }  // full at 1
  bool IsGain() const { return (difference > 0) != (form == Drawback || form == Weight); }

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
