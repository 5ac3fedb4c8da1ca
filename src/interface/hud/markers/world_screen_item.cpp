#include "hud/markers/world_screen_item.h"

#include "camera_input/camera_manager.h"
#include "hud/markers/placement.h"
#include "objects/component_entry.h"
#include "player/player.h"

COMPONENT(WorldScreenItem);

Vector2 OnMinimap(Vector3 place, const HudView& view, const Panel& minimap) {
  return GetClampedAnchoredPosition(place, view.Followed().Object().Position(), view.Heading(), MinimapScale,
                                    minimap.Extent().x / 2);
}

void WorldScreenItem::Place(const HudView& view) {
  Panel& panel = fade->OwnPanel();
  fade->alpha = onMinimap ? fullAlpha : AlphaOnScreen(view);
  if (onMinimap) {
    panel.position = OnMinimap(targetPos, view, Panel::Of(*Object().Parent()));
  } else if (arrowPointer) {
    const EdgePlace place =
        GetScreenPos(view.eye.ToScreen(targetPos), view.eye.size, clampToBordersEdgeSizePercentage);
    panel.position = view.OfPixel(place.pixel);
    arrowPointer->Object().SetActive(place.arrow.has_value());
    arrowPointer->rotation = place.arrow.value_or(0);
  } else if (view.IsAhead(targetPos)) {
    panel.position = view.Of(targetPos);
  }
}

float WorldScreenItem::AlphaOnScreen(const HudView& view) const {
  const bool isAhead = view.IsAhead(targetPos);
  if (!isAhead && !arrowPointer) return 0;
  float alpha = fullAlpha;
  if (lowerAlphaNotInFocus) alpha = std::min(alpha, LowerAlphaNotInFocus(view.AngleTo(targetPos)));
  if (lowerAlphaWhenOccluded && isAhead && !CameraManager::IsSightFree(view.eye.pose.position, targetPos))
    alpha = std::min(alpha, alphaOccluded);
  return alpha;
}
