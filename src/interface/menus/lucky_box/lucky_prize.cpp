#include "menus/lucky_box/lucky_prize.h"

#include <algorithm>

#include "base/random.h"
#include "base/text.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "language/language_manager.h"

namespace {
struct CategoryToWin {
  float chance;  // percent
  RewardCategory category;
};
constexpr CategoryToWin Chances[] = {
    {0.3f, RewardCategory::Camo}, {10, RewardCategory::Gold}, {89.7f, RewardCategory::Credits}};

// One of so many prizes is worth several times as much.
int DrawAmount(int low, int below, int oneOfSoMany, float leastFactor, float mostFactor) {
  const int amount = Chance().Whole(low, below);
  if (Chance().Whole(0, oneOfSoMany) != 0) return amount;
  return static_cast<int>(Round(static_cast<float>(amount) * Chance().Real(leastFactor, mostFactor)));
}
}  // namespace

RewardCategory LuckyPrize::CategoryAt(float percent) {
  float high = 0;
  for (const CategoryToWin& one : Chances)
    if (percent <= (high += one.chance)) return one.category;
  return RewardCategory::Credits;
}

// The backend pays no more than content/backend/LuckyBox.json allows.
LuckyPrize LuckyPrize::Draw(RewardCategory category) {
  switch (category) {
    case RewardCategory::Camo:
      return {category, 0,
              &PlayerCustomizables::GetRandomCustomizableOfType(CustomizationType::Camo, BodyType::SquareBot,
                                                                false, 0, {})};
    case RewardCategory::Gold:
      return {category, DrawAmount(10, 35, 4, 1.5f, 3)};
    default:
      return {category, DrawAmount(160, 210, 3, 2, 4)};
  }
}

// Better than what is won, so that the reel is worth watching.
LuckyPrize LuckyPrize::DrawDecoy() {
  if (Chance().Whole(0, 5) == 0) return Draw(RewardCategory::Camo);
  return Draw(Chance().Whole(0, 5) < 2 ? RewardCategory::Gold : RewardCategory::Credits);
}

LuckySpin::LuckySpin(float itemWidth, int items, int itemIndexToPick) {
  const float length = itemWidth * static_cast<float>(items);
  const float itemStart = length * (static_cast<float>(itemIndexToPick) / static_cast<float>(items) - 0.5f);
  const auto turns = static_cast<float>(Chance().Whole(3, 6));
  const float end = -itemStart - length * turns - itemWidth * Chance().Real(0.1f, 0.9f);
  startSpeed = 2 * end / secondsToReach;
}

float LuckySpin::PlaceAfter(float seconds) const {
  const float time = std::clamp(seconds, 0.f, secondsToReach);
  return startSpeed * time * (1 - time / secondsToReach / 2);
}

std::string TimeLeftText(std::int64_t seconds) {
  constexpr std::int64_t Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;
  std::string text =
      Text(Translate("[x]m", Text(seconds % Hour / Minute)), " ", Translate("[x]s", Text(seconds % Minute)));
  if (seconds >= Hour) text = Text(Translate("[x]h", Text(seconds % Day / Hour)), " ", text);
  if (seconds >= Day) text = Text(Translate("[x]d", Text(seconds / Day)), " ", text);
  return text;
}
