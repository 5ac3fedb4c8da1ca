// Events of the game's own analytics that come with how the game runs and what the player has.
#pragma once
#include "base/value.h"

Values PlayFigures();
void ReportPlay(const std::string& eventName, Values more = {});
