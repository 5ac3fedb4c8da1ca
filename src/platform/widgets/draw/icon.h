// The shapes of content/icons/. They stay outlines in the
// pack, and are filled at the very size they are shown.
#pragma once
#include "objects/template.h"
#include "widgets/draw/coverage.h"

struct Icon {
  static Asset<Icon> Load(const std::string& name);
  // Of SVG, the view box and paths of straight lines (M, L, H, V, Z). None for anything else.
  static std::optional<Icon> FromSvg(std::string_view text);

  // Snapping its points to whole pixels keeps thin frames even.
  Coverage Drawn(int width, int height, bool isSnapped = false) const;

  Vector2 size;
  std::vector<Contour> contours;  // +y up
  std::uint32_t number = 0;       // no two that were loaded share one
  bool isHollow = false;          // in its middle
};
