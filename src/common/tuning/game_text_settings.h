// Texts of kills and of a match's end, before translation.
#pragma once
#include <string>

#include "tuning/updatable_scriptable.h"

struct GameTextSettings : UpdatableScriptable {
  MEMBERS(GameTextSettings, UpdatableScriptable);
  FIELD(std::string, killAssistText) = "KILL ASSIST";
  FIELD(std::string, humanVictoryText) = "VICTORY";
  FIELD(std::string, alienVictoryText) = "VICTORY";
  FIELD(std::string, humanDefeatText) = "DEFEAT";
  FIELD(std::string, alienDefeatText) = "DEFEAT";
  FIELD(std::string, enemyDownHumanText) = "ENEMY DOWN";  // when the killer is human
  FIELD(std::string, enemyDownAlienText) = "ROBOT DOWN";
};
