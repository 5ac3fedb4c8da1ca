/*
 * Passes isPlaying to the shaders anew in each frame, as 1 or 0.
 */
#include "environment/play_mode_helper.h"

#include "objects/component_entry.h"
#include "picture/material.h"

COMPONENT(PlayModeHelper);

void PlayModeHelper::Update() {
  SharedValues::Set("_PlayMode", isPlaying ? 1.f : 0.f);
}
