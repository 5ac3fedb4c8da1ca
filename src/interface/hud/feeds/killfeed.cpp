// Who killed whom with what: a short column whose oldest line is at the top.
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "hud/hud_look.h"
#include "hud/markers/over_view.h"
#include "hud/markers/widget_pool.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "widgets/image.h"
#include "widgets/label.h"

namespace {
// Noted at once, since either robot may have left by the time it is shown.
struct Kill {
  std::string killer, victim;
  Color killerColor, victimColor;
  WeaponType weaponType;
  bool isCritical;
};
}  // namespace

// A line is filled once by UpdateItem and then moved by MoveTo every frame, until it has faded and
// switches itself off. Lines are used again, so UpdateItem must reset all that the last kill left
// behind.
class KillFeedItem : public Component {
  MEMBERS(KillFeedItem);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Image>, edge);
  FIELD(Ref<Label>, killerText);
  FIELD(Ref<Image>, weaponImage);
  FIELD(Ref<SceneObject>, criticalKill);
  FIELD(Ref<Label>, killedPlayerText);

  void UpdateItem(const Kill& kill) {
    const std::string& sprite = PlayerCustomizables::Get(kill.weaponType).sprite;
    timeShown = Clock::Now();
    // The speed is cleared with the alpha, or the spring would carry on with the motion of the
    // line's last fade.
    fade->alpha = alphaSpeed = 0;
    isNew = true;
    killerText->text = kill.killer;
    killedPlayerText->text = kill.victim;
    // Needs both texts in place, since it measures them.
    ShareWidth();
    edge->color = killerText->color = kill.killerColor;
    killedPlayerText->color = kill.victimColor;
    weaponImage->picture = sprite.empty() ? "skull" : sprite;
    criticalKill->SetActive(kill.isCritical);
    // Puts the line last among its siblings. Killfeed gives out places in that order, so a line
    // used again would otherwise turn up among the older ones.
    Object().SetPlaceAmongSiblings(SIZE_MAX);
  }

  void MoveTo(float slot) {
    constexpr float Stays = 8, FadeIn = 0.13f, FadeOut = 0.5f, Faintest = 0.006f, GlideRate = 15;
    const float seconds = Clock::FrameTime();
    const bool isOld = Clock::Since(timeShown) > Stays;
    fade->alpha = Spring(fade->alpha, isOld ? 0 : GameSettings::UI().killfeedAlpha, alphaSpeed,
                         isOld ? FadeOut : FadeIn, seconds);
    float& y = fade->OwnPanel().position.y;
    // A new line stands in its slot at once, while the others glide to theirs. The exchange clears
    // the mark, so this happens on the first move only.
    y = std::exchange(isNew, false) ? slot : Damp(y, slot, GlideRate, seconds);
    // Age is asked too, because a new line also begins at an alpha of 0 and would be switched off
    // straight away.
    if (isOld && fade->alpha <= Faintest) Object().SetActive(false);
  }

 private:
  float timeShown = 0, alphaSpeed = 0;
  bool isNew = false;

  // A longer line would reach the top bar. A short name leaves its room to the other.
  void ShareWidth() {
    constexpr float ForBothNames = 340;
    const float killer = killerText->Wanted(INFINITY).x, victim = killedPlayerText->Wanted(INFINITY).x;
    // Gives how much a name must shrink, as 0 or a negative width. Names of 300 and 100 get 240
    // and 170 of the 340, so the first loses 60 and the second nothing. Two names of 200 get 170
    // each and lose 30 each.
    const auto cut = [](float own, float other) {
      return std::min(std::max(ForBothNames / 2, ForBothNames - other) - own, 0.f);
    };
    killerText->OwnPanel().size.x = cut(killer, victim);
    killedPlayerText->OwnPanel().size.x = cut(victim, killer);
  }
};
COMPONENT(KillFeedItem);

// Each death becomes a Kill that waits out a delay and then fills a line from the pool. Placing is
// separate: LateUpdate stacks whatever lines are active, and knows nothing of the kills.
class Killfeed : public Component {
  MEMBERS(Killfeed);
  FIELD(Asset<Template>, killfeedItemPrefab);
  FIELD(float, killfeedItemHeight) = 40;
  FIELD(float, spacing) = 6;

 private:
  static constexpr size_t MaxKillfeedItems = 6;
  WidgetPool<KillFeedItem> lines;

  void Created() override {
    lines.Use(killfeedItemPrefab, Object());
    Player::died.Subscribe(*this, &Killfeed::ShowKill);
  }

  void ShowKill(const Death& death) {
    // Deaths without a killer or a weapon are not told. The killer is dereferenced right below.
    if (!death.killer || death.weaponType == WeaponType::None) return;
    const Kill kill{ShownName(*death.killer), ShownName(death.victim), ColorOf(*death.killer),
                    ColorOf(death.victim),    death.weaponType,        death.criticalHit};
    After(GameSettings::General().pointsFeedKillDelay,
          [this, kill] { lines.ShowNextOf(MaxKillfeedItems).UpdateItem(kill); });
  }

  void LateUpdate() override {
    float slot = 0;
    for (const auto& line : Object().Children()) {
      // Lines that are switched off take up no slot, so those below move up when the oldest goes.
      // With the default sizes the slots are 0, -46, -92 and so on.
      if (!line->IsActive()) continue;
      line->Find<KillFeedItem>()->MoveTo(slot);
      slot -= killfeedItemHeight + spacing;
    }
  }
};
COMPONENT(Killfeed);
