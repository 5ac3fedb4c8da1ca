// Holds its panel over a place in the world, or at that place on the minimap. Its parent fills the screen or
// is the minimap's round.
#pragma once
#include "hud/markers/view_room.h"
#include "widgets/panel.h"

constexpr float MinimapScale = 1.5f;  // units a metre
Vector2 OnMinimap(Vector3 place, const HudView& view, const Panel& minimap);

class WorldScreenItem : public OverView {
  MEMBERS(WorldScreenItem);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(bool, onMinimap) = false;
  FIELD(bool, lowerAlphaWhenOccluded) = false;
  FIELD(float, alphaOccluded) = 0.5f;
  FIELD(bool, lowerAlphaNotInFocus) = false;
  FIELD(float, dampSpeed) = 9999;   // a low one keeps the mark calm over a target that shakes
  FIELD(Ref<Panel>, arrowPointer);  // with one it stays on the screen; unturned it points right
  FIELD(float, clampToBordersEdgeSizePercentage) = 0.1f;
  // What it covers with all that hangs on it. One that stays on the screen steps aside from a place that is
  // taken; any other hides there.
  FIELD(Margins, overhang);

  Vector3 targetPos;
  float fullAlpha = 1;
  Sidestep sidestep;

  bool IsAtEdge() const { return arrowPointer && arrowPointer->Object().IsActive(); }

 protected:
  void Place(const HudView& view) override;

 private:
  Vector2 smoothPlace;

  Vector2 Smoothed(Vector2 place);
  Rectangle RoomAt(Vector2 place) const;
  void PlaceOnScreen(const HudView& view);
  void PlaceWithinEdges(const HudView& view);
  float AlphaOnScreen(const HudView& view) const;
};
