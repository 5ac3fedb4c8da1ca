// Brings the player's choices to the picture and the frame
// rate: when the game opens, and whenever they change.
#pragma once
#include "tuning/graphics_setting.h"

class GraphicsSettings {
 public:
  static GraphicsSetting CurrentGraphicsSetting();  // for whoever has cheaper effects
  static bool IsSetForThisRun();  // by a start option: then nothing but the player changes the level
  static void ApplyGraphicsSetting();
};
