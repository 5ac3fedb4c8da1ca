// What is announced over the view, and the wait for the match's start.
#include "backend/account/play_statistics.h"
#include "base/clock.h"
#include "core/notices.h"
#include "core/session.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "widgets/canvas.h"
#include "widgets/label.h"
#include "widgets/text/text_block.h"

// A line that stays for a while and fades. A new text takes the place of the one before.
class PassingText : public Component {
  MEMBERS(PassingText);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Label>, label);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Panel>, plate);

  void Show(const std::string& text, float seconds) {
    label->Say(text);
    timeGone = Clock::Now() + std::max(seconds, FadeSeconds);
    label->Object().SetActive(false);  // so that its motion plays anew
    label->Object().SetActive(true);
  }

 private:
  static constexpr float FadeSeconds = 0.5f;
  float timeGone = 0;

  void LateUpdate() override {
    constexpr Vector2 Margin{40, 10};
    plate->Object().SetActive(label->Object().IsActive());
    plate->size = label->Block().extent + Margin;
    fade->alpha = Clamp01((timeGone - Clock::Now()) / FadeSeconds);
    if (fade->alpha == 0) label->Object().SetActive(false);
  }
};
COMPONENT(PassingText);

class HUDTexts : public Component {
  MEMBERS(HUDTexts);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Canvas>, overView);
  FIELD(Ref<PassingText>, centerText);
  FIELD(Ref<PassingText>, topText);
  FIELD(Ref<Label>, matchStartingText);
  FIELD(Ref<SceneObject>, aloneNote);

 private:
  static constexpr float TopTextSeconds = 3;
  Shown<std::pair<bool, int>> startFacts;
  std::optional<int> bestStreakBefore;  // until it is beaten

  void Created() override {
    bestStreakBefore = PlayStatistics::HighestStreak();
    Notices::centreText.Subscribe(*centerText, &PassingText::Show);
    Player::pointsEarned.Subscribe(*this, [this](const PointsEarned& earned) {
      if (!earned.headline.empty()) topText->Show(earned.headline, TopTextSeconds);
    });
  }

  void LateUpdate() override {
    overView->SetEnabled(!HUD::Instance->IsFightCovered());
    if (Player::LocalPlayer) PraiseBestStreak(Player::LocalPlayer->killstreak);
    const bool isStarting = MatchManager::MatchStartingSoon() && !Session::Current().inTutorial;
    matchStartingText->Object().SetActive(isStarting);
    if (isStarting) ShowStart(MatchManager::Warmup());
    aloneNote->SetActive(!isStarting && !RoomClient::IsOffline() && RoomClient::Members().size() == 1);
  }

  void PraiseBestStreak(int streak) {
    if (!bestStreakBefore || streak < LeastKillstreakShown || streak <= *bestStreakBefore) return;
    bestStreakBefore.reset();
    centerText->Show("NEW KILLSTREAK HIGHSCORE!", TopTextSeconds);
  }

  void ShowStart(bool waitsForPlayers) {
    const int number = waitsForPlayers
                           ? int(Players::All().size())
                           : int(std::ceil(RoomState::Current().MatchStartTime - RoomClient::Time()));
    if (!startFacts.Changes({waitsForPlayers, number})) return;
    matchStartingText->text = waitsForPlayers ? Translate("WAITING FOR PLAYERS...\n ([x])",
                                                          Text(number, "/", MatchManager::PlayersNeeded()))
                                              : Translate("MATCH STARTING IN\n[x]", Text(number));
  }
};
COMPONENT(HUDTexts);
