// How loud ears find a sound.
#pragma once
#include "sound/synthesis/signal.h"

// In LUFS: of a loop as a whole, of anything else at its loudest 0.4 s.
float LoudnessOf(const std::vector<Signal>& channels, bool loops);
