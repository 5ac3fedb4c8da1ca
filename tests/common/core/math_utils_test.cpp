/*
 * Pins small helpers to worked values: the random generator, ranges and reloading, bit packing,
 * scale, angles, segments and passwords. The generator's draws are compared exactly because the
 * sequence depends on each earlier draw, so one draw added or removed shifts the numbers after it.
 */
#include "core/math_utils.h"

#include <doctest/doctest.h>

#include "core/my_random.h"
#include "core/passwords.h"
#include "objects/scene_object.h"

TEST_CASE("the shared generator draws the numbers that all machines expect") {
  MyRandom fromZero;
  CHECK(fromZero.Range(0, 10) == 1);
  CHECK(fromZero.Range(0, 10) == 4);
  CHECK(fromZero.Next() == -596792289);
  // A range of one value still uses up a draw.
  CHECK(fromZero.Range(5, 5) == 5);
  CHECK(fromZero.Next() == 1172187917);
  // This seed steps to -596792289; its size modulo 1000 is 289, and 289 - 3 = 286.
  CHECK(MyRandom(134775814).Range(-3, 997) == 286);  // from a negative state
}

TEST_CASE("wrapping, reloading and packing") {
  CHECK(WrapValue(-1, 0, 5) == 4);
  CHECK(WrapValue(7, 2, 7) == 2);
  CHECK(WrapDouble(-1, 0, 4) == 3);

  // Moves the smaller of the free space and the reserve: 8 - 3 = 5, then nothing, 2, and nothing
  // for a negative reserve.
  for (auto [magazine, reserve, moved] : {std::array{3, 10, 5}, {8, 10, 0}, {3, 2, 2}, {3, -1, 0}}) {
    const int before = magazine, total = magazine + reserve;
    CHECK(GetUpdatedAmmoFromReload(magazine, reserve, 8) == (moved > 0));
    CHECK(magazine == before + moved);
    CHECK(magazine + reserve == total);
  }

  // The first element is the highest bit, so 100 in binary is 4.
  CHECK(ConvertBoolArrayToByte(std::array{true, false, false}) == 4);
  CHECK(ConvertBoolArrayToByte(ConvertByteToBoolArray(0xA3)) == 0xA3);
}

TEST_CASE("a scale in the world, whatever is around") {
  SceneObject outer("outer");
  outer.localScale = {2, 4, 1};
  SceneObject& inner = outer.AddChild("inner");
  SetGlobalScale(inner, {1, 1, 3});
  CHECK(inner.localScale == Vector3{0.5f, 0.25f, 3});
}

TEST_CASE("angles and segments") {
  CHECK(AngleOffAroundAxis({1, 5, 1}, Forward, Up) == doctest::Approx(45));
  CHECK(AngleOffAroundAxis({1, 5, 1}, Forward, Up, true) == doctest::Approx(-45));
  CHECK(Angle(ClampQuaternion(Euler({-50, 10, 0}), {-20, -20, -20}, {20, 20, 20}), Euler({-20, 10, 0})) <
        0.1f);
  CHECK(Length(RotatePointAroundOrigin({2, 1}, {1, 1}, 90 / DegreesPerRadian) - Vector2{1, 2}) < 1e-5f);

  CHECK(LineIntersectsLine({0, 0}, {2, 0}, {2, -1}, {2, 1}));
  CHECK_FALSE(LineIntersectsLine({0, 0}, {2, 0}, {3, -1}, {3, 1}));
  // Segments on one line do not count as crossing, even where they overlap.
  CHECK_FALSE(LineIntersectsLine({0, 0}, {2, 0}, {1, 0}, {3, 0}));
  CHECK(LineIntersectsRect({-1, 1}, {9, 1}, {0, 0}, {4, 2}));
  CHECK(LineIntersectsRect({1, 1}, {2, 1}, {0, 0}, {4, 2}));
  CHECK_FALSE(LineIntersectsRect({-1, 3}, {9, 3}, {0, 0}, {4, 2}));
}

TEST_CASE("guests' passwords use the whole alphabet and nothing else") {
  const std::string many = RandomString(2000);
  const std::set<char> used(many.begin(), many.end());
  CHECK(std::string(used.begin(), used.end()) == "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ");
  CHECK(RandomString(16) != RandomString(16));
}
