// Counts the experience of a match into the account's level. It only shows; the backend has booked it.
#include "backend/account/account_manager.h"
#include "base/clock.h"
#include "device/device.h"
#include "device/partners.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "widgets/bar_gauge.h"
#include "widgets/label.h"

namespace {
// Full at the highest level, which has no next.
float ShareOfRank(std::int64_t xp, int rank) {
  // A level that starts at 1000 XP with the next at 1500 has a span of 500, so 1250 XP passes on
  // 250 of 500. A span of zero or less skips that division and counts as a full bar.
  const std::int64_t start = RankTables::XPForRank(rank), span = RankTables::XPForRank(rank + 1) - start;
  return span > 0 ? ShareOfMost(float(xp - start), float(span)) : 1;
}

// The level reached goes into the event's name, as in "ranked_to_7" for 7. The "rank" among the
// data is what the account reports at that moment and need not be the same number. The frame rate
// falls back to 0 without a NetworkManager.
void NoteRankUp(int rank) {
  Analytics::Note(Text("ranked_to_", rank),
                  {{"time", Clock::Now()},
                   {"username", AccountManager::Username()},
                   {"fps", NetworkManager::Instance ? NetworkManager::Instance->AverageInGameFPS() : 0.f},
                   {"ping", RoomClient::RoundTrip()},
                   {"offline", RoomClient::IsOffline()},
                   {"playercount", int(RoomClient::Members().size())},
                   {"credits", AccountManager::Credits()},
                   {"gold", AccountManager::Gold()},
                   {"rank", AccountManager::Rank()},
                   {"platform", Device::PlatformName()}});
}
}  // namespace

// Everything shown follows from the time since Enabled and from the match result: LateUpdate turns
// the seconds into a number of XP, and ShowProgress derives level, texts and bars from that number
// alone.
class RankScreen : public Component {
  MEMBERS(RankScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Label>, xpEarnedThisMatchText);
  FIELD(Ref<Label>, addedXPText);
  FIELD(Ref<Label>, creditsText);  // once the backend has paid
  FIELD(Ref<Label>, currentRankText);
  FIELD(Ref<Label>, nextRankText);
  FIELD(Ref<Label>, currentRankXP);
  FIELD(Ref<Label>, nextRankXP);
  FIELD(Ref<Label>, xpUntilNextRankText);
  FIELD(Ref<BarGauge>, barBefore);  // in front, so that only the gain shows of the next
  FIELD(Ref<BarGauge>, barNow);
  FIELD(Ref<SceneObject>, continueButton);
  FIELD(Ref<Label>, countdownText);  // until it goes on by itself

 private:
  // The count runs from CountStart to CountEnd, so the button to go on appears at 2 s, while the
  // XP still rises.
  static constexpr float SecondsToContinue = 2, CountStart = 0.3f, CountEnd = 3;
  float timeShown = 0;
  Shown<int> counted, paid, secondsLeft;
  // The level last counted to, against which ShowProgress notices a step up.
  int currentRank = 0;

  static const MatchResult& Result() { return MatchManager::Instance->result; }

  void Enabled() override {
    timeShown = Clock::Now();
    // Forgotten so that the next LateUpdate writes the texts even if the numbers equal those of
    // the previous showing.
    counted.Forget();
    paid.Forget();
    // Begins at the level held before the match, so that reaching a higher one during the count is
    // noted as a step up.
    currentRank = RankTables::GetRankForXP(Result().xpBeforeIncrease);
    xpEarnedThisMatchText->text = Translate("XP Earned: <color=grey>[x]</color>", Text(Result().xpEarned));
  }

  void LateUpdate() override {
    const float seconds = Clock::Since(timeShown);
    // Rounded to whole XP: at a share of 0.5, 300 earned XP show as 150.
    const int added = int(Round(float(Result().xpEarned) * ShareOf(seconds, CountStart, CountEnd)));
    continueButton->SetActive(seconds >= SecondsToContinue);
    if (counted.Changes(added)) ShowProgress(added);
    // The account's credits now, less those before the match. The text stays empty until the
    // difference is above zero, and is written again if the balance changes later.
    if (const int credits = AccountManager::Credits() - Result().creditsBefore; paid.Changes(credits))
      creditsText->text = credits > 0 ? Translate("[x] CREDITS", Text("+", credits)) : "";
    const float left = MatchEnd::SecondsToVote - HUD::Instance->SecondsOnStage();
    // Rounded up, so 0.2 s left still reads 1.
    if (const int whole = int(std::ceil(left)); secondsLeft.Changes(whole)) countdownText->text = Text(whole);
  }

  void ShowProgress(int added) {
    const std::int64_t xp = Result().xpBeforeIncrease + added;
    const int rank = RankTables::GetRankForXP(xp);
    const std::int64_t next = RankTables::XPForRank(rank + 1);
    // The exchange stores the new level and yields the old one, so a level is noted once, in the
    // step that reaches it. A step across two levels notes the one it ends in.
    if (std::exchange(currentRank, rank) != rank) NoteRankUp(rank);
    addedXPText->text = Translate("+[x] XP", Text(added));
    currentRankText->text = Translate("RANK [x]", RankTables::GetRankName(rank));
    nextRankText->text = Translate("RANK [x]", RankTables::GetRankName(rank + 1));
    currentRankXP->text = Translate("[x] XP", Text(RankTables::XPForRank(rank)));
    nextRankXP->text = Translate("[x] XP", Text(next));
    // Both bars are measured against the level of the moment and so keep one scale. After a step
    // up, the XP from before the match lie below its start: 900 against a start of 1000 pass on
    // -100.
    barBefore->share = ShareOfRank(Result().xpBeforeIncrease, rank);
    barNow->share = ShareOfRank(xp, rank);
    // What is left to the next level appears once the count is complete, and not at the highest
    // level, where the next threshold is not above the XP.
    const bool isDone = added == Result().xpEarned;
    xpUntilNextRankText->text =
        isDone && next > xp ? Translate("[x] XP UNTIL NEXT RANK", Text(next - xp)) : "";
  }
};
COMPONENT(RankScreen);
