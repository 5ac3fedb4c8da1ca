// How the player learns of being hit or hunted: an arc for each enemy, a thud for each shot, a red rim.
#include "base/clock.h"
#include "base/easing.h"
#include "effects/sound_player.h"
#include "hud/aim/hurt_indicator.h"
#include "hud/hud_look.h"
#include "hud/markers/widget_pool.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/guided_shots.h"
#include "weapons/guns/lock_on_system.h"

// Both pools use the same template but live differently. Hurt indicators last from hit to hit and
// are kept by damager, while alerts are filled from the first one again in each frame. The rim is
// shared: hits raise it, and ShowRim lets it settle.
class HurtIndicators : public OverView {
  MEMBERS(HurtIndicators);
  FIELD(Asset<Template>, layout);
  FIELD(Ref<PanelGroup>, lowHealthScreen);
  FIELD(Ref<SoundPlayer>, soundPlayer);
  FIELD(Asset<Sound>, gotHitSound);

 protected:
  void Created() override {
    OverView::Created();
    hurtIndicators.Use(layout, Object());
    alerts.Use(layout, Object());
    Player::gotHit.Subscribe(*this, &HurtIndicators::ShowHurtIndicator);
    Player::respawned.Subscribe(*this, [this](Player& robot) {
      // A new life starts without arcs from the last one.
      if (robot.isMine) hurtIndicators.HideFrom(0);
    });
  }

  void Place(const HudView& view) override {
    for (HurtIndicator* indicator : hurtIndicators)
      if (indicator->Object().IsActive()) indicator->Place(view);
    ShowAlerts(view);
    ShowRim(view.local);
  }

 private:
  WidgetPool<HurtIndicator> hurtIndicators, alerts;
  float rim = 0;

  void ShowHurtIndicator(const RobotHit& hit) {
    const GameGeneralSettings& tuning = GameSettings::General();
    if (!hit.victim.isMine || hit.damage <= 0 || !tuning.showHurtIndicator) return;
    // Taking the larger value keeps a light hit from dimming the flare of a heavy one. A loss of
    // 50 out of 200 is 0.25, which against a tuned 0.5 makes the rim half strong.
    rim = std::max(
        rim, ShareOfMost(hit.damage / hit.victim.maxHealthCached, tuning.damagePercentToShowFullHurtOverlay));
    // Looks for the damager among all indicators, faded ones too, so a returning enemy gets its
    // old one back. Only a damager without one takes the next of the limited number.
    const auto own = std::ranges::find_if(
        hurtIndicators, [&](const HurtIndicator* one) { return one->player == &hit.damager; });
    const bool hasOwn = own != hurtIndicators.end();
    HurtIndicator& indicator = hasOwn ? **own : hurtIndicators.ShowNextOf(tuning.hurtIndicatorCount);
    const bool isSameShot = hasOwn && indicator.IsAbout(hit.hit.shotID);
    // Damage of the same shot adds up, so two pellets of 20 draw the arc for 40. Only the first of
    // them plays the thud.
    indicator.ShowHurtIndicator(hit.damage + (isSameShot ? indicator.lastDamage : 0), hit.hit.shotID,
                                hit.damager, hit.victim);
    if (!isSameShot)
      soundPlayer->PlayAudioClip(gotHitSound, {.volume = GameSettings::Audio().playerGotHitSoundVolume});
  }

  void ShowAlerts(const HudView& view) {
    size_t count = 0;
    const auto show = [&](IndicatorType type, Vector3 threat) {
      HurtIndicator& alert = alerts[count++];
      alert.ShowAsAlert(type, threat);
      alert.Place(view);
    };
    for (const Player* robot : Players::All())
      if (LockOnSystem::IsLockingOnto(*robot, view.local))
        show(IndicatorType::LockonWarning, robot->centerPosition);
    // Those of one salvo would write their distances over each other.
    std::optional<int> lastShot;
    // The order of the two tests matters: exchange stores the missile's shot as the last one, and
    // may do so only for missiles aimed at this robot. The empty optional differs from any number,
    // so the first such missile shows. Only neighbours in the list are compared, which leaves one
    // alert for a salvo that stands together.
    for (const Bullet* missile : GuidedShots::Current().guidedBullets)
      if (GuidedShots::IsAimedAt(missile, view.local) &&
          std::exchange(lastShot, missile->shotID) != missile->shotID)
        show(IndicatorType::IncomingMissile, missile->flight.position);
    // Alerts left over from a frame with more threats are hidden here.
    alerts.HideFrom(count);
  }

  // A hit makes it flare by its weight; then it settles at what the robot lacks.
  void ShowRim(const Player& robot) {
    constexpr float SettleRate = 8, WellFrom = 1 / 1.5f, Faintest = 0.02f;
    const float left =
        ShareOfMost(robot.health + robot.shield, robot.maxHealthCached + robot.maxShieldCached);
    // Takes the worse of two shares: health alone, or health and shield together, which count as
    // full from two thirds. With 100 of 100 health and 0 of 100 shield, the second is 0.5 * 1.5 =
    // 0.75, so the rim settles at 0.25.
    const float lack = 1 - std::min(ShareOfMost(robot.health, robot.maxHealthCached), left / WellFrom);
    rim = Damp(rim, lack, SettleRate, Clock::FrameTime());
    // Death clears the rim at once instead of letting it ease out.
    if (!robot.IsAlive()) rim = 0;
    lowHealthScreen->alpha = rim;
    lowHealthScreen->Object().SetActive(rim > Faintest);
  }
};
COMPONENT(HurtIndicators);
