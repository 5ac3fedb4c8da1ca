// The figures beside a sight: range, angle, speed, shots, zoom and where the hull points.
#include "base/easing.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "hud/aim/aiming_overlay.h"
#include "hud/hud_look.h"
#include "hud/markers/widget_pool.h"
#include "input/pilot.h"
#include "locomotion/headings.h"
#include "objects/component_entry.h"
#include "player/player.h"
#include "weapons/guns/car_gun.h"
#include "widgets/controls/slider.h"
#include "widgets/image.h"
#include "widgets/label.h"

class ADSStats : public OverView {
  MEMBERS(ADSStats);
  FIELD(Ref<Label>, rangeText);
  FIELD(Ref<Label>, speedText);
  FIELD(Ref<Label>, ammoText);
  FIELD(Ref<Label>, zoomText);
  FIELD(Ref<Slider>, zoomSlider);
  FIELD(Ref<Image>, hull);

  void SetZoom(float share) { Pilot::Current().aimZoom = share; }
  OPERATION(SetZoom)

 protected:
  void Place(const HudView& view) override {
    const Player& robot = view.local;
    const CarGun& gun = *robot.ActiveCarGun();
    const auto width = [](float fieldOfView) { return std::tan(fieldOfView / 2 / DegreesPerRadian); };
    const float usual = CameraManager::AdjustedFOVForScreen(CameraManager::Default_Game_FOV());
    rangeText->text = RangeText(CarSmoothFollow::Instance->currentGunRange);
    speedText->text = Text(Fixed(Length(robot.Velocity()), 1), " KM/HR");
    ammoText->text = IsEndless(gun) ? "∞" : Text(gun.shotsRemainingInCharge);
    zoomText->text = Text(Fixed(width(usual) / width(view.eye.fieldOfView), 2), "x");
    zoomSlider->Show(Pilot::Current().aimZoom);
    hull->picture = MovementIcon(robot);
    hull->OwnPanel().rotation = view.Heading() - HeadingOf(robot.Object().WorldRotation());
  }
};
COMPONENT(ADSStats);

// A ladder of degrees that slides past a pointer. Its few rungs are numbered anew as they leave it.
class AngleUI : public OverView {
  MEMBERS(AngleUI);
  FIELD(Ref<Label>, angleText);
  FIELD(Asset<Template>, rung);
  FIELD(float, degreesPerLine) = 5;
  FIELD(float, spacing) = 90;

 protected:
  void Created() override {
    OverView::Created();
    rungs.Use(rung, Object());
  }

  void Place(const HudView& view) override {
    constexpr int EachWay = 3;
    const float pitch = -WrapAngle(view.local.gunEulerAngles.x), steps = pitch / degreesPerLine;
    angleText->text = Text(Fixed(Round(pitch * 10) / 10 + 0.f, 1), "°");  // adding 0 spares a "-0.0"
    for (int i = -EachWay; i <= EachWay; i++) {
      const float step = Round(steps) + float(i);
      const int degrees = int(step * degreesPerLine);
      Label& label = rungs[i + EachWay];
      label.text = Text(degrees > 0 ? "+" : "", degrees);
      label.OwnPanel().position.y = (step - steps) * spacing;
    }
  }

 private:
  WidgetPool<Label> rungs;
};
COMPONENT(AngleUI);
