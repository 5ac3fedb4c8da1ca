/*
 * Keeps the current mode and the table of maps for a game, and finds rows in both. The rules come
 * from GameSettings::Modes(), while the maps are read from their own file when State is created.
 * Only the mode's number is stored, and CurrentGamemode looks its row up again at each call, so
 * replaced rules take effect at once.
 */
#include "tuning/gamemodes.h"

#include <algorithm>

#include "base/content.h"
#include "objects/per_game.h"
#include "tuning/game_settings.h"
#include "tuning/map_description.h"

namespace {
const std::string MapsFile = "tuning/Gamemodes";

struct MapTable {
  MEMBERS(MapTable);
  FIELD(std::vector<MapDescription>, mapInfoArray);
  FIELD(std::vector<std::string>, campaignMapsArray);
};

// Maps of both lists need a scene; Within puts the map's name on the note.
void Check(const Json& json, JsonNotes& notes) {
  MapTable table;
  ReadJson(json, table, notes);
  std::vector<std::string> names = table.campaignMapsArray;
  for (const MapDescription& map : table.mapInfoArray) names.push_back(map.name);
  for (const std::string& name : names) {
    const JsonNotes::Within within(notes, name);
    if (!Content::All().Find("scenes/" + name)) notes.Add("has no scene");
  }
}
const bool gamemodesAreKnown = ContentKind::Enter(MapsFile, Check);

struct State {
  MapTable maps;
  Gamemode current = Gamemode::TeamDeathmatch;
  State() { Content::Read(MapsFile, maps); }
};
}  // namespace

// With duplicate rows for a mode the first one counts; null if there is none.
const GamemodeRules* Gamemodes::GetGamemode(Gamemode mode) {
  const std::vector<GamemodeRules>& rows = GameSettings::Modes().gamemodesArray;
  const auto found = std::ranges::find(rows, mode, &GamemodeRules::gamemode);
  return found == rows.end() ? nullptr : &*found;
}

const GamemodeRules& Gamemodes::CurrentGamemode() {
  // GamemodeRules starts as FFA, so two teams are set here: without content, TwoTeams() is still
  // true.
  static const GamemodeRules withoutContent{.teamType = TeamType::TwoTeams};
  const GamemodeRules* rules = GetGamemode(PerGame<State>().current);
  return rules ? *rules : withoutContent;
}

void Gamemodes::SetCurrentGamemode(Gamemode mode) {
  // A mode without a row is ignored and the former one stays.
  if (GetGamemode(mode)) PerGame<State>().current = mode;
}

const std::vector<MapDescription>& Gamemodes::Maps() {
  return PerGame<State>().maps.mapInfoArray;
}

// Compares the scene's name, not visibleName.
const MapDescription* Gamemodes::MapNamed(std::string_view scene) {
  const auto found = std::ranges::find(Maps(), scene, &MapDescription::name);
  return found == Maps().end() ? nullptr : &*found;
}

const std::vector<std::string>& Gamemodes::CampaignMaps() {
  return PerGame<State>().maps.campaignMapsArray;
}
