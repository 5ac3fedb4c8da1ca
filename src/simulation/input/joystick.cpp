#include "input/joystick.h"

#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/input.h"
#include "objects/per_game.h"
#include "picture/display.h"
#include "widgets/canvas.h"

constexpr float FloatingShareOfWidth = 0.4f;

Joystick& Joystick::Current() {
  return PerGame<Joystick>();
}

void Joystick::FollowTouches(const Rectangle& restingPlace) {
  const bool hasJustCome = !home;
  home = restingPlace;
  axis = {};
  if (ScreenState::Current().arrangingHud) return fingerID.reset();

  const Touch* touch = HeldTouch();
  if (!touch) touch = TakeNewTouch(hasJustCome);
  const Vector2 reach = home->Size() * 0.5f;
  if (!touch || reach.x <= 0 || reach.y <= 0) return;
  lastTouchPos = touch->place;
  const Vector2 pull{(touch->place.x - origin.x) / reach.x, (touch->place.y - origin.y) / reach.y};
  axis = pull * (1 / std::max(1.f, Length(pull)));
}

void Joystick::PutAway() {
  home.reset();
  fingerID.reset();
  axis = {};
}

const Touch* Joystick::HeldTouch() const {
  for (const Touch& touch : Input::Touches())
    if (touch.finger == fingerID && !touch.IsOver()) return &touch;
  return nullptr;
}

// Whoever waits to come into the match, or looks at the scores, already has the thumb there.
const Touch* Joystick::TakeNewTouch(bool hasJustCome) {
  fingerID.reset();
  for (const Touch& touch : Input::Touches()) {
    const bool isNew = touch.phase == TouchPhase::Began || (hasJustCome && !touch.IsOver());
    if (!isNew || !IsTouchInsideJoystickArea(touch.start, touch.finger) || UnderPoint(touch.start)) continue;
    fingerID = touch.finger;
    joystickUsed = true;
    origin = UISettings::Current().staticJoystick ? home->Middle() : touch.start;
    return &touch;
  }
  return nullptr;
}

bool Joystick::IsTouchInsideJoystickArea(Vector2 pixel, int finger) const {
  if (!home) return false;
  if (UISettings::Current().staticJoystick) return home->Holds(pixel);
  const float width = Display::Size().x;  // on the side where the player has put it
  const float fromItsSide = home->Middle().x < width / 2 ? pixel.x : width - pixel.x;
  return fromItsSide < FloatingShareOfWidth * width && fingerID.value_or(finger) == finger;
}
