// The clock, and on either side of it how the own side and the other stand.
#include "core/session.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "tuning/gamemodes.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"
#include "widgets/panel_motion.h"

namespace {
// The most kills of a single robot, not a sum: the own one's, or those of the best of all others.
// It is 0 if there is none.
int KillsOf(bool ownRobot) {
  int most = 0;
  for (const Player* robot : Players::All())
    if (robot->isMine == ownRobot) most = std::max(most, robot->kills);
  return most;
}

// Without two teams the number of the team is ignored and all the living count.
int AliveIn(int team) {
  return int(std::ranges::count_if(Players::All(), [&](const Player* robot) {
    return robot->IsAlive() && (robot->team == team || !Gamemodes::TwoTeams());
  }));
}

// The one measure of who leads, used for the points on both sides and for the colour of the clock.
// The teams are numbered 0 and 1, so 1 - OwnTeam() is the other.
float StandingOf(bool isOwn) {
  return Gamemodes::TwoTeams() ? TeamPoints(isOwn ? OwnTeam() : 1 - OwnTeam()) : float(KillsOf(isOwn));
}
}  // namespace

// One half of the bar, for the own side or the other as isOwn says. Without teams the other half
// stands for the best rival.
class TopBarSide : public Component {
  MEMBERS(TopBarSide);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(bool, isOwn) = true;
  FIELD(Ref<Image>, icon);
  FIELD(Ref<Label>, caption);
  FIELD(Ref<Label>, pointsText);
  FIELD(Ref<BarGauge>, line);
  FIELD(bool, showsProgress) = false;  // to the points that win

 private:
  Shown<float> points;
  // The team and the number alive behind the current caption, so that it is translated again only
  // when one of them changes.
  Shown<std::pair<int, int>> captionFacts;

  void LateUpdate() override {
    const int team = isOwn ? OwnTeam() : 1 - OwnTeam();
    const float standing = StandingOf(isOwn);
    icon->picture = Gamemodes::TwoTeams() ? TeamIcon(team) : isOwn ? "person" : "crown";
    icon->color = line->color = TeamColor(team);
    ShowPoints(standing);
    // The caption has one of two uses: the percentage towards the winning points, or a name or
    // count. The gauge's share is set in the first case alone.
    if (showsProgress)
      ShowProgress(ShareOfMost(standing, float(RoomState::Current().PointsToWin)));
    else
      ShowCaption(team);
  }

  void ShowPoints(float standing) {
    // Asked before Changes, which records the new value. Otherwise the first value to appear would
    // also play the animation.
    const bool wasShown = points.WasShown();
    if (!points.Changes(standing)) return;
    pointsText->text = Text(standing);
    if (wasShown && !showsProgress) pointsText->Object().Find<PanelMotion>()->Play("Pop");
  }

  void ShowProgress(float share) {
    line->share = share;
    // Cut off, not rounded: 0.999 reads 99%, so 100% appears when the points are reached and not
    // before.
    caption->text = Text(int(share * 100), "%");
  }

  void ShowCaption(int team) {
    // Nobody is alive until all come in together, and where everybody fights alone all are one number.
    const bool countsAlive = Gamemodes::CurrentGamemode().hudType == HUDType::PlayersRemaining &&
                             (isOwn || Gamemodes::TwoTeams()) &&
                             std::ranges::any_of(Players::All(), &Player::IsAlive);
    // -1 stands for no count and differs from 0 alive, so the caption changes when counting begins
    // or ends.
    const int alive = countsAlive ? AliveIn(team) : -1;
    if (!captionFacts.Changes({Gamemodes::TwoTeams() ? team : NoTeam, alive})) return;
    caption->text = countsAlive             ? Translate("[x] ALIVE", Text(alive))
                    : Gamemodes::TwoTeams() ? Translate(TeamName(team))
                                            : Translate(isOwn ? "You" : "Best rival");
  }
};
COMPONENT(TopBarSide);

// Arranges the middle of the bar for the mode and keeps time, target and own score current. The +1
// comes by another way, from the event of a robot's death.
class MatchTopBar : public Component {
  MEMBERS(MatchTopBar);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<SceneObject>, pointsLayout);
  FIELD(Ref<SceneObject>, conquestLayout);
  FIELD(Ref<Label>, timeText);
  FIELD(Ref<Label>, firstToText);
  FIELD(Ref<Panel>, scoreLine);
  FIELD(Ref<Label>, totalScoreText);
  FIELD(Ref<PanelMotion>, plusOneAnimation);

 private:
  Shown<int> pointsToWin;
  Shown<Gamemode> mode;

  void Created() override { Player::died.Subscribe(*this, &MatchTopBar::ShowPlusOne); }

  void ShowPlusOne(const Death& death) {
    // The +1 belongs to modes where a kill adds to a team's score, and not to those that count who
    // remains.
    const GamemodeRules& rules = Gamemodes::CurrentGamemode();
    const bool countsForSide =
        rules.killAddsToScore && Gamemodes::TwoTeams() && rules.hudType != HUDType::PlayersRemaining;
    // Plays for kills by the own robot, but not for its own death.
    if (!countsForSide || !death.killer || !death.killer->isMine || death.victim.isMine) return;
    plusOneAnimation->Object().SetActive(true);
    plusOneAnimation->Play("PlusOne");
  }

  void LateUpdate() override {
    const RoomState& room = RoomState::Current();
    const GamemodeRules& rules = Gamemodes::CurrentGamemode();
    fade->alpha = GameSettings::UI().topBarAlpha;
    // The layout depends on the mode's rules and is set when the mode differs from the last one
    // arranged, the first frame included.
    if (mode.Changes(rules.gamemode)) Arrange(rules);
    const MatchManager* match = MatchManager::Instance;
    // A dash stands in without a match and in the tutorial, where no time is shown.
    timeText->text = !match || Session::Current().inTutorial ? "-" : ClockText(match->timeRemaining);
    timeText->color = ClockColor(rules);
    if (pointsToWin.Changes(room.PointsToWin))
      firstToText->text = Translate("first to [x]", Text(room.PointsToWin));
    // The score line belongs to driving and gives way while something covers the fight.
    scoreLine->Object().SetActive(HUD::Instance->Stage() == HUDStage::Driving &&
                                  !HUD::Instance->IsFightCovered());
    if (Player::LocalPlayer) totalScoreText->text = Text(Player::LocalPlayer->score);
  }

  // The marks of points to take have the place below the clock. Who counts the others that are left needs no
  // points.
  void Arrange(const GamemodeRules& rules) {
    const bool isConquest = rules.hudType == HUDType::PointsOnly;
    const bool endsByPoints = rules.winType == WinType::PointsWon &&
                              rules.hudType != HUDType::PlayersRemaining && !Session::Current().inTutorial;
    // Points and conquest layouts exclude each other, and a mode that shows the time alone has
    // neither.
    pointsLayout->SetActive(!isConquest && rules.hudType != HUDType::TimeOnly);
    conquestLayout->SetActive(isConquest);
    firstToText->Object().SetActive(endsByPoints);
    // The clock moves to the top to leave room for the target below it, or fills the space when
    // there is no target.
    timeText->OwnPanel().PlaceAs(endsByPoints ? "T 0,0 *x40" : "fill");
    scoreLine->PlaceAs(rules.canCapturePoints ? "T 260,72" : "T 0,66");
  }

  static Tint ClockColor(const GamemodeRules& rules) {
    static const Tint plain("text");
    // A lead counts in modes won by points: 30 against 25 gives 5 and the own colour, 25 against
    // 30 the other's. A tie, like any other mode, leaves the clock plain.
    const float lead = rules.winType == WinType::PointsWon ? StandingOf(true) - StandingOf(false) : 0;
    return lead == 0 ? plain : Tint(TeamColor(lead > 0 ? OwnTeam() : 1 - OwnTeam()));
  }
};
COMPONENT(MatchTopBar);
