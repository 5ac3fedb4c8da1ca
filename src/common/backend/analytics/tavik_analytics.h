// Events of play for the backend, under a number that it hands out and that is tied to no account.
#pragma once
#include "base/value.h"
#include "objects/component.h"

class TavikAnalytics : public Component {
  MEMBERS(TavikAnalytics);

  // Numbers, flags and texts. An event is dropped while there is no id, and when its post fails.
  static void CustomEvent(const std::string& eventName, const Values& eventData);
  // With time, frame rate, ping, balances and level added, where the caller gives none of that name.
  static void AnalyticsTrackEvent(const std::string& eventName, Values dataToSend = {});
  static std::string AnalyticsUserID();

 private:
  void FirstFrame() override;
};
