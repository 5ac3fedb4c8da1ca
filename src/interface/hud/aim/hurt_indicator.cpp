#include "hud/aim/hurt_indicator.h"

#include "base/clock.h"
#include "base/easing.h"
#include "hud/hud_look.h"
#include "objects/component_entry.h"
#include "player/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(HurtIndicator);

void HurtIndicator::Show(IndicatorType kind) {
  static const Tint colors[] = {"warning", "warning", "gold 0.55", "gold"};
  type = kind;
  timeShowed = Clock::Now();
  Object().SetActive(true);
  arc->color = colors[int(type)];
  arc->Object().SetActive(type != IndicatorType::SelfHurt);
  ring->SetActive(type == IndicatorType::SelfHurt);
  missileDistanceText->Object().SetActive(type == IndicatorType::IncomingMissile);
}

void HurtIndicator::ShowHurtIndicator(float damage, int shot, Player& damager, const Player& victim) {
  Show(&damager == &victim ? IndicatorType::SelfHurt : IndicatorType::Hurt);
  player = damager;
  shotID = shot;
  lastDamage = damage;
  const float heavy =
      (victim.maxHealthCached + victim.maxShieldCached) * damagePercentageForOneHundredPercentScale;
  arc->OwnPanel().scale.x = Clamp(damage / heavy, minScale, maxScale);
  fade->OwnPanel().scale = {scaleToStartAt, scaleToStartAt};
}

void HurtIndicator::ShowAsAlert(IndicatorType alert, Vector3 threat) {
  Show(alert);
  damagerPosition = threat;
}

void HurtIndicator::Place(const HudView& view) {
  constexpr float ScaleSpeed = 10;
  fade->alpha = 1 - ShareOfMost(Clock::Since(timeShowed) - timeToShow, fadeTime);
  Object().SetActive(fade->alpha > 0);
  if (player) damagerPosition = player->IsAlive() ? player->centerPosition : player->killedPosition;

  Panel& panel = fade->OwnPanel();
  panel.position = view.Aim();
  panel.rotation = -view.BearingOf(damagerPosition);
  panel.scale.x = panel.scale.y = Damp(panel.scale.x, 1.f, ScaleSpeed, Clock::FrameTime());
  upright->rotation = -panel.rotation;
  if (type == IndicatorType::IncomingMissile)
    missileDistanceText->text = Metres(Distance(view.eye.pose.position, damagerPosition));
  ShowHeight(view.local);
}

void HurtIndicator::ShowHeight(const Player& victim) {
  const GameGeneralSettings& tuning = GameSettings::General();
  const Vector3 way = damagerPosition - victim.Object().Position();
  const bool isSteep = std::abs(way.y) > tuning.hurtYArrowYDifferenceMin &&
                       (!tuning.hurtYUseDot || std::abs(Unit(way).y) > tuning.hurtYMinDot);
  heightArrow->Object().SetActive(type == IndicatorType::Hurt && tuning.showHurtUpDownArrow && isSteep);
  heightArrow->picture = way.y > 0 ? "arrow_up" : "arrow_down";
}
