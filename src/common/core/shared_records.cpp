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
