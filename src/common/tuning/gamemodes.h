// The mode being played, and the maps that there are.
#pragma once
#include <string>
#include <vector>

#include "tuning/gamemode_settings.h"

struct MapDescription;

class Gamemodes {
 public:
  // Those that a player can choose, in the order of
  // OFFLINE_GAMEMODE's options, of which settings keep the number.
  static constexpr Gamemode Offered[] = {
      Gamemode::Conquest,    Gamemode::TeamDeathmatch, Gamemode::FFA,          Gamemode::CTF,
      Gamemode::Elimination, Gamemode::AirBattles,     Gamemode::AttackDefend, Gamemode::BattleRoyale};

  // Rows are those of the live table, which the backend may replace between frames: don't keep them.
  static const GamemodeRules* GetGamemode(Gamemode mode);
  static const GamemodeRules& CurrentGamemode();
  static void SetCurrentGamemode(Gamemode mode);  // the match does; Team Deathmatch until then
  static bool TwoTeams() { return CurrentGamemode().teamType == TeamType::TwoTeams; }
  static bool HasEvenTeams() { return TwoTeams() && !CurrentGamemode().cooperative; }

  static const std::vector<MapDescription>& Maps();
  static const MapDescription* MapNamed(std::string_view scene);
  static const std::vector<std::string>& CampaignMaps();  // in the order of play
};
