// Collects what the game warns of while this lives.
#pragma once
#include "base/log.h"

class LoggedWarnings : public Mortal {
 public:
  LoggedWarnings() {
    Log::written.Tell(*this, [this](LogLevel level, const std::string& line) {
      if (level == LogLevel::Warning) text += line + "\n";
    });
  }
  bool Name(std::string_view what) const { return text.find(what) != text.npos; }

 private:
  std::string text;
};
