/*
 * Checks values that are computed from tuning when they are asked for: recoil, wind, the
 * crosshair's rest position and conquest perks. The tests pin down relations and limits more than
 * exact numbers where the tuning is the shipped one.
 */
#include <doctest/doctest.h>

#include "support/test_game.h"
#include "tuning/camera_recoil.h"
#include "tuning/camera_settings.h"
#include "tuning/conquest_stats.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"

TEST_CASE_FIXTURE(TestGame,
                  "a shot jolts the view alike in every frame, and differently from the next shot") {
  const CameraRecoil* cannon = CameraRecoil::Named("recoil_cannon");
  REQUIRE(cannon);
  // The last argument tells shots apart: the same number must repeat the jolt exactly, another
  // must change it.
  const Vector3 jolt = cannon->GetEulerAnglesAtTimeSinceShot(0.05f, false, 10);
  CHECK(Length(jolt) > 0.1f);
  CHECK(jolt == cannon->GetEulerAnglesAtTimeSinceShot(0.05f, false, 10));
  CHECK(jolt != cannon->GetEulerAnglesAtTimeSinceShot(0.05f, false, 11));
  CHECK(cannon->GetEulerAnglesAtTimeSinceShot(cannon->duration + 1, false, 10) == Vector3());
}

TEST_CASE_FIXTURE(TestGame, "the wind swells and dies down instead of leaping") {
  const HeliSettings& heli = GameSettings::Heli();
  float least = INFINITY, most = -INFINITY, before = heli.GetNoiseThisFrame();
  for (int frame = 0; frame < 1200; frame++) {
    Run(frameTime);
    const float now = heli.GetNoiseThisFrame();
    // REQUIRE ends the test at the first leap instead of reporting up to 1200 of them.
    REQUIRE(std::fabs(now - before) < 0.05f * heli.windAmount);
    least = std::min(least, before = now);
    most = std::max(most, now);
  }
  // Without this, wind that never changes would pass.
  CHECK(most - least > 0.5f * heli.windAmount);
}

TEST_CASE(
    "the crosshair rests nearer to the middle of a wide screen, unless the field of view makes up for it") {
  CameraSettings camera;
  camera.CrosshairRestPosition = {0.5f, 0.7f};
  CHECK(camera.CrosshairRestPositionReal(32 / 9.f).y == doctest::Approx(0.7));
  camera.screenAdjustFOVAmount = 0;
  // 32:9 is twice as wide as 16:9, so the distance from the middle is halved: 0.5 + 0.2 / 2 = 0.6.
  CHECK(camera.CrosshairRestPositionReal(32 / 9.f).y == doctest::Approx(0.6));
}

TEST_CASE("conquest perks of the levels reached compound") {
  ConquestStats stats;
  const ConquestPerk ammo{.perkType = ConquestPerkType::GunAmmo, .percentage = 1.5f};
  stats.conquestLevels = {{0.2f, {ammo}}, {0.6f, {ammo}}};
  // Of five, 1 owned is a share of 0.2 and reaches the first level; 3 are 0.6 and reach the
  // second, giving 1.5 * 1.5 = 2.25. Meeting a threshold exactly is enough.
  for (const auto& [owned, factor] : {std::pair{0, 1.f}, {1, 1.5f}, {2, 1.5f}, {3, 2.25f}})
    CHECK(stats.FactorAtLevel(ConquestPerkType::GunAmmo, stats.GetConquestLevel(owned, 5)) == factor);
  CHECK(stats.FactorAtLevel(ConquestPerkType::PlayerHealth, 1) == 1);
}
