// Events that come with how the game runs and what the player has.
#pragma once
#include "base/value.h"

void ReportPlay(const std::string& eventName, Values more = {});  // to the backend
void NotePlay(const std::string& what, Values more = {});         // to the shop that offers the game
