// The picture of the stick that Joystick follows. Its own panel stays where the stick rests; the base below
// it goes to wherever a floating stick is touched.
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "input/joystick.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "tuning/control_settings.h"
#include "tuning/game_settings.h"
#include "widgets/image.h"

class TouchStick : public Component {
  MEMBERS(TouchStick);
  static constexpr int order = UpdateOrder::Arrivals;  // before the robot steers
  FIELD(Ref<Panel>, base);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Image>, knob);
  FIELD(Ref<Image>, reverseZone);  // where a stick that steers from the robot's side reverses
  FIELD(Ref<SceneObject>, arrows);
  FIELD(Ref<Panel>, fingerPos);      // also where the thumb has left the stick
  FIELD(Ref<Panel>, toMiddleRT);     // from the middle to the knob
  FIELD(Ref<Panel>, rotateInstant);  // at the rim
  FIELD(Tint, knobColorForward);
  FIELD(Tint, knobColorReverse);

 private:
  static constexpr float RestingAlpha = 0.45f;

  void Update() override { Joystick::Current().FollowTouches(Panel::Of(Object()).OnScreen()); }
  void Disabled() override { Joystick::Current().PutAway(); }

  void LateUpdate() override {
    const Joystick& stick = Joystick::Current();
    // A floating one rests faintly, to show where a thumb belongs.
    const bool isPlain =
        stick.IsHeld() || UISettings::Current().staticJoystick || ScreenState::Current().arrangingHud;
    fade->alpha = isPlain ? 1 : RestingAlpha;
    if (stick.IsHeld())
      base->PlaceAtPixel(stick.origin);
    else
      base->position = {};
    Panel& knobPanel = knob->OwnPanel();
    knobPanel.position = Scale(stick.axis, Panel::Of(Object()).Extent() - knobPanel.size) * 0.5f;
    ShowSteering(Player::LocalPlayer);
    ShowDirection(stick, Length(knobPanel.position));
  }

  void ShowDirection(const Joystick& stick, float knobDistance) {
    constexpr float LeastPush = 0.01f;
    const float push = Length(stick.axis), angle = std::atan2(stick.axis.y, stick.axis.x) * DegreesPerRadian;
    for (const Ref<Panel>& turned : {fingerPos, toMiddleRT, rotateInstant}) {
      turned->Object().SetActive(push > LeastPush);
      turned->rotation = angle;
    }
    if (push <= LeastPush) return;
    toMiddleRT->size.x = knobDistance;
    fingerPos->PlaceAtPixel(stick.lastTouchPos);
    if (arrows->IsActive()) rotateInstant->Object().SetActive(false);
  }

  void ShowSteering(const Player* robot) {
    const auto setting = MovementSetting(UISettings::Current().movementSetting);
    const bool walks = robot && robot->HasLegs();
    const bool rolls = robot && !walks && !robot->IsAircraft();
    knob->color = robot && robot->carController->inputLastFrame.y < 0 ? knobColorReverse : knobColorForward;
    arrows->SetActive(walks || setting == MovementSetting::Forward);
    reverseZone->Object().SetActive(rolls && setting == MovementSetting::RelativeToBot);
    if (!rolls) return;
    const float halfWidth = GameSettings::Controls().joystickReverseAngleLimitWhenMovingForward;
    reverseZone->share = halfWidth / 180;
    reverseZone->startAngle = robot->carController->headingFromCamera + 180 - halfWidth;
  }
};
COMPONENT(TouchStick);
