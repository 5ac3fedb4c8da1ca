// The crosshair of the local robot, and what sits on it: reload, change of guns, heading, range, and a wall
// that stands in the way of the shots.
#pragma once
#include "hud/markers/over_view.h"

class CarGun;
class CrosshairShape;
class Image;
class Label;
class Panel;
class PanelGroup;

class Crosshair : public OverView {
  MEMBERS(Crosshair);
  FIELD(Ref<Panel>, center);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<CrosshairShape>, shape);
  FIELD(Ref<Image>, reloadingIcon);
  FIELD(Ref<PanelGroup>, switchingWeapons);
  FIELD(Ref<Panel>, switchingWeaponsScroll);
  FIELD(Ref<Panel>, arrow);
  FIELD(Ref<Label>, rangeBox);
  FIELD(Ref<PanelGroup>, aimBlockedImage);
  FIELD(Ref<Panel>, aimBlockedLine);
  FIELD(Ref<SceneObject>, aimingAtTeammateOverlay);
  FIELD(Ref<SceneObject>, zoom);  // of a gun without a sight, which has its own

 protected:
  void Place(const HudView& view) override;

 private:
  float timeAimingAtEnemy = 0, timeAimWasFree = 0;

  void ShowAimBlock(const HudView& view);
  void Fade(const Player& robot);
  void ShowSwitch(const CarGun& gun);
  void ShowReload(const CarGun& gun);
  void ShowDirection(const HudView& view);
  void ShowRange();
};
