// Tells the shaders of materials whether somebody plays, as "_PlayMode". Where a map is only photographed,
// what moves by the clock stands still, so that its pictures come out the same each time.
#pragma once
#include "objects/component.h"

class PlayModeHelper : public Component {
  MEMBERS(PlayModeHelper);
  static inline bool isPlaying = true;

 private:
  void Update() override;
};
