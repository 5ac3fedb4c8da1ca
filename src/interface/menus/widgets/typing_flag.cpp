// Keeps what is typed into a field from driving the robot.
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "widgets/focus.h"

class TypingFlag : public Component {
  MEMBERS(TypingFlag);
  static constexpr int order = UpdateOrder::Typing;  // before anything reads keys

 private:
  bool wasTyping = false;

  void Update() override {
    const bool isTyping = KeyboardFocus::IsTyping();
    if (std::exchange(wasTyping, isTyping) != isTyping) ScreenState::Current().typing = isTyping;
  }
};
COMPONENT(TypingFlag);
