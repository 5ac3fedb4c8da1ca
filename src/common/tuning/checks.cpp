// What the game takes for granted of tuning records, so that readers needn't ask.
#include <algorithm>

#include "base/text.h"
#include "catalogue/movement.h"
#include "catalogue/weapon.h"
#include "tuning/camera_settings.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/gamemode_settings.h"
#include "tuning/gun_settings.h"
#include "tuning/map_settings.h"

// Lists with an entry for each side need at least this many, so that either side can serve as an
// index.
constexpr size_t Sides = 2;

// The place lasts until the function returns, so that the note is added while the field is still
// named. A failure doesn't end the check, so one record can gather several notes.
static void Want(bool holds, std::string_view field, const std::string& what, JsonNotes& notes) {
  const JsonNotes::Within place(notes, field);
  if (!holds) notes.Add("wants " + what);
}

// What decides how often something is done, or how much space a search covers.
#define WANT_WITHIN(number, low, high) \
  Want(number >= low && number <= high, #number, Text(low, " to ", high), notes)

// The # turns the argument into text, so the note follows when a field is renamed. Both macros use
// a variable called notes, which the calling function must have.
#define WANT_ENTRIES(list, count) Want(list.size() >= count, #list, Text(count, " or more entries"), notes)

// Both ends are allowed: 100 projectiles pass and 101 give a note. The grid's limits multiply to
// 10 * 10 = 100, the same ceiling.
void Weapon::Check(JsonNotes& notes) const {
  WANT_WITHIN(projectilesPerShot, 1, 100);
  WANT_WITHIN(gridProjectilesPerSide.x, 0, 10);
  WANT_WITHIN(gridProjectilesPerSide.y, 0, 10);
  WANT_WITHIN(shotsPerBurst, 0, 100);
  WANT_WITHIN(rayThickness, 0, 10);
  WANT_WITHIN(explosionRadius, 0, 200);
}

void Movement::Check(JsonNotes& notes) const {
  WANT_WITHIN(wheelCount, 4, 8);  // tracks run over the first four
  // A rule with one end calls Want directly and spells the field's name by hand, so a rename has
  // to change both.
  Want(healthRegenDelay >= 0, "healthRegenDelay", "0 or more", notes);
  Want(shieldRegenDelay >= 0, "shieldRegenDelay", "0 or more", notes);
}

void GunSettings::Check(JsonNotes& notes) const {
  constexpr int Widest = 20;
  WANT_WITHIN(thicknessOfGunTargetCast, 0, Widest);
  WANT_WITHIN(adsTargetRayThickness, 0, Widest);
  // Each point is tested by itself, and a curve without points passes.
  for (const Vector2 point : rayThicknessVsDistance.Points())
    Want(point.y <= Widest, "rayThicknessVsDistance", Text("at most ", Widest), notes);
}

void CameraSettings::Check(JsonNotes& notes) const {
  WANT_WITHIN(adsToVehicleFixIterationCount, 0, 100);
}

void GameGeneralSettings::Check(JsonNotes& notes) const {
  // A shorter step would have the game do nothing but physics.
  constexpr float ShortestStep = 0.002f;
  // At this limit physics runs 1 / 0.002 = 500 steps for each second of play.
  Want(fixedUpdateTime >= ShortestStep, "fixedUpdateTime", Text("at least ", ShortestStep), notes);
  Want(maxMines >= 1, "maxMines", "1 or more", notes);
  // Whoever has just died needs that long to look round.
  constexpr float ShortestRest = 10;
  Want(afkTime >= ShortestRest, "afkTime", Text("at least ", ShortestRest, " seconds"), notes);
  WANT_ENTRIES(defaultBodyTypesForTeams, Sides);
}

void GameAudioSettings::Check(JsonNotes& notes) const {
  WANT_ENTRIES(adsInSoundsForTeam, Sides);
  WANT_ENTRIES(adsOutSoundsForTeam, Sides);
  WANT_ENTRIES(adsSoundVolumesForTeam, Sides);
  WANT_ENTRIES(adsZoomSoundsForTeam, Sides);
  WANT_ENTRIES(fovPitchMultiplierForTeam, Sides);
  WANT_ENTRIES(reverbPresets, 1);
  WANT_WITHIN(reverbRaycastCount, 0, 64);
}

void GameGraphicsSettings::Check(JsonNotes& notes) const {
  Want(pointsFeedSizeMinMax.x <= pointsFeedSizeMinMax.y, "pointsFeedSizeMinMax", "the smaller first", notes);
  WANT_ENTRIES(uiElementColors, 1);
  // An index that fits uiElementColors then fits the pressed colours too.
  WANT_ENTRIES(uiElementColorsPressed, uiElementColors.size());
  WANT_ENTRIES(mainMenuColors, 1);
  WANT_ENTRIES(humanHangarColors, 1);
  WANT_ENTRIES(alienHangarColors, 1);
  WANT_ENTRIES(outlineEffectColorsHangar, Sides);
  WANT_ENTRIES(adsLUTCubesApplyFactor, Sides);
  WANT_ENTRIES(adsLUTCubesUseNormalGreenValue, Sides);
  // The count comes from the enumeration, so a new GraphicsSetting makes lists that are one short
  // fail here.
  WANT_ENTRIES(terrainDetailsPerGraphicsSettings, Enumerators<GraphicsSetting>().size());
}

void MapSettings::Check(JsonNotes& notes) const {
  // With at least one row, a lookup by an unknown scene can fall back on the first.
  Want(!allMapInfo.mapInfo.empty(), "allMapInfo", "a map", notes);
  WANT_ENTRIES(mapInfoDC, 1);
}

// The first loop finds modes without a row, and the second tests the rows there are. Two rows for
// one mode pass the first, since it only wants more than none.
void GamemodeSettings::Check(JsonNotes& notes) const {
  for (const Gamemode mode : Enumerators<Gamemode>())
    Want(std::ranges::count(gamemodesArray, mode, &GamemodeRules::gamemode) > 0, "gamemodesArray",
         Text("a row for ", NameOf(mode)), notes);
  // Without them a match would be over as it begins.
  for (const GamemodeRules& rules : gamemodesArray)
    Want(rules.timeInMinutes > 0 && rules.pointsToWin > 0, "gamemodesArray",
         Text("time and a goal for ", NameOf(rules.gamemode)), notes);
}
