/*
 * Gives a mark its alpha and then places it in one of three ways: on the round map, within the
 * screen's edges if it has an arrow, or straight over its subject. The alpha comes first because a
 * mark without an arrow is placed only while it can be seen. Both ways on the screen take from the
 * one FreeRoom, so marks placed earlier win: a later one without an arrow vanishes, and one with
 * an arrow moves aside through its Sidestep.
 */
#include "hud/markers/world_screen_item.h"

#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "robot/player.h"

COMPONENT(WorldScreenItem);

// Half the panel's width serves as the radius. At 1.5 units a metre, a map 300 units wide reaches
// 100 metres from its middle.
Vector2 OnMinimap(Vector3 place, const HudView& view, const Panel& minimap) {
  return GetClampedAnchoredPosition(place, view.FollowedPlace(), view.Heading(), MinimapScale,
                                    minimap.Extent().x / 2);
}

void WorldScreenItem::Place(const HudView& view) {
  fade->alpha = onMinimap ? fullAlpha : AlphaOnScreen(view);
  if (onMinimap)
    fade->OwnPanel().position = OnMinimap(targetPos, view, Panel::Of(*Object().Parent()));
  else if (arrowPointer)
    PlaceWithinEdges(view);
  else if (fade->alpha > 0)
    PlaceOnScreen(view);
}

// The free camera also flies while time stands still.
Vector2 WorldScreenItem::Smoothed(Vector2 place) {
  // Each call moves the stored place on, so call it once a placing, or the mark will catch up too
  // fast.
  return smoothPlace = Damp(smoothPlace, place, dampSpeed, Clock::UnscaledFrameTime());
}

Rectangle WorldScreenItem::RoomAt(Vector2 place) const {
  const Vector2 half = fade->OwnPanel().size * 0.5f;
  return {place - half - Vector2{overhang.left, overhang.bottom},
          place + half + Vector2{overhang.right, overhang.top}};
}

// The smoothing runs even when the place turns out to be taken, so a hidden mark keeps following
// its subject. The zero alpha lasts only until the next placing, when Place works it out afresh.
void WorldScreenItem::PlaceOnScreen(const HudView& view) {
  FreeRoom& room = ViewRoom::Instance->room;
  const Rectangle box = RoomAt(fade->OwnPanel().position = Smoothed(view.Of(targetPos)));
  if (room.IsFree(box))
    room.Take(box);
  else
    fade->alpha = 0;
}

void WorldScreenItem::PlaceWithinEdges(const HudView& view) {
  constexpr float ArrowDistance = 36, ArrowRadius = 14;
  const EdgePlace edge =
      GetScreenPos(view.eye.ToScreen(targetPos), view.eye.size, clampToBordersEdgeSizePercentage);
  // Behind the eye the edge point can leap from one side to the other. Setting the smoothed place
  // to the goal first keeps the mark from drifting across the screen after it.
  if (!view.IsAhead(targetPos)) smoothPlace = view.OfPixel(edge.pixel);
  const Vector2 place = Smoothed(view.OfPixel(edge.pixel));
  // A step sideways belies its bearing. Those at a side form a column along it.
  constexpr float SidewaysCost = 2.5f, SidewaysCostAtSide = 20;
  // The limit of 0.7 lies near 45 degrees from the horizontal: an arrow at 30 degrees has a cosine
  // of 0.87 and counts as at a side, one at 60 degrees has 0.5 and doesn't.
  const bool isAtSide = edge.arrow && std::abs(std::cos(*edge.arrow / DegreesPerRadian)) > 0.7f;
  Rectangle box = RoomAt(place);
  if (edge.arrow) {
    const float angle = *edge.arrow / DegreesPerRadian;
    const Vector2 arrow = place + Vector2{std::cos(angle), std::sin(angle)} * ArrowDistance;
    // Two opposite corners are enough to make the box include the whole square round the arrow.
    for (const float side : {-ArrowRadius, ArrowRadius}) box.Include(arrow + Vector2{side, side});
  }
  // The shift is added after the smoothing and isn't stored in smoothPlace, or it would add up
  // from frame to frame.
  fade->OwnPanel().position = place + sidestep.ShiftFor(box, isAtSide ? SidewaysCostAtSide : SidewaysCost);
  arrowPointer->Object().SetActive(edge.arrow.has_value());
  arrowPointer->rotation = edge.arrow.value_or(0);
}

float WorldScreenItem::AlphaOnScreen(const HudView& view) const {
  const bool isAhead = view.IsAhead(targetPos);
  if (!isAhead && !arrowPointer) return 0;
  float alpha = fullAlpha;
  if (lowerAlphaNotInFocus) alpha = std::min(alpha, LowerAlphaNotInFocus(view.AngleTo(targetPos)));
  // The ray is cast only for a place ahead. The lower of the two alphas wins; they aren't
  // multiplied, so a mark that is both hidden and out of focus isn't dimmed twice.
  if (lowerAlphaWhenOccluded && isAhead && !IsWayClear(view.eye.pose.position, targetPos))
    alpha = std::min(alpha, alphaOccluded);
  return alpha;
}
