// A window over all else. It is open while its object is active.
#pragma once
#include "base/event.h"
#include "objects/update_order.h"
#include "widgets/panel.h"

class Popup : public Widget {
  MEMBERS(Popup);
  static constexpr int order = UpdateOrder::Last;  // whoever else looks at a key still finds it open
  FIELD(bool, needsAnswer) = false;                // then it has no cross, and Escape leaves it open
  FIELD(Ref<SceneObject>, cross);
  Event<> closed;

  void Open() { Object().SetActive(true); }
  OPERATION(Open)
  void Close();
  OPERATION(Close)
  void Adjust(PanelManner& manner) override;

 private:
  bool isCovered = false;  // by another one, whose text would stand among its own

  void PressOnlyAnswer();
  void Enabled() override;
  void LateUpdate() override;
};
