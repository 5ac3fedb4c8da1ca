// Plays the game from a text, given with --input FILE. A
// line is the second at which something happens, and what:
//
//   0.5  down W                    # and later: up W. Keys as input.h names them
//   1    press Space 0.3           # for so many seconds, or for a moment
//   2    move 640 360              # the mouse; pixels from the upper left, as in a picture
//   2.5  click 640 360
//   3    drag 100 200 400 200 1    # from, to, seconds
//   4    look 300 -20 0.5          # a locked mouse: counts to the right and up, seconds
//   5    wheel -2
//   6    type Hello there
//   7    tap 80 600
//   7.5  tilt 0.2 -0.5 0 1     # the device, in radians a second about x, y and z, for so many seconds
//   8    touch 1 200 500           # finger 1 comes down or moves there; later: lift 1
#pragma once
#include "device/input.h"

class InputScript {
 public:
  // Until the game closes. Says in the log which line it can't understand, and then plays nothing.
  static bool Play(std::string_view text);
  static bool PlayStartOption();  // true also where there is none
  static void FeedDue();          // for the frame loop
};
