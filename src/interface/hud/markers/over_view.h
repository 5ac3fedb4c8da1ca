// What is drawn over the view is placed once the camera stands, or it would trail it by a frame.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"
#include "picture/viewpoint.h"

class Canvas;
class Player;

// Places are in the canvas's units from the middle of the screen, as a panel "at C" of a full one takes them.
struct HudView {
  Player& local;
  Viewpoint eye;
  float pixelsPerUnit;

  Vector2 Size() const { return eye.size * (1 / pixelsPerUnit); }
  Vector2 OfPixel(Vector2 pixel) const { return (pixel - eye.size * 0.5f) * (1 / pixelsPerUnit); }
  Vector2 Of(Vector3 world) const;
  Vector2 Aim() const;  // where the crosshair rests, or has wandered to in first person
  bool IsAhead(Vector3 world) const;
  float AngleTo(Vector3 world) const;    // from the middle of the view
  float BearingOf(Vector3 world) const;  // clockwise from where it looks, as seen from above
  float Heading() const;
  const Player& Followed() const;  // the robot that is watched, else the local one
  Vector3 FollowedPlace() const;   // or where it fell; before its first life, that of the eye
};

class OverView : public Component {
 protected:
  void Created() override;
  virtual void Place(const HudView& view) = 0;  // while it runs and there is a local robot

 private:
  Ref<Canvas> canvas;
  void ViewPlaced();
};

float LowerAlphaNotInFocus(float angleFromCamera);
