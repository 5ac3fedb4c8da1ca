#include "widgets/controls/popup.h"

#include "device/input.h"
#include "objects/component_entry.h"
#include "widgets/canvas.h"
#include "widgets/controls/pressable.h"
#include "widgets/focus.h"

COMPONENT(Popup);

// A window with more text than the screen has room for shrinks, so that its buttons stay in reach.
class StaysOnScreen : public Widget {
  MEMBERS(StaysOnScreen);

  void Adjust(PanelManner& manner) override {
    const Panel& panel = OwnPanel();
    const float room = panel.Outer()->Extent().y;
    manner.swell *= room / std::max({room, panel.Extent().y * panel.scale.y, 1.f});
  }
};
COMPONENT(StaysOnScreen);

void Popup::Close() {
  if (!Object().IsActive()) return;
  Object().SetActive(false);
  closed.Raise();
}

void Popup::Enabled() {
  if (cross) cross->SetActive(!needsAnswer);
}

void Popup::Adjust(PanelManner& manner) {
  if (isCovered) manner.tint.a = 0;
}

// Where there is but one thing to press besides the cross, the keys for that press it.
void Popup::PressOnlyAnswer() {
  std::vector<Pressable*> answers = Object().AllBelow<Pressable>();
  std::erase_if(answers, [this](const Pressable* one) { return &one->Object() == cross; });
  if (answers.size() == 1) answers[0]->Clicked();
}

void Popup::LateUpdate() {
  static int closedInLayout = -1;  // one key closes one window
  const Panel* front = UnderPoint(OwnPanel().OnScreen().Middle());
  const Popup* frontmost = front ? front->Object().FindAbove<Popup>() : nullptr;
  isCovered = frontmost && frontmost != this;
  const bool closes = !needsAnswer && Input::WasPressed(Key::Escape);
  const bool confirms =
      !KeyboardFocus::Holder() && (Input::WasPressed(Key::Return) || Input::WasPressed(Key::Space));
  if (!(closes || confirms) || KeyboardFocus::IsTyping() || frontmost != this) return;
  if (std::exchange(closedInLayout, Canvas::LayoutNumber()) == Canvas::LayoutNumber()) return;
  closes ? Close() : PressOnlyAnswer();
}
