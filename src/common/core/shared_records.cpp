// The records that all floors share. Each game begins with new ones.
#include "core/debug_values.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "objects/per_game.h"

ScreenState& ScreenState::Current() {
  return PerGame<ScreenState>();
}
FrameContext& FrameContext::Current() {
  return PerGame<FrameContext>();
}
Session& Session::Current() {
  return PerGame<Session>();
}
DebugValues& DebugValues::Current() {
  return PerGame<DebugValues>();
}

void DebugValues::AddToLine(std::string_view note) {
  constexpr size_t Longest = 2000;
  line.append("[").append(note).append("] ");
  if (line.size() > Longest) line.erase(0, line.find('[', line.size() - Longest));
}
