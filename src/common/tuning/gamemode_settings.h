// The rules in which the game modes differ.
#pragma once
#include <string>
#include <vector>

#include "tuning/gamemode.h"
#include "tuning/updatable_scriptable.h"

ENUMERATION(HUDType, TimeOnly, TimeAndPoints, PointsOnly, PlayersRemaining);
ENUMERATION(SpawnType, FFASpawn, TeamSpawn);
ENUMERATION(WinType, TimeOut, PointsWon, PlayersEliminated);
ENUMERATION(TeamType, FFA, TwoTeams);
ENUMERATION(NametagShowOption, DontShowAtAll, ShowWhenLookingAt, Show);

struct GamemodeRules {
  MEMBERS(GamemodeRules);

  // The mode
  FIELD(std::string, name);
  FIELD(std::string, goal);  // what players read that it is played for
  FIELD(Gamemode, gamemode){};
  FIELD(TeamType, teamType) = TeamType::FFA;
  FIELD(bool, cooperative) = false;       // players share the humans' side, against bots with one life each
  FIELD(bool, everybodyFlies) = false;    // with the rotors or wings that each keeps for that
  FIELD(bool, regeneratesHealth) = true;  // else only the addon for it does

  // Winning
  FIELD(int, pointsToWin) = 350;
  FIELD(bool, winsWithXP) = false;  // a side scores what its players earn
  FIELD(float, timeInMinutes) = 0;
  FIELD(WinType, winType) = WinType::TimeOut;
  FIELD(bool, canCapturePoints) = false;
  FIELD(bool, pointsStayCaptured) = false;
  FIELD(bool, killAddsToScore) = true;
  FIELD(int, roundCount) = 1;
  FIELD(bool, doOvertime) = false;
  FIELD(float, overtimeWithinLastPointsPercent) = 0.1f;    // a share: both sides are this near to winning
  FIELD(float, newTotalPointsWhenOvertimePercent) = 1.1f;  // a factor

  // Spawning
  FIELD(SpawnType, spawnType) = SpawnType::FFASpawn;
  FIELD(bool, firstSpawnTogether) = false;
  FIELD(bool, canRespawn) = true;
  FIELD(bool, canChooseSpawn) = false;           // a base, or a point that the side holds
  FIELD(bool, uniqueFFASpawnPerPlayer) = false;  // anywhere on the map
  FIELD(bool, teamSpawnsCanFlip) = false;
  FIELD(float, respawnRevealEnemyDistance) = 60;  // enemies this near are spotted

  // What players are shown
  FIELD(HUDType, hudType) = HUDType::TimeOnly;
  FIELD(bool, showPlayerHealth) = true;
  FIELD(bool, showHitmarkers) = true;
  FIELD(NametagShowOption, enemyNametagShowOption) = NametagShowOption::Show;
  FIELD(bool, showEnemyNameInNametag) = true;
  FIELD(bool, showKillerOnDeath) = true;
  FIELD(bool, competitiveMode) = false;
};

struct GamemodeSettings : UpdatableScriptable {
  MEMBERS(GamemodeSettings, UpdatableScriptable);
  FIELD(std::vector<GamemodeRules>, gamemodesArray);
  FIELD(std::string, overtimeAnnounceText) = "Tiebreaker - The match has been extended";
  FIELD(float, overtimeAnnounceTime) = 5;

  void Check(JsonNotes& notes) const;
};
