// The stick of the touch controls: it follows one finger. Without a picture on the screen it takes none.
#pragma once
#include <optional>

#include "widgets/geometry.h"

struct Touch;

class Joystick {
 public:
  static Joystick& Current();

  Vector2 axis;               // x right, y up, at most 1 long; zero while no finger holds it
  bool joystickUsed = false;  // from its first finger on it steers in place of the keys
  Vector2 origin;             // the pixel at which the axis is zero
  Vector2 lastTouchPos;

  // For its picture: in each frame, with the pixels that the stick covers at rest; and when that goes.
  void FollowTouches(const Rectangle& restingPlace);
  void PutAway();

  bool IsHeld() const { return fingerID.has_value(); }
  bool IsHeldBy(int finger) const { return fingerID == finger; }
  bool IsTouchInsideJoystickArea(Vector2 pixel, int finger) const;

 private:
  std::optional<Rectangle> home;
  std::optional<int> fingerID;

  const Touch* HeldTouch() const;
  const Touch* TakeNewTouch(bool hasJustCome);
};
