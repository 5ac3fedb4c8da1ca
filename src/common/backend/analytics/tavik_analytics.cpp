/*
 * Keeps an anonymous id in the sealed store and posts play events under it. The first frame asks
 * the backend for an id if the store has none, checks the reply and writes it. AnalyticsTrackEvent
 * adds common facts to an event and hands it to CustomEvent, which turns the values into JSON and
 * posts them. The stored id is all that the two halves share.
 */
#include "backend/analytics/tavik_analytics.h"

#include "backend/account/account_manager.h"
#include "backend/analytics/play_facts.h"
#include "backend/backend_client.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/store.h"
#include "device/device.h"
#include "objects/component_entry.h"

COMPONENT(TavikAnalytics);

constexpr std::string_view IdKey = "analytics_user_id_2";

// Looks through the whole body in any letter case, so a message such as "Fatal Error" counts too.
static bool SpeaksOfError(const WebAnswer& answer) {
  return Lower(answer.body).find("error") != std::string::npos;
}

// An id is kept for good, so a page from some proxy must not become one.
static bool CanBeId(std::string_view text) {
  constexpr size_t Longest = 128;
  return !text.empty() && text.size() <= Longest && text.find_first_of("<>\n") == text.npos;
}

std::string TavikAnalytics::AnalyticsUserID() {
  // The reply is stored as it came, so spaces and line breaks around it are taken off here, at
  // each read.
  return std::string(Trimmed(SealedStore().Read(IdKey, "")));
}

void TavikAnalytics::FirstFrame() {
  if (!AnalyticsUserID().empty()) return;
  BackendClient::Post(*this, "get_new_analytics_user_id.php", {{"platform", Device::PlatformName()}},
                      [](const WebAnswer& answer) {
                        // None of these early returns writes anything, so the store stays empty
                        // and the next FirstFrame asks again.
                        if (answer.Failed()) return;
                        // This must come before the next check: "none" is short and has no odd
                        // characters, so CanBeId would take it for an id.
                        if (answer.body == "none") return Log::Warning("user in gdpr/etc");
                        if (SpeaksOfError(answer) || !CanBeId(Trimmed(answer.body)))
                          return Log::Warning("dropped a reply that is no analytics id");
                        SealedStore().Write(IdKey, answer.body);
                      });
}

static Json JsonOf(const Values& values) {
  Json object = Json::Object();
  for (const auto& [key, value] : values) {
    // Numbers, flags and strings get a key in the object. A value of another kind is left out
    // without a word.
    const auto set = [&]<class Kind>(const Kind& held) {
      if constexpr (std::is_arithmetic_v<Kind> || std::is_same_v<Kind, std::string>) object.Set(key, held);
    };
    std::visit(set, static_cast<const ValueKinds&>(value));
  }
  return object;
}

void TavikAnalytics::CustomEvent(const std::string& eventName, const Values& eventData) {
  if (AnalyticsUserID().empty()) return;
  const WebForm form{
      {"user_id", AnalyticsUserID()}, {"event_name", eventName}, {"json_data", JsonOf(eventData).Dump()}};
  BackendClient::Post(
      AccountState::Current(), "analytics_record_event.php", form, [](const WebAnswer& answer) {
        constexpr size_t Quoted = 100;
        // A failure with an empty body logs nothing here, as BackendClient::Post has already
        // logged it.
        if (SpeaksOfError(answer))
          Log::WarnOnce("Recordevent error: ", answer.error, " ", answer.body.substr(0, Quoted));
      });
}

void TavikAnalytics::AnalyticsTrackEvent(const std::string& eventName, Values dataToSend) {
  const PlayFacts facts = PlayFacts::Now();
  // insert leaves a key that is there alone, so a caller's own "ping" wins over facts.ping.
  // Assigning by key would turn that round.
  dataToSend.insert({{"time", static_cast<float>(Clock::Unscaled())},
                     {"fps", facts.averageInGameFPS},
                     {"ping", facts.ping},
                     {"offline", facts.isOffline},
                     {"credits", AccountManager::Credits()},
                     {"gold", AccountManager::Gold()},
                     {"rank", AccountManager::Rank()}});
  // Without a count the key is missing, which is not the same as a count of 0.
  if (facts.playerCount) dataToSend.emplace("playercount", *facts.playerCount);
  CustomEvent(eventName, dataToSend);
}
