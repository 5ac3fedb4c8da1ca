/*
 * Redraws a crosshair from the player's settings late in each frame. Thickness, length and gap
 * ease towards their targets by unscaled time, while dot size, colours and outline apply at once.
 * The public spread, opacity, isReloading and isShooting are inputs that LateUpdate reads and
 * leaves as they are.
 */
#include "hud/aim/crosshair_shape.h"

#include "base/clock.h"
#include "base/easing.h"
#include "core/ui_settings.h"
#include "objects/component_entry.h"

COMPONENT(CrosshairShape);

// Raises each channel to 2.2 to turn a colour as seen into linear light: 0.5 becomes about 0.22.
// Opacity passes unchanged.
static Color ChosenColor(const UISettings& chosen) {
  const auto light = [](float seen) { return std::pow(seen, 2.2f); };
  return {light(chosen.crosshairRed), light(chosen.crosshairGreen), light(chosen.crosshairBlue),
          chosen.crosshairOpacity};
}

void CrosshairShape::LateUpdate() {
  constexpr float HairRate = 25, SpreadRate = 24, Shortest = 0.02f;
  constexpr float UnitsPerDegree = 20, UnitsPerSeparation = 10, UnitsPerDot = 20;
  const UISettings& chosen = UISettings::Current();
  const float seconds = Clock::UnscaledFrameTime();
  thickness = Damp(thickness, chosen.crosshairThickness, HairRate, seconds);
  length = Damp(length, isReloading ? 0 : chosen.crosshairLength, HairRate, seconds);
  const char* rim = chosen.crosshairOutline ? "crosshair" : "";

  for (Image* hair : hairs) {
    Panel& panel = hair->OwnPanel();
    const float along = hairLength * length, across = hairThickness * thickness;
    panel.size = panel.pivot.y == 0.5f ? Vector2{along, across} : Vector2{across, along};
    hair->rim = rim;
    hair->Object().SetActive(!chosen.crosshairDotOnly && length > Shortest);
  }
  crosshairDot->OwnPanel().size = Vector2{1, 1} * (dotSize * chosen.crosshairDotSize);
  crosshairDot->rim = rim;
  crosshairDot->Object().SetActive(!isShooting || chosen.crosshairDotOnly);

  // With a spread of 2 degrees and the three settings at 1, the gap heads for 40 + 10 + 20 = 70.
  const float wanted = spread * chosen.crosshairDynamic * UnitsPerDegree +
                       chosen.crosshairSeparation * UnitsPerSeparation +
                       chosen.crosshairDotSize * UnitsPerDot;
  Vector2& gap = tint->OwnPanel().size;
  gap.x = gap.y = Damp(gap.x, wanted, SpreadRate, seconds);
  tint->tint = ChosenColor(chosen);
  tint->alpha = opacity;
}
