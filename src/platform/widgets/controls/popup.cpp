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

void Popup::Adjust(PanelManner& manner) {
  if (isCovered) manner.tint.a = 0;
}

void Popup::Update() {
  static int closedInLayout = -1;  // one key closes one window
  const Panel* front = UnderPoint(OwnPanel().OnScreen().Middle());
  const Popup* frontmost = front ? front->Object().FindAbove<Popup>() : nullptr;
  isCovered = frontmost && frontmost != this;
  if (needsAnswer || !Input::WasPressed(Key::Escape) || KeyboardFocus::IsTyping()) return;
  if (frontmost == this && std::exchange(closedInLayout, Canvas::LayoutNumber()) != Canvas::LayoutNumber())
    Close();
}
