// What a camera's picture gets of marks and effects. They
// are drawn by themselves; these are for whoever measures.
#pragma once

class EffectQuads;

void GatherMarks(EffectQuads& quads);
void GatherEffects(EffectQuads& quads);
