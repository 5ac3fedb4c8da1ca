/*
 * Runs a box that opens after a rewarded film: the prize is drawn before the film, and the reel
 * merely travels to it. FillBox draws and lays out the prizes, AdWatched asks the backend and
 * starts the spin, and Update moves the reel until its time is up and the answer is in. EndSpin
 * then shows the prize or the refusal. openingBox and readyToOpen mark the three states: ready,
 * spinning, and won but not yet cleared.
 */
#include "menus/lucky_box/lucky_box.h"

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/account/outbox.h"
#include "backend/ads_manager.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"
#include "base/store.h"
#include "catalogue/player_customizable.h"
#include "core/math_utils.h"
#include "device/ads.h"
#include "language/language_manager.h"
#include "matchmaking/play_report.h"
#include "menus/garage/garage_texts.h"
#include "menus/lucky_box/lucky_box_item.h"
#include "menus/main/menu_pages.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "sound/mixer.h"
#include "widgets/label.h"
#include "widgets/panel.h"

COMPONENT(LuckyBox);

// Each account has a box of its own.
static std::string OpenedKey() {
  return "timeLuckyBoxLastOpened" + Outbox::Player();
}

std::int64_t LuckyBox::SecondsLeft() {
  // The later of the local mark and the account's record decides. The cast cuts towards zero, so
  // with a cooldown of 3600 a box is still at 0 after 3600.5 seconds and becomes ready, at -1,
  // after 3601. The floor of -1 keeps long waits from growing ever more negative.
  const double passed = std::min(Clock::SinceUtc(SealedStore().Read<std::int64_t>(OpenedKey(), 0)),
                                 Clock::SinceUtc(AccountManager::Info().lastLuckyBox));
  return static_cast<std::int64_t>(std::max(Offers::Current().record.LuckyBoxCooldownSeconds - passed, -1.));
}

bool LuckyBox::LuckyBoxAvailable() {
  return SecondsLeft() < 0 && AccountManager::LoggedIn() && Ads::CanBeWatched();
}

void LuckyBox::Enabled() {
  // Coming back during a spin must not refill the box, as the prize already sent to the backend
  // would be replaced.
  if (!openingBox) ReadyToOpenNextItem();
}

// Who doesn't wait for the reel to stop has won all the same.
void LuckyBox::Disabled() {
  if (openingBox) AccountLogin::RedownloadAccountInfo();
}

void LuckyBox::ReadyToOpenNextItem() {
  readyToOpen = true;
  // Lets the next Update show the availability at once instead of up to a second later.
  timeLastUpdated = LongAgo;
  DiscardChildren(*itemWonParent);
  FillBox();
}

void LuckyBox::FillBox() {
  wonItem = LuckyPrize::Draw(LuckyPrize::CategoryAt(Chance().Real(0, 100)));
  indexOfWin = Chance().Whole(0, itemsPerBox);
  std::vector<LuckyPrize> prizes;
  for (int i = 0; i < itemsPerBox; i++) prizes.push_back(i == indexOfWin ? wonItem : LuckyPrize::DrawDecoy());
  // Every strip gets the same prizes in the same order, so the reel can jump by a whole length
  // without the eye noticing.
  std::vector<Ref<Panel>> strips = contentDuplicates;
  strips.push_back(itemContent);
  for (Panel* strip : strips) {
    DiscardChildren(strip->Object());
    for (const LuckyPrize& prize : prizes) AddRow<LuckyBoxItem>(*item, strip->Object()).Show(prize);
  }
  MoveTo(luckyBoxItemWidth / 2);  // so that one of them stands between the marks
  Log::Info("LUCKY BOX SIZE: ", luckyBoxItemWidth);
}

void LuckyBox::Update() {
  nextControl->SetActive(!openingBox && !readyToOpen);
  if (openingBox) {
    const auto seconds = static_cast<float>(Clock::Unscaled() - timeSpinStarted);
    MoveTo(spin.PlaceAfter(seconds));
    // Both are needed: a late answer holds the reel at its end, and an early one doesn't cut the
    // spin short.
    if (seconds >= LuckySpin::secondsToReach && answer) EndSpin();
  }
  if (openingBox || !readyToOpen) {
    luckyBoxAvailable->SetActive(false);
    luckyBoxUnavailable->SetActive(false);
  } else if (Clock::Unscaled() - timeLastUpdated >= 1) {
    timeLastUpdated = Clock::Unscaled();
    ShowAvailability();
  }
}

void LuckyBox::ShowAvailability() {
  const bool isAvailable = LuckyBoxAvailable();
  luckyBoxAvailable->SetActive(isAvailable);
  luckyBoxUnavailable->SetActive(!isAvailable);
  // When the wait is over but the box is still unavailable, a countdown would make no sense, so
  // the text speaks of the connection.
  luckyBoxAvailableInTimerText->text = SecondsLeft() < 0
                                           ? Translate("No connection to the server.")
                                           : Translate("Available in...<br>[x]", TimeLeftText(SecondsLeft()));
}

void LuckyBox::Open() {
  NotePlay("tried_watch_ad_for_lucky_box");
  loadingAdScreen->SetActive(Ads::CanBeWatched());
  AdsManager::ShowRewardedAd(
      *this, [this] { AdWatched(); }, [this](AdEvent) { AdError(); });
}

// The backend is asked before the reel stands still: what it refuses must not be shown as won.
void LuckyBox::AdWatched() {
  constexpr double SecondsBeforeSpin = 1;
  NotePlay("watched_ad");
  loadingAdScreen->SetActive(false);
  // Starts the cooldown before the backend has answered; EndSpin takes the mark away again after
  // most refusals.
  SealedStore().Write(OpenedKey(), static_cast<std::int64_t>(Clock::Utc()));
  // A prize of 500 gold goes out as gold 500 and credits 0.
  const auto amountOf = [&](RewardCategory kind) { return wonItem.category == kind ? wonItem.amount : 0; };
  // Must come before the request: an old answer would end the new spin, and clearing later could
  // wipe out a quick reply.
  answer.reset();
  AccountRequests::OpenedLuckyBox(wonItem.part, amountOf(RewardCategory::Gold),
                                  amountOf(RewardCategory::Credits), *this,
                                  [this](const std::string& whyNot) { answer = whyNot; });
  // Not before, or who reads along could leave and come back until the box holds the best.
  Log::Info("THING WON: ", NameOf(wonItem.category), " ", wonItem.part ? wonItem.part->name : "", " ",
            wonItem.amount);
  openingBox = true;
  readyToOpen = false;
  // Lies a second ahead, so the elapsed time in Update starts out negative.
  timeSpinStarted = Clock::Unscaled() + SecondsBeforeSpin;
  // Built from the index that FillBox chose, so the box must not be refilled between here and the
  // end of the spin.
  spin = LuckySpin(luckyBoxItemWidth, itemsPerBox, indexOfWin);
  Log::Info("END POS: ", spin.PlaceAfter(LuckySpin::secondsToReach), " SEC: ", LuckySpin::secondsToReach);
}

void LuckyBox::AdError() {
  loadingAdScreen->SetActive(false);
}

void LuckyBox::MoveTo(float place) {
  const float length = luckyBoxItemWidth * static_cast<float>(itemsPerBox);
  // With 10 items of width 200 the length is 2000, so place 1300 wraps to -700 and the selection
  // is (1000 - 700) / 200, cut to 1.
  const float x = WrapDouble(place, -length / 2, length / 2);
  contents->position.x = x;
  const int selection = static_cast<int>((length / 2 + x) / luckyBoxItemWidth);
  // The exchange stands first so that the selection is kept up to date outside a spin too, where
  // no sound plays.
  if (std::exchange(indexOfCurrentSelection, selection) != selection && openingBox)
    Mixer::Play(onItemSwitchSound);
}

void LuckyBox::EndSpin() {
  openingBox = false;
  AccountLogin::RedownloadAccountInfo();
  // Update calls this only with an answer present. An empty one means that the prize was granted;
  // any other text is shown as a notice, and the box is filled afresh without showing the prize.
  if (!answer->empty()) {
    // It was opened on another machine, and the account knows when.
    if (*answer != AccountRequests::RewardFollows) SealedStore().Remove(OpenedKey());
    MenuPages::Around(*this).ShowNotice(ReadableReply(*answer));
    return ReadyToOpenNextItem();
  }
  // readyToOpen stays false here, so Update brings up nextControl and the prize remains until the
  // box is made ready again.
  LuckyBoxItem& won = AddRow<LuckyBoxItem>(*item, *itemWonParent);
  won.Show(wonItem);
  won.ItemWon();
  Mixer::Play(onItemWin);
}

// The way to the box from the home screen, which says whether it is worth going.
class LuckyBoxDoor : public Component {
  MEMBERS(LuckyBoxDoor);
  FIELD(Ref<Label>, note);

 private:
  void Created() override {
    // The timer keeps the countdown going, the event covers a change of language in between, and
    // the direct call fills the note before the first tick.
    Every(1, &LuckyBoxDoor::Refresh);
    LanguageManager::changed.Subscribe(*this, &LuckyBoxDoor::Refresh);
    Refresh();
  }
  void Refresh() {
    const std::int64_t left = LuckyBox::SecondsLeft();
    // The added minute keeps the last stretch from reading as nothing: 30 seconds left are passed
    // on as 90.
    note->text =
        left < 0 ? Translate("Ready to open") : Translate("Next box in [x]", HoursAndMinutes(left + 60));
  }
};
COMPONENT(LuckyBoxDoor);
