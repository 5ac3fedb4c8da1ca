// The roundup at the end of a match: what the player earned, counted up kind by kind.
#include "base/clock.h"
#include "base/easing.h"
#include "effects/sound_player.h"
#include "hud/hud_look.h"
#include "hud/markers/over_view.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "widgets/label.h"

// Shows the match's earnings row by row, each counting up from nothing. PointsCounter hides all
// rows when it is enabled, then walks them in order every frame and gives each the time that is
// left after the rows before it. A PointsRow turns its share of that time into text, from the
// robot's tally or, for the total, from the match's result. The order of the rows matters: the
// last one gets the closing sound.
class PointsRow : public Component {
  MEMBERS(PointsRow);
  FIELD(std::string, category);     // of the robot's tally, or "total"
  FIELD(std::string, countedName);  // with [x] for how many, where that is worth telling
  FIELD(std::string, nameOfOne);
  FIELD(bool, isAlwaysListed) = true;  // otherwise only once it is in the tally
  FIELD(Ref<Label>, nameText);
  FIELD(Ref<Label>, pointsText);

  bool IsListed() const { return isAlwaysListed || Tally(); }

  void Show(float share) {
    const MatchManager& match = *MatchManager::Instance;
    // A category that is missing from the tally counts as zeros, so a row that is always listed
    // can still be shown.
    const PointsForMatch tally = Tally() ? *Tally() : PointsForMatch{};
    const bool isTotal = category == "total", isBoosted = !isTotal && match.myXPFactorThisRound > 1;
    // The total is taken as the match gives it, while the other rows apply the factor here: 150
    // points at a factor of 2 count up to 300.
    const float earned =
        isTotal ? float(match.result.xpEarned) : float(tally.pointsTotal) * match.myXPFactorThisRound;
    const int counted = int(Round(earned * share));
    // The texts are rebuilt only when the count or the rounded number differs from what is shown.
    if (!shown.Changes({tally.count, counted})) return;
    if (!countedName.empty())
      nameText->text = Translate(tally.count == 1 ? nameOfOne : countedName, Text(tally.count));
    pointsText->text = Text(Translate("+[x] EXP", Text(counted)),
                            isBoosted ? Text("(", match.myXPFactorThisRound, "x)") : "");
  }

 private:
  Shown<std::pair<int, int>> shown;

  // Null without a robot or without such a category. The pointer leads into the robot's own map,
  // so it is used at once and not kept.
  const PointsForMatch* Tally() const {
    if (!Player::LocalPlayer) return nullptr;
    const auto found = Player::LocalPlayer->pointsForMatch.find(category);
    return found == Player::LocalPlayer->pointsForMatch.end() ? nullptr : &found->second;
  }
};
COMPONENT(PointsRow);

class PointsCounter : public Component {
  MEMBERS(PointsCounter);
  FIELD(Ref<SoundPlayer>, soundPlayer);
  FIELD(Asset<Sound>, rowSound);
  FIELD(Asset<Sound>, textCalculationSound);  // while a row counts up
  FIELD(Asset<Sound>, totalSound);

 private:
  std::vector<PointsRow*> pointsUI;
  float timeShown = 0, timeLastTick = 0;

  void Enabled() override {
    timeShown = Clock::Now();
    // Asks for inactive rows too, since the loop below leaves them switched off and they must be
    // found again the next time.
    pointsUI = Object().AllBelow<PointsRow>(Which::InactiveToo);
    for (PointsRow* row : pointsUI) row->Object().SetActive(false);
  }

  void LateUpdate() override {
    constexpr float RowSeconds = 0.5f, CountSeconds = 0.4f, TickSeconds = 0.07f, Volume = 0.7f;
    if (!MatchManager::Instance) return;
    float seconds = Clock::Since(timeShown);
    for (PointsRow* row : pointsUI) {
      // A row that is not listed is passed over before any time is taken off, so it leaves no
      // pause. The third listed row begins after 1 second.
      if (seconds < 0 || !row->IsListed()) continue;
      // A row is inactive only until its turn comes, so its sound plays once. The last row first
      // silences whatever is still playing.
      if (!row->Object().IsActive()) {
        if (row == pointsUI.back()) soundPlayer->StopAllAudio();
        soundPlayer->PlayAudioClip(row == pointsUI.back() ? totalSound : rowSound, {.volume = Volume});
      }
      row->Object().SetActive(true);
      // Counting takes 0.4 of the 0.5 seconds between rows, so no two rows tick at once and they
      // can share the time of the last tick.
      if (seconds < CountSeconds && Clock::Since(timeLastTick) > TickSeconds) {
        timeLastTick = Clock::Now();
        soundPlayer->PlayAudioClip(textCalculationSound, {.volume = Volume});
      }
      row->Show(ShareOfMost(seconds, CountSeconds));
      seconds -= RowSeconds;
    }
  }
};
COMPONENT(PointsCounter);
