// The turbo energy, what a burst would need of it, and what is said when it isn't there.
#include <cmath>

#include "base/clock.h"
#include "base/text.h"
#include "catalogue/movement.h"
#include "core/screen_state.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "locomotion/turbo.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "widgets/bar_gauge.h"
#include "widgets/label.h"
#include "widgets/panel_motion.h"

// Turns the turbo's current figures into two bars, a percentage and two markers, anew in
// LateUpdate. Two events feed it besides: a refusal stores the amount asked for and its time, and
// a grant sets that time back to LongAgo. LateUpdate then weighs the stored amount against what
// remains, so the handlers needn't switch the marker or the text on themselves. Without a local
// player it returns at once and leaves what was last shown.
class TurboBar : public Component {
  MEMBERS(TurboBar);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<PanelMotion>, turboBar);
  FIELD(Ref<BarGauge>, turboRemainingImg);  // behind the next, so that what a burst has reserved shows
  FIELD(Ref<BarGauge>, turboAvailableImg);
  FIELD(Ref<Label>, turboPercentText);
  FIELD(Ref<Panel>, turboMinAmountToTurbo);  // what a burst takes, while there is less
  FIELD(Ref<Panel>, turboMinMarker);         // what the refused one would have taken
  FIELD(Ref<Label>, turboFailedText);

 private:
  static constexpr float TextSeconds = 1, MarkerSeconds = 2.5f;
  float needed = 0, timeRefused = LongAgo;
  Shown<int> percent;

  void Created() override {
    Turbo::refused.Subscribe(*this, [this](float amount) {
      needed = amount;
      timeRefused = Clock::Now();
      turboBar->Play("TurboRefused");
      turboFailedText->Say(Turbo::NotEnoughText);
      turboFailedText->Object().SetActive(false);  // so that its motion plays anew
    });
    Turbo::granted.Subscribe(*this, [this] { timeRefused = LongAgo; });
  }

  void LateUpdate() override {
    if (!Player::LocalPlayer) return;
    const Turbo& turbo = Turbo::Current();
    const float leastShare = Player::LocalPlayer->movement->turboDischargePerUse;
    const float remaining = turbo.TurboRemaining(), share = ShareOfMost(remaining, turbo.MaxTurbo);
    const bool isEnough = share >= leastShare;
    Color(isEnough);
    turboRemainingImg->share = share;
    turboAvailableImg->share = ShareOfMost(turbo.TurboAvailable(), turbo.MaxTurbo);
    turboBar->Object().SetActive(share < 1 || ScreenState::Current().arrangingHud);
    // The text is built anew only when the rounded number changes: shares of 0.456 and 0.461 both
    // give 46.
    if (const int now = int(std::nearbyint(share * 100)); percent.Changes(now))
      turboPercentText->text = Text(now, "%");

    Mark(*turboMinAmountToTurbo, leastShare, !isEnough);
    const float sinceRefusal = Clock::Since(timeRefused);
    // A refusal is over once the turbo reaches what was needed, even before the seconds have run
    // out: with 50 needed it ends at exactly 50. Before the first refusal needed is 0, so nothing
    // counts as missed.
    const bool isStillMissed = remaining < needed;
    Mark(*turboMinMarker, ShareOfMost(needed, turbo.MaxTurbo), isStillMissed && sinceRefusal < MarkerSeconds);
    turboFailedText->Object().SetActive(isStillMissed && sinceRefusal < TextSeconds);
  }

  void Color(bool isEnough) {
    static const Tint tooLittle("warning");
    const GameGraphicsSettings& look = GameSettings::Graphics();
    turboAvailableImg->color = isEnough ? Tint(TeamColor(OwnTeam())) : tooLittle;
    turboAvailableImg->color.alpha = look.hudExtraColor.a;
    turboRemainingImg->color = Tint(look.turboBeingUsedColor);
    // Halving works because the line above sets the colour afresh; otherwise the bar would fade
    // further with each frame.
    turboRemainingImg->color.alpha *= 0.5f;
  }

  static void Mark(Panel& marker, float share, bool isShown) {
    marker.Object().SetActive(isShown);
    // With both anchors on one x the marker keeps its place as a share of the width: 50 needed of
    // 200 puts it at 0.25.
    marker.anchorLow.x = marker.anchorHigh.x = share;
  }
};
COMPONENT(TurboBar);
