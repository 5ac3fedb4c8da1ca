// A window over all else. It is open while its object is active.
#pragma once
#include "base/event.h"
#include "widgets/panel.h"

class Popup : public Component {
  MEMBERS(Popup);
  FIELD(bool, needsAnswer) = false;  // then it has no cross, and Escape leaves it open
  FIELD(Ref<SceneObject>, cross);
  Event<> closed;

  void Open() { Object().SetActive(true); }
  OPERATION(Open)
  void Close();
  OPERATION(Close)

 private:
  void Enabled() override;
  void Update() override;
};
