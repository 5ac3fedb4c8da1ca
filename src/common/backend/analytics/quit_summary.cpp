/*
 * Posts a last report to the backend: one line of text on the state of the game, and a form field
 * for the time on each screen. The facts are gathered at the moment of the call, so those who
 * supply them must still be subscribed then.
 */
#include "backend/analytics/quit_summary.h"

#include "backend/account/account_state.h"
#include "backend/analytics/play_facts.h"
#include "backend/analytics/screen_time.h"
#include "backend/backend_client.h"
#include "base/clock.h"
#include "base/text.h"
#include "core/screen_state.h"
#include "device/device.h"
#include "objects/scene.h"

static std::string Situation(float now) {
  const PlayFacts facts = PlayFacts::Now();
  std::string line =
      Text(Device::PlatformName(), " scene ", Scenes::Active().name, " timeInGame ", now, " FPS ",
           facts.averageInGameFPS, " ads watched ", AccountState::Current().adsWatchedThisSession,
           " connection ", facts.connectionState, facts.isOffline ? " offlinemode" : "");
  // Without a local player this whole part is missing, so whoever reads the line can't count on a
  // fixed number of words.
  if (const auto& player = facts.player)
    line += Text(" kills ", player->kills, " deaths ", player->deaths, " ping ", facts.ping, " score ",
                 player->score, " player count ", facts.playerCount.value_or(0), " health ", player->health,
                 " time since last death ", player->timeSinceLastDeath, " timeslocalplayerinstantiated ",
                 player->timesInstantiated);
  if (ScreenState::Current().matchEndVisible) line += " matchCompleteOverlayShown";
  if (ScreenState::Current().garageVisible) line += " CustomizeScreenVisible";
  return line;
}

void PostQuitSummary() {
  // Read once, so that timeInGame in the text and TotalTimeReal agree.
  const auto now = static_cast<float>(Clock::Unscaled());
  const AccountState& state = AccountState::Current();
  WebForm form{
      {"platform", Device::PlatformName()}, {"username", state.loggedInUsername}, {"screen", Situation(now)}};
  float total = 0;
  for (const ScreenType screen : Enumerators<ScreenType>()) {
    // The field is named after the enumerator, as in TimeIn_MainMenu, so renaming a ScreenType
    // changes what the backend receives.
    form.push_back({Text("TimeIn_", NameOf(screen)), Text(AnalyticsManager::GetScreenTime(screen))});
    total += AnalyticsManager::GetScreenTime(screen);
  }
  // The first total sums the frames booked to screens, the second is the clock's.
  form.insert(form.end(), {{"TotalTime", Text(total)}, {"TotalTimeReal", Text(now)}});
  BackendClient::Post(state, "logoff_screen.php", form);
}
