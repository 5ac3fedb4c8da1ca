// Whom a player without a robot of their own watches.
#pragma once
#include <optional>
#include <span>

// The candidate that lies so many steps from the watched one, round and round. They are ids in rising order;
// from somebody who is not among them, it is the first.
std::optional<int> NextToWatch(std::span<const int> candidates, std::optional<int> watched, int steps);
