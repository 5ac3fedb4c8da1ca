/*
 * Shows one source of damage or danger as a mark turned towards it round the crosshair.
 * ShowHurtIndicator and ShowAsAlert both go through Show, which sets the kind and restarts the
 * clock. Place then reads that clock to fade, turn, colour and finally hide the mark. The kind
 * selects the look, so Show has to run before Look is asked for a starting scale.
 */
#include "hud/aim/hurt_indicator.h"

#include "base/clock.h"
#include "base/easing.h"
#include "hud/hud_look.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(HurtIndicator);

// A kind with no entry in the list gets the default look, which is static because a reference to
// it is returned.
const HurtIndicatorLook& HurtIndicator::Look() const {
  static const HurtIndicatorLook plain;
  const auto found = std::ranges::find(indicators, type, &HurtIndicatorLook::type);
  return found == indicators.end() ? plain : *found;
}

void HurtIndicator::Show(IndicatorType kind) {
  type = kind;
  timeShowed = Clock::Now();
  Object().SetActive(true);
  arc->Object().SetActive(type != IndicatorType::SelfHurt);
  ring->Object().SetActive(type == IndicatorType::SelfHurt);
  missileDistanceText->Object().SetActive(type == IndicatorType::IncomingMissile);
}

// Blows, crashes and fire all have the same number, and only their pauses tell one from the next.
bool HurtIndicator::IsAbout(int shot) const {
  constexpr float ShortestPause = 0.5f;
  return shotID == shot && Clock::Since(timeShowed) < ShortestPause;
}

void HurtIndicator::ShowHurtIndicator(float damage, int shot, Player& damager, const Player& victim) {
  Show(&damager == &victim ? IndicatorType::SelfHurt : IndicatorType::Hurt);
  player = damager;
  shotID = shot;
  lastDamage = damage;
  // The damage that draws the arc at its normal width. With 1000 points of health and shield and a
  // share of 0.3 that is 300, so 150 damage gives a scale of 0.5, and 30 gives 0.1, which is
  // raised to minScale.
  const float heavy =
      (victim.maxHealthCached + victim.maxShieldCached) * damagePercentageForOneHundredPercentScale;
  arc->OwnPanel().scale.x = Clamp(damage / heavy, minScale, maxScale);
  fade->OwnPanel().scale = Vector2{Look().xScaleToStartAt, 1} * Look().scaleToStartAt;
}

void HurtIndicator::ShowAsAlert(IndicatorType alert, Vector3 threat) {
  Show(alert);
  damagerPosition = threat;
}

void HurtIndicator::Place(const HudView& view) {
  const HurtIndicatorLook& look = Look();
  // With the default times the mark is whole for 1 s, and at 1.35 s it is at 1 - 0.35 / 0.7 = 0.5.
  fade->alpha = 1 - ShareOfMost(Clock::Since(timeShowed) - look.timeToShow, look.fadeTime);
  Object().SetActive(fade->alpha > 0);
  // Follows the damager while there is one, or the place of its death once it is off the map.
  // Otherwise the last known position stays, which for an alert is the threat it was given.
  if (player) damagerPosition = player->IsOnMap() ? player->centerPosition : player->killedPosition;

  Panel& panel = fade->OwnPanel();
  panel.position = view.Aim();
  panel.rotation = -view.BearingOf(damagerPosition);
  for (float* scale : {&panel.scale.x, &panel.scale.y})
    *scale = Damp(*scale, 1.f, look.scaleSpeed, Clock::FrameTime());
  upright->rotation = -panel.rotation;
  if (type == IndicatorType::IncomingMissile)
    missileDistanceText->text = Metres(Distance(view.eye.pose.position, damagerPosition));
  ShowColor();
  ShowHeight(view);
}

void HurtIndicator::ShowColor() {
  const HurtIndicatorLook& look = Look();
  const float age = ShareOfMost(Clock::Since(timeShowed), look.timeToShow + look.fadeTime);
  arc->color = ring->color = heightArrow->color = missileDistanceText->color = look.colorGradient.At(age);
}

void HurtIndicator::ShowHeight(const HudView& view) {
  const GameGeneralSettings& tuning = GameSettings::General();
  const Vector3 way = damagerPosition - view.local.Object().Position();
  // Above the robot, or above where the player looks.
  const float height = tuning.useCameraPlaneYHurtArrow
                           ? Dot(view.eye.pose.rotation * Up, damagerPosition - view.eye.pose.position)
                           : way.y;
  // The second test compares height with distance, so it limits the angle: 3 up at a distance of
  // 10 gives 0.3.
  const bool isSteep = std::abs(height) > tuning.hurtYArrowYDifferenceMin &&
                       (!tuning.hurtYUseDot || std::abs(height) > tuning.hurtYMinDot * Length(way));
  heightArrow->Object().SetActive(type == IndicatorType::Hurt && tuning.showHurtUpDownArrow && isSteep);
  heightArrow->picture = height > 0 ? "arrow_up" : "arrow_down";
}
