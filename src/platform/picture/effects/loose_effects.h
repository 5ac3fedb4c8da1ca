// The effects that were left to themselves.
#pragma once

class EffectQuads;

void AddLooseEffects(EffectQuads& quads);
