// Outlines that look alike in windows of every size.
#include "base/clock.h"
#include "objects/component_entry.h"
#include "widgets/image.h"

namespace {
// Where a panel's lower left and upper right corners are, each from its anchor.
struct Edges {
  Vector2 low, high;
  explicit Edges(const Panel& panel)
      : low(panel.position - Scale(panel.size, panel.pivot)), high(low + panel.size) {}
  Edges(Vector2 low, Vector2 high) : low(low), high(high) {}
  void Give(Panel& panel) const {
    panel.size = high - low;
    panel.position = low + Scale(panel.size, panel.pivot);
  }
};
}  // namespace

// Keeps the rim of a text or an icon so many pixels wide or, where it is one-sided, the edge by which an
// image looks out from behind the panel around it. A picture without a rim gets an edge of one unit.
class OutlinePixelPerfect : public Component {
  MEMBERS(OutlinePixelPerfect);
  FIELD(float, outlinePixelsWidth) = 1;
  FIELD(bool, isOneSide) = false;
  FIELD(bool, everyFrame) = false;

 private:
  double timeLastUpdated = -1;

  void LateUpdate() override {
    constexpr double UsualInterval = 0.5;
    Panel& panel = Panel::Of(Object());
    if (!panel.IsShown() || panel.Extent().x <= 0) return;
    if (!everyFrame && Clock::Unscaled() - timeLastUpdated < UsualInterval) return;
    timeLastUpdated = Clock::Unscaled();
    const float pixelsPerUnit = panel.OnScreen().Size().x / panel.Extent().x;
    if (pixelsPerUnit > 0) Keep(panel, outlinePixelsWidth / pixelsPerUnit);
  }

  void Keep(Panel& panel, float width) {
    Graphic& graphic = *Object().Find<Graphic>();
    if (isOneSide) {
      const Edges edges(panel);
      Edges(Lengthened(edges.low, width), Lengthened(edges.high, width)).Give(panel);
    } else if (const auto rim = Theme::Current().rims.find(graphic.rim); rim != Theme::Current().rims.end()) {
      graphic.ownRim = rim->second;
      graphic.ownRim->width = width;
    } else if (Image* image = Object().Find<Image>(); image && image->slice > 0) {
      image->sliceScale = 1 / image->slice;
    }
  }

  static Vector2 Lengthened(Vector2 offset, float width) {
    const float longer = std::max(std::abs(offset.x), std::abs(offset.y));
    return longer > 0 ? offset * (width / longer) : offset;
  }
};
COMPONENT(OutlinePixelPerfect);

// Lets an outline of nine pieces stand out from the panel around it the further, the finer it is drawn.
class FixOutline9slice : public Component {
  MEMBERS(FixOutline9slice);
  FIELD(Vector2, offsetPerPixelsPerUnitMult);

 private:
  void Update() override {
    const Vector2 offset = offsetPerPixelsPerUnitMult * (1 / Object().Find<Image>()->sliceScale);
    Edges(offset * -1, offset).Give(Panel::Of(Object()));
  }
};
COMPONENT(FixOutline9slice);
