/*
 * Tries each pair of players, one from either team, and returns the swap that leaves the smallest
 * gap between the summed skills.
 */
#include "match/skill_balance.h"

#include <cmath>
#include <numeric>

std::optional<std::pair<size_t, size_t>> FairestSwap(const std::vector<float>& skillsOfZero,
                                                     const std::vector<float>& skillsOfOne,
                                                     float leastDifference) {
  const float size = static_cast<float>(std::max(skillsOfZero.size(), skillsOfOne.size()));
  const float lead = std::reduce(skillsOfZero.begin(), skillsOfZero.end()) -
                     std::reduce(skillsOfOne.begin(), skillsOfOne.end());
  if (size < 2 || std::fabs(lead) / size < leastDifference) return std::nullopt;

  std::optional<std::pair<size_t, size_t>> fairest;
  float leastLead = std::fabs(lead);  // a swap that evens nothing out is none
  for (size_t zero = 0; zero < skillsOfZero.size(); zero++)
    for (size_t one = 0; one < skillsOfOne.size(); one++) {
      // A swap moves the lead by twice the difference in skill: with a lead of 10, trading a 12
      // for a 7 leaves 0. Among equal results the first pair found stays.
      const float leadAfter = std::fabs(lead - 2 * (skillsOfZero[zero] - skillsOfOne[one]));
      if (leadAfter >= leastLead) continue;
      leastLead = leadAfter;
      fairest = {zero, one};
    }
  return fairest;
}
