// What is announced over the view, and the wait for the match's start.
#include "backend/account/play_statistics.h"
#include "base/clock.h"
#include "core/notices.h"
#include "core/session.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "menus/garage/garage_texts.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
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
    // No text gets less than the fade's own length, so even one asked for 0 seconds starts fully
    // opaque.
    timeGone = Clock::Now() + std::max(seconds, FadeSeconds);
    label->Object().SetActive(false);  // so that its motion plays anew
    label->Object().SetActive(true);
  }

 private:
  static constexpr float FadeSeconds = 0.5f;
  float timeGone = 0;

  void LateUpdate() override {
    constexpr Vector2 Margin{40, 10};
    // The plate copies the label's state before the check at the end, so it is switched off one
    // frame after the label.
    plate->Object().SetActive(label->Object().IsActive());
    plate->size = label->Block().extent + Margin;
    // Stays at 1 until the last half second: with 0.25 s left it is 0.5. Clamp01 gives exactly 0
    // once the time is over, which the comparison below relies on.
    fade->alpha = Clamp01((timeGone - Clock::Now()) / FadeSeconds);
    if (fade->alpha == 0) label->Object().SetActive(false);
  }
};
COMPONENT(PassingText);

// Feeds the two passing texts from events and from the local player's killstreak, and sets the two
// standing notes anew in each frame.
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
  // Its card stands where a kill would be praised.
  static bool IsLesson() { return Session::Current().inTutorial; }
  // Emptied by the first praise, so a record is announced at most once in this component's life.
  std::optional<int> bestStreakBefore;  // until it is beaten

  void Created() override {
    bestStreakBefore = PlayStatistics::HighestStreak();
    // Notices go straight to the centre line's Show, the same line that praises a new record;
    // whichever comes later replaces the other.
    Notices::centreText.Subscribe(*centerText, &PassingText::Show);
    Player::pointsEarned.Subscribe(*this, [this](const PointsEarned& earned) {
      if (!earned.headline.empty() && !IsLesson()) topText->Show(earned.headline, TopTextSeconds);
    });
  }

  void LateUpdate() override {
    overView->SetEnabled(!HUD::Instance->IsFightCovered());
    if (Player::LocalPlayer && !IsLesson()) PraiseBestStreak(Player::LocalPlayer->killstreak);
    matchStartingText->text = MatchStartText();
    const bool isStarting = !matchStartingText->text.empty();
    matchStartingText->Object().SetActive(isStarting);
    // Waiting for the start takes precedence over the note about being alone, which also needs an
    // online room with exactly one member.
    aloneNote->SetActive(!isStarting && !RoomClient::IsOffline() && RoomClient::Members().size() == 1);
  }

  void PraiseBestStreak(int streak) {
    // With a former best of 5, a streak of 6 is praised and 7 no longer is. With a former best of
    // 1, a streak of 2 is still too short and the praise waits for 3.
    if (!bestStreakBefore || streak < LeastKillstreakShown || streak <= *bestStreakBefore) return;
    bestStreakBefore.reset();
    centerText->Show("NEW KILLSTREAK HIGHSCORE!", TopTextSeconds);
  }
};
COMPONENT(HUDTexts);
