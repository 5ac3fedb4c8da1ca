#include "matchmaking/play_report.h"

#include "backend/account/account_manager.h"
#include "backend/analytics/tavik_analytics.h"
#include "base/clock.h"
#include "device/device.h"
#include "device/partners.h"
#include "matchmaking/network_manager.h"

static Values PlayFigures() {
  return {{"time", static_cast<float>(Clock::Unscaled())},
          {"fps", NetworkManager::Open().AverageInGameFPS()},
          {"credits", AccountManager::Credits()},
          {"gold", AccountManager::Gold()},
          {"rank", AccountManager::Rank()}};
}

void ReportPlay(const std::string& eventName, Values more) {
  more.merge(PlayFigures());
  TavikAnalytics::CustomEvent(eventName, more);
}

void NotePlay(const std::string& what, Values more) {
  more.merge(PlayFigures());
  more.merge(Values{{"username", AccountManager::Username()}, {"platform", Device::PlatformName()}});
  Analytics::Note(what, more);
}
