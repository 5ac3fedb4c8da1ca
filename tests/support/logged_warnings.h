// Collects what the game warns of while this lives.
#pragma once
#include "base/log.h"

class LoggedWarnings : public Trackable {
 public:
  LoggedWarnings() {
    Log::written.Subscribe(*this, [this](LogLevel level, const std::string& line) {
      if (level == LogLevel::Warning) text += line + "\n";
    });
  }
  bool Name(std::string_view what) const { return text.find(what) != text.npos; }

 private:
  std::string text;
};
