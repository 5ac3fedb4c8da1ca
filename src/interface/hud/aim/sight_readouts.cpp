// The figures beside a sight: range, angle, speed, shots, zoom and where the hull points.
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "hud/aim/aiming_overlay.h"
#include "hud/hud_look.h"
#include "hud/markers/widget_pool.h"
#include "input/pilot.h"
#include "language/language_manager.h"
#include "locomotion/headings.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"
#include "widgets/controls/slider.h"
#include "widgets/image.h"
#include "widgets/label.h"

class ADSStats : public OverView {
  MEMBERS(ADSStats);
  FIELD(Ref<Label>, rangeText);
  FIELD(Ref<Label>, speedText);
  FIELD(Ref<Label>, ammoText);
  FIELD(Ref<Image>, hull);

 protected:
  void Place(const HudView& view) override {
    const Player& robot = view.local;
    const CarGun& gun = *robot.ActiveCarGun();
    rangeText->text = RangeText(CarSmoothFollow::Instance->currentGunRange);
    if (const float speed = Round(Length(robot.Velocity()) * 10); speedShown.Changes(speed))
      speedText->text = Translate("[x] KM/HR", Fixed(speed / 10, 1));
    ammoText->text = IsEndless(gun) ? "∞" : Text(gun.shotsRemainingInCharge);
    hull->picture = MovementIcon(robot);
    hull->OwnPanel().rotation = view.Heading() - HeadingOf(robot.Object().WorldRotation());
  }

 private:
  Shown<float> speedShown;
};
COMPONENT(ADSStats);

// Among the sight's readouts. For guns without a sight it is below
// the crosshair, and on a phone a slider beside the trigger.
class AimZoom : public OverView {
  MEMBERS(AimZoom);
  FIELD(Ref<Label>, aimZoomAmount);
  FIELD(Ref<Slider>, aimZoomSlider);

  void SetZoom(float share) { Pilot::Current().aimZoom = share; }
  OPERATION(SetZoom)

 protected:
  void Place(const HudView& view) override {
    const auto width = [](float fieldOfView) { return std::tan(fieldOfView / 2 / DegreesPerRadian); };
    const float usual = CameraManager::AdjustedFOVForScreen(CameraManager::Default_Game_FOV());
    aimZoomAmount->text = Text(Fixed(width(usual) / width(view.eye.fieldOfView), 2), "×");
    if (aimZoomSlider) aimZoomSlider->Show(Pilot::Current().aimZoom);
  }
};
COMPONENT(AimZoom);

// Where the gun points, up and down or all round: a needle that turns, or a scale of degrees that slides past
// a pointer. Its few rungs are numbered anew as they leave it.
class AngleUI : public OverView {
  MEMBERS(AngleUI);
  FIELD(Ref<Label>, angleText);
  FIELD(Asset<Template>, rung);
  FIELD(float, degreesPerLine) = 5;
  FIELD(float, spacing) = 90;
  FIELD(Vector2, axis) = {0, 1};  // the way in which the degrees grow; sideways for the bearing
  FIELD(bool, rotation) = false;

 protected:
  void Created() override {
    OverView::Created();
    if (!rotation) rungs.Use(rung, Object());
  }

  void Place(const HudView& view) override {
    const Vector3 gun = view.local.gunEulerAngles;
    const float degrees = -NormalizeAngle(axis.x == 0 ? gun.x : gun.y);
    if (angleText) angleText->text = Text(Fixed(Round(degrees * 10) / 10 + 0.f, 1), "°");  // no "-0.0"
    if (rotation)
      Panel::Of(Object()).rotation = axis.y * spacing * degrees / degreesPerLine;
    else
      Slide(degrees / degreesPerLine);
  }

 private:
  WidgetPool<Label> rungs;

  void Slide(float steps) {
    constexpr int EachWay = 3;
    for (int i = -EachWay; i <= EachWay; i++) {
      const float step = Round(steps) + float(i);
      const int degrees = int(Round(NormalizeAngle(step * degreesPerLine)));
      Label& label = rungs[i + EachWay];
      label.text = Text(degrees > 0 ? "+" : "", degrees);
      Vector2& place = label.OwnPanel().position;
      (axis.x == 0 ? place.y : place.x) = (axis.x + axis.y) * (step - steps) * spacing;
    }
  }
};
COMPONENT(AngleUI);
