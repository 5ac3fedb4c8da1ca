#pragma once
#include "match/match_manager.h"
#include "tuning/gamemodes.h"

// Not in ranked matches, nor in the campaign, where all players fight on one side.
inline bool HasTeamChoice() {
  return Gamemodes::HasEvenTeams() && !MatchManager::InRankedGame();
}
