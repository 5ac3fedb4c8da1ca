// An arc round the crosshair that points at what hurts or threatens the local robot.
#pragma once
#include "base/curve.h"
#include "hud/markers/over_view.h"
#include "widgets/image.h"
#include "widgets/label.h"

ENUMERATION(IndicatorType, Hurt, SelfHurt, LockonWarning, IncomingMissile);

struct HurtIndicatorLook {
  MEMBERS(HurtIndicatorLook);
  FIELD(IndicatorType, type){};
  FIELD(float, timeToShow) = 1;
  FIELD(float, fadeTime) = 0.7f;
  FIELD(float, scaleToStartAt) = 1;
  FIELD(float, xScaleToStartAt) = 1;
  FIELD(float, scaleSpeed) = 10;
  FIELD(Gradient, colorGradient);  // from when it shows to when it has faded
};

class HurtIndicator : public Component {
  MEMBERS(HurtIndicator);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Image>, arc);
  FIELD(Ref<Image>, ring);     // instead, for damage of the robot's own making
  FIELD(Ref<Panel>, upright);  // beside the arc
  FIELD(Ref<Image>, heightArrow);
  FIELD(Ref<Label>, missileDistanceText);
  FIELD(std::vector<HurtIndicatorLook>, indicators);  // one for each kind
  FIELD(float, damagePercentageForOneHundredPercentScale) = 0.3f;
  FIELD(float, minScale) = 0.2f;
  FIELD(float, maxScale) = 4;

  Ref<Player> player;  // who did it
  float lastDamage = 0;

  bool IsAbout(int shot) const;  // what hits now is part of what it shows
  void ShowHurtIndicator(float damage, int shot, Player& damager, const Player& victim);
  void ShowAsAlert(IndicatorType alert, Vector3 threat);  // in each frame for as long as that lasts
  void Place(const HudView& view);

 private:
  IndicatorType type = IndicatorType::Hurt;
  Vector3 damagerPosition;
  int shotID = 0;
  float timeShowed = 0;

  void Show(IndicatorType kind);
  const HurtIndicatorLook& Look() const;
  void ShowColor();
  void ShowHeight(const HudView& view);
};
