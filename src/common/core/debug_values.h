// Switches and figures for developers, set and shown by the tools.
#pragma once
#include <string>
#include <string_view>

struct DebugValues {
  std::string line;  // the latest notes; goes into the summary that is sent at quitting
  void AddToLine(std::string_view note);

  static DebugValues& Current();
};
