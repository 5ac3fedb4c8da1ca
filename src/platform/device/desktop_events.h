// What the person does at the window, handed on to Input.
#pragma once

class DesktopEvents {
 public:
  static void Poll();  // for the frame loop; does nothing without a window
};
