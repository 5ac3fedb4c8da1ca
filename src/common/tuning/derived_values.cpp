// What tuning records work out from their own fields.
#include <algorithm>

#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "tuning/camera_recoil.h"
#include "tuning/camera_settings.h"
#include "tuning/conquest_stats.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/heli_settings.h"
#include "tuning/map_settings.h"

// Time picks a column and height a row, and each cell seeds its own Random, so a cell gives the
// same gust whenever it is read, with no table stored. At 300.25 the column is 44.25, a quarter of
// the way from gust 44 to gust 45 before easing.
float HeliSettings::GetNoiseThisFrame() const {
  constexpr int Gusts = 256;
  const float column = std::fmod(std::abs(Clock::Now() * noiseSpeed), Gusts),
              since = column - std::floor(column);
  const auto row = static_cast<std::uint64_t>(Round(Clamp01(sampleYHeight) * (Gusts - 1)));
  // The remainder makes gust 256 the same as gust 0, so the wind doesn't jump when the column
  // wraps. Numbers below 256 also keep the seeds of one row apart from the next.
  const auto gust = [&](int number) { return Random(row * Gusts + number % Gusts).Real(); };
  // One swells while the last dies down.
  const float strength = Blend(gust(int(column)), gust(int(column) + 1), Gently(since));
  return (strength + noiseTextureAdd) * windAmount;
}

Vector2 CameraSettings::CrosshairRestPositionReal(float screenAspect) const {
  if (!AdjustCrosshairRestPosWithScreenAspect || screenAspect <= 0) return CrosshairRestPosition;
  constexpr Vector2 Middle{0.5f, 0.5f};
  constexpr float AuthoredAspect = 16 / 9.f;
  // With screenAdjustFOVAmount at 0 and a 32:9 screen the factor is 0.5, so a rest position of 0.7
  // becomes 0.5 + 0.2 * 0.5 = 0.6.
  return Middle + (CrosshairRestPosition - Middle) *
                      Blend(1.f, AuthoredAspect / screenAspect, Clamp01(1 - screenAdjustFOVAmount));
}

constexpr float SwitchedOff = 1000;

Vector3 CameraRecoil::GetEulerAnglesAtTimeSinceShot(float time, bool delay, int frameStarted) const {
  if (eulerTimeMultiplier > SwitchedOff) return {};
  Random shot(static_cast<std::uint64_t>(frameStarted));
  const float flip = randomFlipEulerZ && shot.Real() >= 0.5f ? -1 : 1;
  const float scale = randomizeValues ? shot.Real(0.7f, 1.3f) : 1;
  // The delay comes off after the multiplier: with multiplier 2, delay 0.1 and time 0.3 the curves
  // are read at 0.5, before any random addition.
  const float at = eulerTimeMultiplier * time - (delay ? eulerDelay : 0) + randomTimeAdd * shot.Real();
  // Braces evaluate from left to right, which fixes the draw each axis gets. Adding or moving a
  // draw changes how every later one falls.
  return Vector3{eulerX.At(at, shot.Real()), eulerY.At(at, shot.Real()), flip * eulerZ.At(at, shot.Real())} *
         scale;
}

Vector3 CameraRecoil::GetPositionAtTimeSinceShot(float time, bool delay) const {
  if (posTimeMultiplier > SwitchedOff) return {};
  const float at = posTimeMultiplier * time - (delay ? posDelay : 0);
  return {posX.At(at, Chance().Real()), posY.At(at, Chance().Real()), posZ.At(at, Chance().Real())};
}

const GraphicsSettingsDetails* GameGraphicsSettings::GetGraphicsSettingsDetails(GraphicsSetting level) const {
  // The result points into the list, so it lasts only while the list is unchanged. Null means that
  // no row has this level.
  const auto found =
      std::ranges::find(graphicsSettingsDetails, level, &GraphicsSettingsDetails::graphicsSetting);
  return found == graphicsSettingsDetails.end() ? nullptr : &*found;
}

// Takes the first row with the scene's name, else the first row of all, else a default one, so
// callers get a valid reference even from an empty list.
template <class Row>
static const Row& RowOfScene(const std::vector<Row>& rows, std::string_view scene) {
  static const Row withoutContent;
  const auto found = std::ranges::find(rows, scene, &Row::sceneName);
  return found != rows.end() ? *found : rows.empty() ? withoutContent : rows.front();
}

const MapInfo& MapSettings::MapInfoBySceneName(std::string_view scene) const {
  return RowOfScene(allMapInfo.mapInfo, scene);
}

const MapSky& MapSettings::MapInfoDCBySceneName(std::string_view scene) const {
  return RowOfScene(mapInfoDC, scene);
}

// Relies on levels in rising order of share, as it walks down from the last. With levels at 0.25,
// 0.5 and 0.75, holding 3 of 5 points is 0.6 and gives level 1.
int ConquestStats::GetConquestLevel(int pointsOwned, int pointsOnMap) const {
  if (pointsOnMap <= 0) return -1;
  const float share = static_cast<float>(pointsOwned) / static_cast<float>(pointsOnMap);
  int level = static_cast<int>(conquestLevels.size()) - 1;
  while (level >= 0 && conquestLevels[level].percentageOfPointsCaptured > share) level--;
  return level;
}

std::vector<ConquestPerk> ConquestStats::GetConquestPerksForLevel(int level) const {
  std::vector<ConquestPerk> perks;
  // Level -1 adds nothing, and a level past the end stops at the last.
  for (int i = 0; i <= level && i < std::ssize(conquestLevels); i++)
    perks.insert(perks.end(), conquestLevels[i].perks.begin(), conquestLevels[i].perks.end());
  return perks;
}

// Factors multiply: 1.1 on one level and 1.2 on the next make 1.32. Without a matching perk the
// result is 1, which changes nothing.
float ConquestStats::FactorAtLevel(ConquestPerkType perk, int level) const {
  float factor = 1;
  for (int i = 0; i <= level && i < std::ssize(conquestLevels); i++)
    for (const ConquestPerk& one : conquestLevels[i].perks)
      if (one.perkType == perk) factor *= one.percentage;
  return factor;
}
