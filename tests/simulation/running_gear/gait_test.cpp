/*
 * Walks a two-footed Gait from height 1 down to 0 in four steps of 0.1 s. Places above 0.5 find no
 * floor, yet both soles must end within 0.01 of home.
 */
#include "running_gear/gait.h"

#include <doctest/doctest.h>

TEST_CASE("feet that were put down on nothing in a short drop come down with the walker") {
  const auto floorWithinReach = [](Vector3 place) -> std::optional<Footing> {
    if (place.y > 0.5f) return std::nullopt;
    return Footing{{place.x, 0, place.z}, Up};
  };
  Gait gait;
  for (const float side : {-0.7f, 0.7f}) gait.feet.push_back({.home = Right * side, .sole = {Right * side}});
  for (const float height : {1.f, 0.8f, 0.4f, 0.f}) gait.Walk({Up * height}, {}, 0.1f, floorWithinReach);
  for (const Foot& foot : gait.feet) CHECK(Distance(foot.sole.position, foot.home) < 0.01f);
}
