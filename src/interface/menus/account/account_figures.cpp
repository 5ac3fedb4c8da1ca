// What screens show of the account. Each part keeps itself up to date, wherever a layout puts it.
#include "backend/account/account_manager.h"
#include "base/easing.h"
#include "core/bad_words.h"
#include "core/session.h"
#include "language/language_manager.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "objects/reference.h"
#include "widgets/bar_gauge.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

// Keeps labels and gauges in step with the account. The base class calls Refresh once at creation
// and again whenever a record is applied or the language changes, so a subclass only has to say
// how its parts are filled from AccountManager, RankTables and Session. PlayerCard also watches
// the clan tag in Update, and XPBoost refreshes once a second, as neither the tag nor the time
// left depends on those two events. Some subclasses switch their own object on or off as part of
// Refresh.
class AccountDisplay : public Component {
 protected:
  virtual void Refresh() = 0;
  void Created() override {
    // Refresh is virtual, so this pointer to the base's method reaches the subclass's own.
    AccountManager::recordApplied.Subscribe(*this, &AccountDisplay::Refresh);
    LanguageManager::changed.Subscribe(*this, &AccountDisplay::Refresh);
    Refresh();
  }
};

class TopBar : public AccountDisplay {
  MEMBERS(TopBar);
  FIELD(Ref<Label>, goldText);
  FIELD(Ref<Label>, creditsText);

 private:
  void Refresh() override {
    goldText->text = InThousands(AccountManager::Gold());
    creditsText->text = InThousands(AccountManager::Credits());
  }
};
COMPONENT(TopBar);

class PlayerCard : public AccountDisplay {
  MEMBERS(PlayerCard);
  FIELD(Ref<Label>, publicNameText);
  FIELD(Ref<Label>, rankNumber);
  FIELD(Ref<Label>, rankText);
  FIELD(Ref<BarGauge>, rankProgress);

 private:
  std::string shownClan;
  void Update() override {
    if (shownClan != Session::Current().clanTag) Refresh();
  }

  void Refresh() override {
    const std::string &name = AccountManager::Username(), &clan = Session::Current().clanTag;
    // Remembered at each refresh, whatever caused it; otherwise Update would find a difference and
    // refresh in every frame.
    shownClan = clan;
    // An empty name and one with a bad word both show as a guest. Other names are defused, so that
    // tags typed into them aren't taken for markup by the label.
    publicNameText->text = name.empty() || HasBadWord(name) ? Translate("Guest") : WithTagsDefused(name);
    const int rank = AccountManager::Rank();
    rankNumber->text = RankTables::GetRankName(rank, false);
    rankText->text = (clan.empty() ? "" : Text("[", WithTagsDefused(clan), "]  ")) +
                     Translate("Rank [x]", rankNumber->text);
    const std::int64_t from = RankTables::XPForRank(rank), span = RankTables::XPForRank(rank + 1) - from;
    // The share of the way between two ranks: from 1000 to 1500, 1250 XP give 0.5. Where the next
    // rank needs no more than this one, the bar is full and nothing is divided by zero.
    rankProgress->share = span > 0 ? Clamp01(float(AccountManager::XP() - from) / float(span)) : 1;
  }
};
COMPONENT(PlayerCard);

class AccountStatistics : public AccountDisplay {
  MEMBERS(AccountStatistics);
  FIELD(Ref<Label>, rankedRankText);
  FIELD(Ref<Label>, nextRankText);
  FIELD(Ref<BarGauge>, rankedProgress);
  FIELD(Ref<Label>, rankProgressPercentage);
  FIELD(Ref<Label>, kills);
  FIELD(Ref<Label>, deaths);
  FIELD(Ref<Label>, kdr);
  FIELD(Ref<Label>, hoursPlayed);
  FIELD(Ref<Label>, matchWins);
  FIELD(Ref<Label>, matchLosses);

 private:
  void Refresh() override {
    const AccountInfo& account = AccountManager::Info();
    ShowRanked(account.rankedPoints);
    kills->text = InThousands(account.kills);
    deaths->text = InThousands(account.deaths);
    // Without a death the kills are divided by 1: 7 kills and 0 deaths give 7.00.
    kdr->text = Fixed(double(account.kills) / std::max(account.deaths, 1), 2);
    // Clamped as a float before the cast, because a value too large for the integer would be
    // undefined. 5400 seconds become 90 minutes, shown as 1 hour and 30 minutes.
    const auto minutes = static_cast<std::int64_t>(std::clamp(account.timeplayed, 0.f, 1e12f) / 60);
    hoursPlayed->text =
        TranslateWith("[x]h:[y]m", {{"[x]", TwoDigits(minutes / 60)}, {"[y]", TwoDigits(minutes % 60)}});
    matchWins->text = InThousands(account.matchesWon);
    matchLosses->text = InThousands(account.matchesLost);
  }

  void ShowRanked(float points) {
    const auto next = static_cast<float>(RankTables::PointsAtNextLevel(points));
    const std::string name = RankTables::RankedModeRankName(points),
                      nextName = RankTables::RankedModeRankName(next);
    rankedRankText->text = Upper(Translate(name));
    // Several levels can share a name, and then there is no next one to announce.
    nextRankText->text = nextName == name ? "" : Translate("next: [x]", Upper(Translate(nextName)));
    // Counted back from the next level: with 10 matches per level, 37 points and the next level at
    // 40, it is 1 - 3 / 10, or 70%.
    rankedProgress->share = Clamp01(1 - (next - points) / RankTables::matchesPerRankLevelInName);
    rankProgressPercentage->text = Text(static_cast<int>(Round(rankedProgress->share * 100)), "%");
  }
};
COMPONENT(AccountStatistics);

class DisableForKills : public AccountDisplay {
  MEMBERS(DisableForKills);
  FIELD(int, minKillsToDisplay) = 5;

 private:
  // The limit itself counts: with 5 set, 5 kills show the object and 4 hide it.
  void Refresh() override { Object().SetActive(AccountManager::Info().kills >= minKillsToDisplay); }
};
COMPONENT(DisableForKills);

// Its object shows only while a boost runs.
class XPBoost : public AccountDisplay {
  MEMBERS(XPBoost);
  FIELD(Ref<Label>, xpText);

 private:
  void Created() override {
    // This override hides the base's Created, which has to be called for the subscriptions and the
    // first refresh.
    AccountDisplay::Created();
    Every(1, &XPBoost::Refresh);
  }

  void Refresh() override {
    const auto seconds =
        static_cast<int>(std::clamp(AccountManager::timespanRemainingOnXPMultiplier(), 0., 1e9));
    const float factor = AccountManager::xpMultiplierFactor();
    // The seconds are already whole here, so the last half second counts as 0 and hides the boost.
    // A factor of 1 or less is no boost either.
    Object().SetActive(seconds > 0 && factor > 1);
    if (!Object().IsActive()) return;
    std::string left =
        Text(Translate("[x]m", Text(seconds / 60 % 60)), " ", Translate("[x]s", Text(seconds % 60)));
    // Hours are put in front only when there are some: 3725 seconds read 1h 2m 5s, but 125 read 2m
    // 5s.
    if (const int hours = seconds / 3600) left = Text(Translate("[x]h", Text(hours)), " ", left);
    xpText->text = TranslateWith("[x]x EXP [y]", {{"[x]", Shortest(factor)}, {"[y]", left}});
  }
};
COMPONENT(XPBoost);
