// The parts of an effect at one moment, as quads.
#pragma once
#include "picture/effects/effect_run.h"

void DrawParticle(const EffectRun& run, const EffectRun::Birth& birth, EffectQuads& quads);
bool HasLanded(const EffectRun& run, const EffectRun::Birth& birth);  // on the floor that it bounces off
void DrawBand(const EffectRun& run, const ParticleSystem& system, EffectQuads& quads);  // ribbon or arc
void DrawShell(const EffectRun& run, const ParticleSystem& system, EffectQuads& quads);
