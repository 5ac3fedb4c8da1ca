// What the player gets for watching a film: credits, gold, or more experience for a while.
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/account/outbox.h"
#include "backend/ads_manager.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/store.h"
#include "language/language_manager.h"
#include "matchmaking/play_report.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_texts.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/controls/popup.h"
#include "widgets/label.h"

// The backend pays each account no sooner, so the wait outlasts the run.
static std::string WatchedKey() {
  // The player is part of the key, so accounts that share a machine wait separately.
  return "timeAdLastWatched" + Outbox::Player();
}

// Both operations go through Show, which notes the reward in awaited and starts the film;
// AdWatched reads it afterwards to choose the request. Gold and credits share one wait, kept in
// the store and in the account. The experience boost has no part in that wait: HandleXPBoostScreen
// decides on it whenever the object is enabled.
class RewardedFilms : public GarageSection {
  MEMBERS(RewardedFilms);
  FIELD(std::vector<Ref<SceneObject>>, watchAdButtons);
  FIELD(Ref<Label>, adGoldText);
  FIELD(Ref<Label>, adCreditsText);
  FIELD(Ref<SceneObject>, adGoldImg);
  FIELD(Ref<SceneObject>, adCreditsImg);
  FIELD(Ref<SceneObject>, loadingAdScreen);
  FIELD(Ref<Popup>, xpBoostScreen);
  FIELD(Ref<Label>, xpBoostDescriptionText);
  FIELD(Ref<Label>, xpBoostButtonFactorText);
  FIELD(Ref<Label>, xpBoostButtonTimeText);

  void Refresh() override {}

  void WatchAd(bool gold) {
    // A film for gold also holds back the one for credits, and the other way round.
    if (SecondsUntilNextAd() > 0) return;
    ReportPlay("tried_watch_ad");
    Show(gold ? Reward::Gold : Reward::Credits);
  }
  OPERATION(WatchAd)

  void WatchAdForXPBoost() {
    xpBoostScreen->Object().SetActive(false);
    ReportPlay("tried_watch_ad_for_xp");
    Show(Reward::Experience);
  }
  OPERATION(WatchAdForXPBoost)

 private:
  enum class Reward { Gold, Credits, Experience };
  Reward awaited{};
  // Minus infinity puts the last refusal endlessly far back, so the first offer of a run passes
  // the delay test.
  double timeLastRefusedXPBoostOffer = -INFINITY;

  static const StartupRecord& Promised() { return Offers::Current().record; }

  // The smaller elapsed time belongs to the later of the two marks, so that one decides. With a
  // wait of 600 seconds, a local mark 100 seconds old and an account record 5000 seconds old, 500
  // remain. Without a local mark the 0 stands for 1970, and the account decides. Zero or less
  // means ready.
  static double SecondsUntilNextAd() {
    return GameSettings::General().timeBetweenWatchAds -
           std::min(Clock::SinceUtc(SealedStore().Read<std::int64_t>(WatchedKey(), 0)),
                    Clock::SinceUtc(AccountManager::Info().lastAd));
  }

  void Created() override {
    // Closing the popup counts as a refusal. The time is kept in memory, so it doesn't outlast
    // this component.
    xpBoostScreen->closed.Subscribe(*this, [this] { timeLastRefusedXPBoostOffer = Clock::Unscaled(); });
  }

  void Enabled() override {
    // A film that was under way when the garage closed may have left this screen up.
    loadingAdScreen->SetActive(false);
    HandleXPBoostScreen();
  }

  void Update() override {
    // Read once, so that the texts and the pictures agree within a frame.
    const double wait = SecondsUntilNextAd();
    const bool isReady = wait <= 0;
    // The rewards on the buttons come from the startup record, so the buttons wait for it.
    for (SceneObject* button : watchAdButtons) button->SetActive(Offers::Current().gotStartupRecord);
    adGoldText->text = isReady ? Text("+", Promised().WatchAdGoldReward) : MinutesAndSeconds(wait);
    adCreditsText->text = isReady ? Text("+", Promised().WatchAdCreditsReward) : MinutesAndSeconds(wait);
    adGoldImg->SetActive(isReady);
    adCreditsImg->SetActive(isReady);
  }

  void Show(Reward reward) {
    // Both steps come before the call, so that a callback that fires at once finds the right
    // reward and has a screen to take down.
    awaited = reward;
    loadingAdScreen->SetActive(true);
    AdsManager::ShowRewardedAd(
        *this, [this] { AdWatched(); }, [this](AdEvent why) { AdError(why); });
  }

  void AdWatched() {
    ReportPlay("watched_ad");
    loadingAdScreen->SetActive(false);
    const auto sayWhyNot = [this](const std::string& why) { Garage().Tell(ReadableReply(why), 4); };
    // Returns before the mark is written: a film for experience doesn't start the wait for gold
    // and credits.
    if (awaited == Reward::Experience) return AccountRequests::GetXPMultiplier(*this, sayWhyNot);
    const bool isGold = awaited == Reward::Gold;
    // Written before the backend answers, and kept even if it refuses, so the wait starts with the
    // film and not with the payment.
    SealedStore().Write(WatchedKey(), static_cast<std::int64_t>(Clock::Utc()));
    AccountRequests::WatchedAd(
        isGold, *this,
        [this, isGold](int reward) {
          Garage().Tell(Translate(isGold ? "You have received [x] gold" : "You have received [x] credits",
                                  Text(reward)),
                        4);
        },
        sayWhyNot);
  }

  void AdError(AdEvent why) {
    loadingAdScreen->SetActive(false);
    if (why == AdEvent::ShowFailed)  // who closed a film knows why it paid nothing
      Garage().Tell(Translate("No advertisement available. No credits rewarded."), 2);
  }

  void HandleXPBoostScreen() {
    const GameGeneralSettings& rules = GameSettings::General();
    const float factor = Promised().xpBoostFactor, seconds = Promised().xpBoostSecondsDuration;
    // The strict comparisons keep an empty promise off the screen: a factor of 1 or a duration of
    // 0 offers nothing. With a delay of 300 seconds, a popup closed at 1000 comes back only after
    // 1300, and only when the object is enabled again.
    const bool isOffered = rules.showXPBoostScreen && AccountManager::Info().kills >= 1 &&
                           Clock::Unscaled() - timeLastRefusedXPBoostOffer > rules.xpBoostScreenDelay &&
                           AccountManager::secondsRemainingOnXPMultiplier() <= 0 && seconds > 0 && factor > 1;
    xpBoostScreen->Object().SetActive(isOffered);
    if (!isOffered) return;
    const std::string time = HoursAndMinutes(seconds);
    xpBoostButtonFactorText->text = Translate("[x]X EXP", Shortest(factor));
    xpBoostButtonTimeText->text = time;
    xpBoostDescriptionText->text = TranslateWith("Earn <color=lime>[x]X EXP</color> for the next [y]",
                                                 {{"[x]", Shortest(factor)}, {"[y]", time}});
  }
};
COMPONENT(RewardedFilms);
