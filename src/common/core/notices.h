// Texts for the player from floors that know no screen. Whatever shows them listens here.
#pragma once
#include <string>

#include "base/event.h"

struct Notices {
  static inline Event<const std::string&, float> centreText;  // and for how many seconds
  static inline Event<const std::string&> chatLine;
  static inline Event<const std::string&> statusLine;  // of connecting, searching and joining
  static inline Event<const std::string&> menuNotice;  // stays until the player closes it
};
