#include "backend/ads_manager.h"
#include "backend/analytics/play_facts.h"
#include "backend/analytics/screen_time.h"
#include "backend/analytics/tavik_analytics.h"
#include "base/json_tree.h"
#include "common/backend/backend_stage.h"
#include "objects/game.h"
#include "sound/mixer.h"

TEST_CASE_FIXTURE(GameWithManagers,
                  "an ad is silent while it runs, and tells its last caller once how it ended") {
  Start();
  std::string told, expected = "failed";
  const auto show = [&](std::string caller) {
    AdsManager::ShowRewardedAd(
        *this, [&, caller] { told += caller; },
        [&](AdEvent why) { told += why == AdEvent::Closed ? "skipped" : "failed"; });
  };
  SUBCASE("watched") {
    show("first");
    show(expected = "second");
    Run(Ads::ClipSeconds - 0.5f);
    CHECK(Mixer::isMuted);
    CHECK(told == "");
  }
  SUBCASE("skipped") {
    show("reward");
    Run(1);
    Ads::Skip();
    expected = "skipped";
  }
  SUBCASE("not to be had") {
    Ads::isFailing = true;
    show("reward");
  }
  Run(1);
  Ads::Show(AdKind::Rewarded);  // one that nobody asked for pays nobody
  Run(Ads::ClipSeconds + 1);
  CHECK(told == expected);
  CHECK(!Mixer::isMuted);
}

TEST_CASE_FIXTURE(ScriptedBackend,
                  "events go out only under an id that the backend gave, which is asked for once") {
  for (const std::string reply : {"none", "An ERROR", "<html>", ""}) {
    answers["get_new_analytics_user_id.php"] = {reply};
    Start();
    TavikAnalytics::CustomEvent("unheard", {});
    Game::Close();
  }
  CHECK(asked["analytics_record_event.php"].empty());
  for (const std::string reply : {"77\n", "88"}) {
    answers["get_new_analytics_user_id.php"] = {reply};
    Game::Close();
    Start();
  }
  PlayFacts::gathering.Subscribe(*this, [](PlayFacts& facts) { facts.playerCount = 6; });
  TavikAnalytics::AnalyticsTrackEvent("heard", {{"gold", "lots"}});
  const Json values = *Json::Parse(Last("analytics_record_event.php").Field("json_data"));
  CHECK(Last("analytics_record_event.php").Field("user_id") == "77");
  CHECK(values["playercount"].AsWhole() == 6);
  CHECK(values["gold"].AsText() == "lots");
  CHECK(asked["logoff_screen.php"].empty());  // nobody has consented
}

TEST_CASE_FIXTURE(GameWithManagers,
                  "a frame counts for the first screen of the highest priority, or for the last one") {
  Start();
  frameTime = 0.1f;
  AnalyticsManager::OnScreen(ScreenType::PlayingGame, 0);
  AnalyticsManager::OnScreen(ScreenType::HangarInGame, 10);
  AnalyticsManager::OnScreen(ScreenType::Paused, 10);
  Run(1);
  AnalyticsManager::OnScreen(ScreenType::PlayingGame, 0);
  Run(0.5f);
  CHECK(AnalyticsManager::GetScreenTime(ScreenType::HangarInGame) == doctest::Approx(1));
  CHECK(AnalyticsManager::GetScreenTime(ScreenType::PlayingGame) == doctest::Approx(0.5));
  CHECK(AnalyticsManager::GetScreenTime(ScreenType::Paused) == 0);
}
