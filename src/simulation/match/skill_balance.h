// Which two players should change sides to make the teams equally strong.
#pragma once
#include <optional>
#include <vector>

// A place in each list. None where the teams differ by less than this for each player, or are of one.
std::optional<std::pair<size_t, size_t>> FairestSwap(const std::vector<float>& skillsOfZero,
                                                     const std::vector<float>& skillsOfOne,
                                                     float leastDifference);
