// Lines for whoever runs the game: Log::Info("joined ", room, " after ", seconds, " s").
#pragma once
#include "base/event.h"
#include "base/text.h"

enum class LogLevel { Info, Warning, Error };

class Log {
 public:
  template <class... Parts>
  static void Info(const Parts&... parts) {
    Write(LogLevel::Info, Text(parts...));
  }
  template <class... Parts>
  static void Warning(const Parts&... parts) {
    Write(LogLevel::Warning, Text(parts...));
  }
  template <class... Parts>
  static void Error(const Parts&... parts) {
    Write(LogLevel::Error, Text(parts...));
  }
  // A warning that is said once an hour, however often its cause comes back: for what peers and servers get
  // wrong.
  template <class... Parts>
  static void WarnOnce(const Parts&... parts) {
    WriteOnce(Text(parts...));
  }

  static inline Event<LogLevel, const std::string&> written;
  static inline int errors = 0;

 private:
  static void WriteOnce(std::string line);
  static void Write(LogLevel level, const std::string& line);
};
