// What the game takes for granted of tuning records, so that readers needn't ask.
#include <algorithm>

#include "base/text.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/gamemode_settings.h"
#include "tuning/map_settings.h"

constexpr size_t Sides = 2;

static void Want(bool holds, std::string_view field, const std::string& what, JsonNotes& notes) {
  const JsonNotes::Within place(notes, field);
  if (!holds) notes.Add("wants " + what);
}

#define WANT_ENTRIES(list, count) Want(list.size() >= count, #list, Text(count, " or more entries"), notes)

void GameGeneralSettings::Check(JsonNotes& notes) const {
  // A shorter step would have the game do nothing but physics.
  constexpr float ShortestStep = 0.002f;
  Want(fixedUpdateTime >= ShortestStep, "fixedUpdateTime", Text("at least ", ShortestStep), notes);
  WANT_ENTRIES(defaultBodyTypesForTeams, Sides);
}

void GameAudioSettings::Check(JsonNotes& notes) const {
  WANT_ENTRIES(adsInSoundsForTeam, Sides);
  WANT_ENTRIES(adsOutSoundsForTeam, Sides);
  WANT_ENTRIES(adsSoundVolumesForTeam, Sides);
  WANT_ENTRIES(adsZoomSoundsForTeam, Sides);
  WANT_ENTRIES(fovPitchMultiplierForTeam, Sides);
  WANT_ENTRIES(reverbPresets, 1);
}

void GameGraphicsSettings::Check(JsonNotes& notes) const {
  WANT_ENTRIES(uiElementColors, 1);
  WANT_ENTRIES(uiElementColorsPressed, uiElementColors.size());
  WANT_ENTRIES(mainMenuColors, 1);
  WANT_ENTRIES(humanHangarColors, 1);
  WANT_ENTRIES(alienHangarColors, 1);
  WANT_ENTRIES(outlineEffectColorsHangar, Sides);
  WANT_ENTRIES(adsLUTCubesApplyFactor, Sides);
  WANT_ENTRIES(adsLUTCubesUseNormalGreenValue, Sides);
  WANT_ENTRIES(terrainDetailsPerGraphicsSettings, Enumerators<GraphicsSetting>().size());
}

void MapSettings::Check(JsonNotes& notes) const {
  Want(!allMapInfo.mapInfo.empty(), "allMapInfo", "a map", notes);
  WANT_ENTRIES(mapInfoDC, 1);
}

void GamemodeSettings::Check(JsonNotes& notes) const {
  for (const Gamemode mode : Enumerators<Gamemode>())
    Want(std::ranges::count(gamemodesArray, mode, &GamemodeRules::gamemode) > 0, "gamemodesArray",
         Text("a row for ", NameOf(mode)), notes);
}
