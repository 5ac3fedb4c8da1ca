// Health, shield and killstreak of the own robot, and what is said about it near the crosshair.
#include "base/clock.h"
#include "core/screen_state.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "widgets/bar_gauge.h"
#include "widgets/label.h"

// Two components read Player::LocalPlayer in LateUpdate and write what they find into labels and
// bars; without a local player both leave their display as it was. The bars for health, shield and
// protection are set anew each time. Speed and killstreak go through Shown instead, so that their
// texts are built and translated only after a change.
class VitalsDisplay : public Component {
  MEMBERS(VitalsDisplay);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Label>, healthText);
  FIELD(Ref<Label>, maxHealthText);
  FIELD(Ref<BarGauge>, health);
  FIELD(Ref<BarGauge>, shield);
  FIELD(Ref<BarGauge>, hpShieldCombo);
  FIELD(Ref<Label>, airtimeText);
  FIELD(Ref<Label>, speedText);
  FIELD(Ref<SceneObject>, protection);
  FIELD(Ref<BarGauge>, protectionLeft);

 private:
  static constexpr float LeastAirTime = 3;
  Shown<int> speed;

  void LateUpdate() override {
    const Player* robot = Player::LocalPlayer;
    if (!robot) return;
    ShowHealth(*robot);
    ShowProtection(*robot);
    if (const int now = int(Round(Length(robot->Velocity()))); speed.Changes(now))
      speedText->text = Translate("[x] KM/HR", Text(now));
    airtimeText->Object().SetActive(robot->airTime > LeastAirTime);
    if (robot->airTime > LeastAirTime) airtimeText->text = FormatAirTime(robot->airTime);
  }

  void ShowHealth(const Vitals& vitals) {
    const float most = vitals.maxHealthCached + vitals.maxShieldCached;
    // Health and shield count as one sum here: 80 of 100 and 30 of 50 give 110 of 150, a share of
    // about 0.73, which fills the combined bar and picks the colour.
    const float both = Clamp(vitals.health + vitals.shield, 0, most), share = ShareOfMost(both, most);
    // Rounded up, so that a robot with 0.2 points left reads 1 and not 0.
    healthText->text = Text(int(std::ceil(both)));
    maxHealthText->text = Text("/ ", int(std::ceil(most)));
    health->share = ShareOfMost(vitals.health, vitals.maxHealthCached);
    const float notch =
        PointsPerNotch / GameSettings::Graphics().healthAndShieldDefaultPixelsMultiplierLocalHUD;
    // The notch is a number of points, made a share of each bar's own maximum. With a notch of 25,
    // a bar of 100 gets one every 0.25 and a bar of 50 every 0.5, so a notch is worth the same in
    // both.
    health->notchEvery = ShareOfMost(notch, vitals.maxHealthCached);
    shield->notchEvery = ShareOfMost(notch, vitals.maxShieldCached);
    shield->share = ShareOfMost(vitals.shield, vitals.maxShieldCached);
    // A robot that can have no shield counts as full, or its empty bar would stay on screen for
    // good.
    const bool isShieldFull = vitals.maxShieldCached <= 0 || shield->share >= 1;
    // Full health still shows while the shield is damaged; the shield's bar doesn't show for
    // damaged health alone.
    ShowUnlessFull(*health, health->share >= 1 && isShieldFull);
    ShowUnlessFull(*shield, isShieldFull);
    hpShieldCombo->share = share;
    hpShieldCombo->Object().SetActive(share < 1);
    healthText->color = health->color = hpShieldCombo->color =
        GameSettings::Graphics().healthColorable.At(share);
  }

  static void ShowUnlessFull(BarGauge& bar, bool isFull) {
    bar.Object().SetActive(!isFull || ScreenState::Current().arrangingHud);
  }

  void ShowProtection(const Player& robot) {
    protection->SetActive(!robot.movedSinceSpawned && robot.killstreak < LeastKillstreakShown);
    // Runs down from 1: after 2 of 8 seconds 0.75 is left.
    protectionLeft->share =
        1 - ShareOfMost(Clock::Since(robot.timeLastRespawned), robot.RespawnMoveInvincibilityTime());
  }
};
COMPONENT(VitalsDisplay);

// Also for the dead, whose mines and last shots still kill.
class KillstreakText : public Component {
  MEMBERS(KillstreakText);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Label>, label);

 private:
  Shown<std::pair<int, bool>> killstreak;

  void LateUpdate() override {
    const Player* robot = Player::LocalPlayer;
    // The pair holds the life as well as the count, since a death changes the wording while the
    // number stays. Without a robot Changes isn't asked, so the last pair is kept.
    if (!robot || !killstreak.Changes({robot->killstreak, robot->IsAlive()})) return;
    const std::string streak = Text(robot->killstreak);
    label->text = robot->killstreak < LeastKillstreakShown ? ""
                  : robot->IsAlive()                       ? Translate("[x] KILLSTREAK", streak)
                                                           : Translate("[x] KILLSTREAK - DEAD", streak);
  }
};
COMPONENT(KillstreakText);
