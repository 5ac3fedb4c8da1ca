// The picture of a gun's sight, which takes the crosshair's place while the player looks through it.
#pragma once
#include <optional>

#include "catalogue/option_types.h"
#include "catalogue/weapon_types.h"
#include "hud/markers/over_view.h"
#include "widgets/theme.h"

struct Weapon;
class CarGun;
class Image;
class Panel;
class PanelGroup;
class PanelMotion;
class SightRing;

// None unless the robot aims with a gun that has one, and the camera has come close enough. While the HUD is
// arranged there is none either, since it hides much of that.
std::optional<SightType> SightInUse(const Player& robot);
std::string RangeText(float metres);  // "-" for the sky

struct SightPicture {
  MEMBERS(SightPicture);
  FIELD(SightType, scopeType){};
  FIELD(bool, useBGImage) = false;  // a scope: dark around it, and with lines
  FIELD(std::string, mark);
  FIELD(Tint, color);
};

// Motions of the theme, for looking into the sight and away from it.
struct ADSAnimation {
  MEMBERS(ADSAnimation);
  FIELD(ADSAnimationType, animationType){};
  FIELD(std::string, onADSIn);
  FIELD(std::string, onADSOut);
};

class AimingOverlay : public OverView {
  MEMBERS(AimingOverlay);
  FIELD(std::vector<SightPicture>, overlayArray);
  FIELD(std::vector<ADSAnimation>, adsAnimations);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Panel>, centered);
  FIELD(Ref<SightRing>, ring);
  FIELD(Ref<PanelMotion>, ringMotion);
  FIELD(Ref<SceneObject>, inside);  // all but the ring, which outlasts the look through it
  FIELD(Ref<PanelGroup>, reticle);
  FIELD(Ref<SceneObject>, lines);
  FIELD(Ref<SceneObject>, grunge);
  FIELD(Ref<Image>, mark);
  FIELD(Ref<Panel>, spreadMarks);

 protected:
  void Place(const HudView& view) override;

 private:
  std::optional<SightType> activeScopeType;
  ADSAnimationType activeAnimation{};
  const CarGun* gunInView = nullptr;  // whose last shot that was
  float aimOverlayScale = 1, timeLastShot = 0;
  Vector2 aimOverlayOffset;

  void Open(SightType sight, const Player& robot);
  void PlayADSAnimation(bool adsIn);
  void Kick(const CarGun& gun);
  void Jolt(const Weapon& weapon);
  void Sway(const Player& robot);
};
