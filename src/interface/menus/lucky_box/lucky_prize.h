// What a lucky box holds, and how its reel comes to stand at the prize.
#pragma once
#include <cstdint>
#include <string>

#include "base/enumeration.h"

struct PlayerCustomizable;

ENUMERATION(RewardCategory, Camo, Gold, Credits);

struct LuckyPrize {
  RewardCategory category = RewardCategory::Credits;
  int amount = 0;                            // of gold or credits
  const PlayerCustomizable* part = nullptr;  // otherwise

  static RewardCategory CategoryAt(float percent);  // of 0 to 100, drawn evenly
  static LuckyPrize Draw(RewardCategory category);
  static LuckyPrize DrawDecoy();
};

// The reel slows down evenly, and its places repeat after each length.
class LuckySpin {
 public:
  static constexpr float secondsToReach = 7;

  LuckySpin() = default;
  LuckySpin(float itemWidth, int items, int itemIndexToPick);  // by chance, within that item
  float PlaceAfter(float seconds) const;

 private:
  float startSpeed = 0;
};

std::string TimeLeftText(std::int64_t seconds);  // 1d 2h 3m 4s
