// What the simulation must know of the screens. The interface writes it; without one, nothing is in the way.
#pragma once

struct ScreenState {
  bool mainMenuVisible = false;
  bool menuPageVisible = false;  // or a pop-up: what lies behind it is out of focus
  bool garageVisible = false;
  int garageTeam = 0;  // the side whose robots the garage shows
  bool spawnScreenVisible = false;
  bool awaitsRobot = false;  // from the last one's end until the next comes in
  bool matchEndVisible = false;
  bool paused = false;
  bool typing = false;                       // keys belong to a text field
  bool arrangingHud = false;                 // touch controls are being moved, and do nothing
  bool roundStartOrEndMusicPlaying = false;  // or the garage is open: other cues keep silent
  bool matchEndingMusicPlaying = false;
  float whiteGlowSize = 1;   // a factor on the glow behind other robots
  bool wantsCursor = false;  // a screen that is none of the above needs the mouse

  bool CoversMatch() const {
    return mainMenuVisible || garageVisible || spawnScreenVisible || matchEndVisible || paused;
  }

  static ScreenState& Current();
};
