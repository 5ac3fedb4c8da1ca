// The newest lines of the log in a window over the game, for as long as its object is active.
#include <deque>

#include "base/log.h"
#include "device/debug_window.h"
#include "objects/component_entry.h"

class DebugConsole : public Component {
  MEMBERS(DebugConsole);

 private:
  static constexpr size_t MostLines = 12;
  static constexpr const char* Title = "Log";
  static constexpr Vector2 ClearOfButtons{400, 10};
  std::deque<std::string> lines;

  void Created() override {
    Log::written.Subscribe(*this, [this](LogLevel, const std::string& line) {
      lines.push_back(line);
      if (lines.size() > MostLines) lines.pop_front();
    });
  }
  void Enabled() override {
    const auto content = [this] {
      for (const std::string& line : lines) DebugWindow::Label(line);
    };
    DebugWindow::Show(*this, Title, content, ClearOfButtons);
  }
  void Disabled() override { DebugWindow::Hide(Title); }
};
COMPONENT(DebugConsole);
