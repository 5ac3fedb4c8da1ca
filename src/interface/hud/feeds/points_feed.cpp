// What the player has just earned, beside the crosshair and with the newest line on top.
#include <deque>

#include "base/clock.h"
#include "base/easing.h"
#include "hud/aim/aiming_overlay.h"
#include "hud/hud_look.h"
#include "hud/markers/over_view.h"
#include "hud/markers/widget_pool.h"
#include "language/language_manager.h"
#include "match/points/capturing.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "widgets/image.h"
#include "widgets/label.h"
#include "widgets/panel_motion.h"
#include "widgets/text/letters.h"

namespace {
// Lines that are kept up to date go by the id of the robot that is being hit, or by one of these.
constexpr int NoSubject = INT32_MIN, CaptureSubject = INT32_MIN + 1;

// "[Hornet MG] KILL" has its first words in bold white, also while it still lacks its beginning.
std::string WithLeadInBold(std::string_view reason) {
  std::string text = WithTagsDefused(std::string(reason));
  std::erase(text, '[');
  const size_t end = text.find(']');
  if (end == text.npos) return text;
  return Text("<color=white><b>", text.substr(0, end), "</b></color> ", Trimmed(text.substr(end + 1)));
}

}  // namespace

class PointsFeedItem : public Component {
  MEMBERS(PointsFeedItem);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Image>, edge);
  FIELD(Ref<Label>, pointsText);
  FIELD(Ref<PanelMotion>, pointsMotion);
  FIELD(Ref<Label>, text);
  FIELD(float, textSize) = 26;
  int subject = NoSubject;

  void PopIn() {
    Object().SetPlaceAmongSiblings(0);
    fade->alpha = opacitySpeed = openness = revealSpeed = 0;
    hidden = 1;
    timePoppedIn = Clock::Now();
    pointsMotion->Play("Pop");
  }

  void Show(const PointsEarned& line, float seconds) {
    timeOver = Clock::Now() + seconds;
    reason = line.reason;
    firstShown.Forget();
    text->size = Round(textSize * line.scale);
    edge->color = text->color = line.color;
    pointsText->text = line.points > 0 ? Text("+", line.points) : "";
    pointsText->Object().SetActive(line.points > 0);
    fade->OwnPanel().size.x = WidthOfAll();
    if (line.points <= 0) hidden = 0;  // or there would be an empty plate
    Reveal();
  }

  // One that is kept up to date is read until its end.
  float TimeRead() const {
    constexpr float Seconds = 1.2f;
    return subject == NoSubject ? timePoppedIn + Seconds : timeOver;
  }

  // Gives the height that it takes: the older lines slide down while it opens.
  float MoveTo(float y) {
    constexpr float Holds = 0.3f, FadeIn = 0.15f, FadeOut = 0.3f, Faintest = 0.01f, OpeningRate = 30, Gap = 2;
    const bool isOver = Clock::Since(timeOver) > Holds;
    fade->alpha = Spring(fade->alpha, isOver ? 0 : GameSettings::UI().pointsFeedAlpha, opacitySpeed,
                         isOver ? FadeOut : FadeIn, Clock::FrameTime());
    openness = Damp(openness, 1.f, OpeningRate, Clock::FrameTime());
    fade->OwnPanel().position.y = y;
    if (isOver && fade->alpha <= Faintest) Object().SetActive(false);
    Reveal();
    return (fade->OwnPanel().size.y + Gap) * openness;
  }

 private:
  float timeOver = 0, opacitySpeed = 0, openness = 0;
  std::string reason;
  float timePoppedIn = 0, hidden = 0, revealSpeed = 0;  // a share of the reason, from its beginning
  Shown<size_t> firstShown;

  float WidthOfAll() {
    constexpr float Around = 36;
    const GameGraphicsSettings& look = GameSettings::Graphics();
    text->text = WithLeadInBold(reason);
    // Figures that count up would make it quiver if it only followed the letters; some of those are wide.
    const float usual = look.pointsFeedSizePerCharacter * float(LettersIn(reason + pointsText->text));
    const float needed = Around + text->Wanted(INFINITY).x + pointsText->Wanted(INFINITY).x;
    return Clamp(std::max(usual, needed), look.pointsFeedSizeMinMax.x, look.pointsFeedSizeMinMax.y);
  }

  // The points come first; then the reason slides out from behind them.
  void Reveal() {
    constexpr float Delay = 0.35f, Seconds = 0.08f;
    if (Clock::Since(timePoppedIn) > Delay)
      hidden = Spring(hidden, 0, revealSpeed, Seconds, Clock::FrameTime());
    const auto first = size_t(std::max(hidden, 0.f) * float(reason.size()));
    if (!firstShown.Changes(first)) return;
    text->text = WithLeadInBold(FromLetter(reason, first));
    text->Object().SetActive(first < reason.size());
  }
};
COMPONENT(PointsFeedItem);

class PointsFeed : public OverView {
  MEMBERS(PointsFeed);
  FIELD(Asset<Template>, pointsFeedItemPrefab);
  FIELD(Ref<SceneObject>, childParent);

 protected:
  void Created() override {
    OverView::Created();
    constexpr size_t MostLines = 3;  // more would hide the foe beside the crosshair
    items.Use(pointsFeedItemPrefab, *childParent, MostLines);
    Player::pointsEarned.Subscribe(*this, &PointsFeed::ShowItem);
    Player::damageDealt.Subscribe(*this, &PointsFeed::ShowDamage);
    Capturing::tickEarned.Subscribe(*this, [this](int, int sum) {
      ShowItemNow(CaptureSubject, {Translate("CAPTURING"), sum});
    });
    Capturing::captureEarned.Subscribe(*this, [this](int points) {
      ShowItem({Translate("OBJECTIVE CAPTURED"), points, 1});
    });
  }

  void Place(const HudView& view) override {
    Panel::Of(Object()).position = view.Aim();
    if (!SightInUse(view.local)) ShowNext();  // a sight hides the feed
    float y = 0;
    for (const auto& line : childParent->Children())
      if (line->IsActive()) y -= line->Find<PointsFeedItem>()->MoveTo(y);
  }

 private:
  WidgetPool<PointsFeedItem> items;
  std::deque<PointsEarned> waiting;
  float timeLastShown = 0;
  std::string reasonLastShown;

  PointsFeedItem& FirstRead() { return **std::ranges::min_element(items, {}, &PointsFeedItem::TimeRead); }

  PointsFeedItem& NewLine(int subject) {
    PointsFeedItem& item = FirstRead();
    item.Object().SetActive(true);
    item.subject = subject;
    item.PopIn();
    return item;
  }

  void ShowItem(const PointsEarned& line) {
    After(line.delay, [this, line] {
      if (!waiting.empty() && waiting.back().reason == line.reason)
        waiting.back().points += line.points;
      else
        waiting.push_back(line);
    });
  }

  // A kill can earn more lines than there is room for. Healing earns the same ten times a second, and is told
  // once a second.
  void ShowNext() {
    if (waiting.empty() || FirstRead().TimeRead() > Clock::Now()) return;
    const float apart = waiting.front().reason == reasonLastShown ? 1 : 0.1f;
    if (Clock::Since(timeLastShown) < apart) return;
    timeLastShown = Clock::Now();
    reasonLastShown = waiting.front().reason;
    NewLine(NoSubject).Show(waiting.front(), GameSettings::UI().pointsFeedItemDuration);
    waiting.pop_front();
  }

  void ShowItemNow(int subject, const PointsEarned& line) {
    constexpr float Seconds = 1.5f;
    const auto running = std::ranges::find_if(items, [&](const PointsFeedItem* item) {
      return item->subject == subject && item->Object().IsActive();
    });
    (running != items.end() ? **running : NewLine(subject)).Show(line, Seconds);
  }

  void ShowDamage(const DamageDealt& damage) {
    const GameGeneralSettings& tuning = GameSettings::General();
    if (tuning.showHitPoints)
      ShowItemNow(damage.victim.playerID,
                  {Translate("DAMAGE"), int(Round(damage.runningTotal * tuning.pointsPerKillPerHP)), 1});
  }
};
COMPONENT(PointsFeed);
