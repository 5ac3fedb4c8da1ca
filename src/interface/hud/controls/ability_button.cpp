// The ability of the own robot's class: charging with the score, ready, in use, cooling down.
#include "base/clock.h"
#include "base/text.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "device/device.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"

// Shows the state of the own robot's ability afresh each frame. A press reported by
// HUD::pressedAbility merely notes the time, which brings up the words for a while; name, icon and
// hint are rewritten only when what they depend on has changed.
class AbilityButton : public Component {
  MEMBERS(AbilityButton);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Image>, icon);
  FIELD(Ref<Label>, levelText);
  FIELD(Ref<BarGauge>, abilityProgress);
  FIELD(Ref<SceneObject>, abilityReady);
  FIELD(Ref<SceneObject>, words);
  FIELD(Ref<Label>, abilityName);
  FIELD(Ref<Label>, hint);
  FIELD(Ref<Image>, abilityInUse);
  FIELD(Ref<Label>, cooldownTimer);

 private:
  // Holds the level's name beside the class, since ShowName writes both and either may change
  // alone.
  Shown<std::pair<const BodyClass*, std::string>> named;
  Shown<bool> hintFacts;
  // So that the words don't show before the first press.
  float timePressed = LongAgo;

  void Created() override {
    HUD::pressedAbility.Subscribe(*this, [this] { timePressed = Clock::Now(); });
  }

  // What it is, and what has to be done for it.
  void ShowWords(bool isReady, bool isCharging) {
    constexpr float Seconds = 3;
    // Once ready, the words stay. While charging they show for 3 seconds after a press, and during
    // the cooldown not at all.
    words->SetActive(isReady || (isCharging && Clock::Since(timePressed) < Seconds));
    if (hintFacts.Changes(isReady))
      hint->Say(!isReady                              ? "Charges as you score"
                : Device::kind == DeviceKind::Desktop ? "[F] to use"
                                                      : "READY");
  }

  void ShowName(const Player& robot) {
    icon->picture = robot.body->bodyClass->abilityIcon;
    levelText->text = robot.AbilityLevelName();
    abilityName->text = TranslateWith(
        "[x] (LVL [y])", {{"[x]", Translate(robot.body->bodyClass->abilityName)}, {"[y]", levelText->text}});
  }

  void LateUpdate() override {
    constexpr float PulseRate = 4, Faintest = 0.6f;
    static const Tint lit("text"), dim("text 0.35"), faint("text 0.12"), onAccent("ink");
    const Player* robot = Player::LocalPlayer;
    // Without a living robot the button keeps what it showed last.
    if (!robot || !robot->IsAlive()) return;
    if (named.Changes({robot->body->bodyClass, robot->AbilityLevelName()})) ShowName(*robot);
    const AbilityInUse* use = robot->GetAbilityInUse(robot->body->classType);
    const bool isInUse = use && use->starter == robot && use->InUse();  // a friend's reaches it too
    // What is scored until it has cooled down doesn't count.
    const bool isCharging = robot->AbilityCooldownLeft() <= 0, coolsDown = !isCharging && !isInUse;
    // Held at 0 during the cooldown, so the bar is empty and isReady can't be true.
    const float charge = isCharging ? robot->AbilityCharge() : 0;
    const bool isReady = charge >= 1;
    abilityProgress->share = Clamp01(charge);
    abilityReady->SetActive(isReady);
    ShowWords(isReady, isCharging);
    abilityInUse->Object().SetActive(isInUse);
    // Swings between 0.6 and 1: a sine of 0 gives 0.6, and 1 or -1 gives 0.6 + 0.4. As the sign is
    // dropped, a pulse comes about every 0.8 seconds.
    abilityInUse->color.alpha = Faintest + (1 - Faintest) * std::abs(std::sin(Clock::Now() * PulseRate));
    cooldownTimer->text = coolsDown ? ClockText(robot->AbilityCooldownLeft()) : "";
    // Being in use outranks being ready; dim remains for an ability that still charges.
    icon->color = isInUse ? onAccent : isReady ? lit : coolsDown ? faint : dim;
  }
};
COMPONENT(AbilityButton);
