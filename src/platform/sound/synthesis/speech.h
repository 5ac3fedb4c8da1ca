// Spoken lines. They come from a program of its own, so that the game is not linked with it.
#pragma once
#include "sound/synthesis/signal.h"

Signal Speak(const std::string& text, const std::string& voice, float pace);  // a pace above 1 is slower
