#include "backend/account/data_consent.h"
#include "objects/component_entry.h"

// Hides its button from children, who may not chat: it would do nothing.
class ChatButton : public Component {
  MEMBERS(ChatButton);

 private:
  void Enabled() override {
    if (!DataConsent::IsOldEnough()) Object().SetActive(false);
  }
};
COMPONENT(ChatButton);
