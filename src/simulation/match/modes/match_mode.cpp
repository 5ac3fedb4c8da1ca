/*
 * Creates the room's mode from its name and hands it to whoever asks, with a plain base mode
 * standing in while there is none.
 */
#include "match/modes/match_mode.h"

#include "base/text.h"
#include "objects/component_entry.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

COMPONENT(MatchMode);

static Ref<MatchMode> current;

MatchMode& MatchMode::Current() {
  static MatchMode outside;
  return current ? *current : outside;
}

void MatchMode::Begin(SceneObject& match) {
  const std::string name = Text(NameOf(Gamemodes::CurrentGamemode().gamemode), "Mode");
  const ComponentType* type = ComponentType::Named(name);
  // A gamemode without a class of its own gets the base, whose defaults then apply.
  current = static_cast<MatchMode&>(match.Add(type ? *type : ComponentType::Of<MatchMode>()));
}

bool MatchMode::SpawnsAtBases(int robotCount) const {
  return Gamemodes::CurrentGamemode().canCapturePoints ||
         robotCount > GameSettings::General().playerCountForFFASpawnInTeamsModes;
}
