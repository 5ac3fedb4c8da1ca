#pragma once
#include "objects/content_call.h"
#include "widgets/controls/pressable.h"

class Button : public Pressable {
  MEMBERS(Button, Pressable);
  FIELD(ContentCall, press);
  FIELD(ContentCall, down);   // for what is held, such as the trigger
  FIELD(ContentCall, up);     // follows every down, also if the button is hidden meanwhile
  FIELD(bool, isOn) = false;  // shows it as the chosen one
  Event<> pressed;
  Event<bool> held;

  void Press();

 private:
  void Act() override { Press(); }
  void HoldChanged(bool isHeld) override;
  bool IsOn() const override { return isOn; }
};
