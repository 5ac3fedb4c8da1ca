#include "widgets/controls/popup.h"

#include "device/input.h"
#include "objects/component_entry.h"
#include "widgets/canvas.h"
#include "widgets/focus.h"

COMPONENT(Popup);

void Popup::Close() {
  if (!Object().IsActive()) return;
  Object().SetActive(false);
  closed.Raise();
}

void Popup::Enabled() {
  if (cross) cross->SetActive(!needsAnswer);
}

void Popup::Update() {
  static int closedInLayout = -1;  // one key closes one window
  if (needsAnswer || !Input::WasPressed(Key::Escape) || KeyboardFocus::IsTyping()) return;
  const Panel& own = Panel::Of(Object());
  const Panel* front = UnderPoint(own.OnScreen().Middle());
  if (front && front->IsWithin(own) &&
      std::exchange(closedInLayout, Canvas::LayoutNumber()) != Canvas::LayoutNumber())
    Close();
}
