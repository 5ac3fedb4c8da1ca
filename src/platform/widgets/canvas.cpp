/*
 * Lays out all canvases and finds the panels under a point. LayOutAll starts a pass at each
 * running canvas that has none above it; the pass goes down the tree, giving panels their manner,
 * transform and clip area and appending them to a shared list. Sorted by depth, that list is what
 * the pointer queries walk from its end, so they answer as of the last layout.
 */
#include "widgets/canvas.h"

#include <ranges>

#include "objects/component_entry.h"
#include "picture/display.h"
#include "widgets/circle_graphic.h"
#include "widgets/draw/interface_pass.h"

COMPONENT(Canvas);

static std::vector<Ref<Canvas>> canvases;
static std::vector<Canvas::Shown> shown;

class LayoutPass {
 public:
  static void Run(Canvas& canvas) {
    const float pixels = canvas.PixelsPerUnit();
    Panel& root = canvas.OwnPanel();
    // The root covers the whole window in units: at 2560 by 1080 pixels and one pixel per unit, it
    // is 2560 wide although the resolution says 1920.
    root.box = root.BoxIn({{}, Display::Size() * (1 / pixels)});
    Place(root, {{{pixels, 0}, {0, pixels}, {}}, {}, WholeScreen(), pixels, canvas.depth});
  }

 private:
  struct Around {
    FlatTransform toScreen;
    PanelManner manner;
    ClipArea visible;
    float pixelsPerUnit;
    int depth;
  };

  static ClipArea WholeScreen() { return {{{}, Display::Size()}}; }

  static FlatTransform ToOuter(const Panel& panel) {
    FlatTransform own{{panel.scale.x, 0}, {0, panel.scale.y}, {}};
    if (panel.rotation != 0) {
      const float angle = panel.rotation / DegreesPerRadian, sine = std::sin(angle), cosine = std::cos(angle);
      own = FlatTransform{{cosine, sine}, {-sine, cosine}, {}} * own;
    }
    // Chooses the origin so that the pivot, once scaled and turned, lands on its point in the box.
    own.origin =
        panel.box.At(panel.pivot) + panel.manner.shift - own.Turned(Scale(panel.Extent(), panel.pivot));
    const float swell = panel.manner.swell;
    // Swells about the middle, whatever the pivot: at 0.9, a panel 200 wide moves in by 10 on
    // either side.
    return own * FlatTransform{{swell, 0}, {0, swell}, panel.Extent() * ((1 - swell) / 2)};
  }

  static ClipArea Clipped(const Panel& panel) {
    ClipArea area = panel.visible;
    if (panel.clip == Clipping::None) return area;
    const Rectangle own = panel.OnScreen();
    area.box =
        area.box.Within({{Round(own.low.x), Round(own.low.y)}, {Round(own.high.x), Round(own.high.y)}});
    if (panel.clip == Clipping::Round) {
      area.middle = own.Middle();
      // The radius is in pixels, so the extent in units is multiplied by the length of one unit on
      // the screen.
      area.radius = std::min(panel.Extent().x, panel.Extent().y) / 2 * Length(panel.toScreen.right);
    }
    return area;
  }

  static const Canvas* CanvasOf(Panel& panel) {
    static const ComponentType* const type = &ComponentType::Of<Canvas>();
    for (const Widget* widget : panel.Widgets())
      if (&widget->Type() == type) return static_cast<const Canvas*>(widget);
    return nullptr;
  }

  // Expects panel.box to be set already. A parent's measures must be complete before its inner
  // panels are placed.
  static void Place(Panel& panel, Around around) {
    if (const Canvas* canvas = CanvasOf(panel)) {
      // Nothing below is visited either, so these panels keep their old layout number and stay out
      // of the list.
      if (!canvas->IsEnabled()) return;
      if (canvas->depth != 0) {
        around.depth = canvas->depth;
        around.visible = WholeScreen();
      }
    }
    panel.manner = around.manner;
    // The outer swell and shift are already part of around.toScreen; inherited here, they would
    // count twice.
    panel.manner.swell = 1;
    panel.manner.shift = {};
    // Has to precede ToOuter, which reads the swell and shift that widgets set here.
    panel.ForEachWidget([&](Widget& widget) { widget.Adjust(panel.manner); });
    panel.toScreen = around.toScreen * ToOuter(panel);
    panel.visible = around.visible;
    panel.pixelsPerUnit = around.pixelsPerUnit;
    panel.layoutNumber = Canvas::LayoutNumber();
    // The index breaks ties between equal depths, so that inner panels lie in front of their outer
    // one.
    shown.push_back({around.depth, static_cast<int>(shown.size()), panel});

    bool isArranged = false;
    // No short circuit: the remaining widgets are still called after one has arranged.
    panel.ForEachWidget([&](Widget& widget) { isArranged |= widget.Arrange(); });
    if (panel.Object().Children().empty()) return;
    // The panel's own clipping holds for what is within it, not for itself.
    const Around within{panel.toScreen, panel.manner, Clipped(panel), around.pixelsPerUnit, around.depth};
    panel.ForEachInner([&](Panel& inner) {
      if (!isArranged || inner.isLoose) inner.box = inner.BoxIn({{}, panel.Extent()});
      Place(inner, within);
    });
  }
};

void Canvas::Created() {
  canvases.push_back(*this);
  DrawInterfaceWithDisplay();
}

float Canvas::PixelsPerUnit() const {
  constexpr float Least = 0.01f;  // a window may be dragged down to nothing
  return std::max(std::min(Display::Size().x / resolution.x, Display::Size().y / resolution.y), Least);
}

void Canvas::LayOutAll() {
  layoutNumber++;
  shown.clear();
  // Drops canvases that are gone before the loop below uses the rest as plain pointers.
  std::erase_if(canvases, [](const Ref<Canvas>& canvas) { return !canvas; });
  for (Canvas* canvas : canvases) {
    const SceneObject* parent = canvas->Object().Parent();
    // Canvases within another are reached through Place; started here too, they would be listed
    // twice.
    if (canvas->IsRunning() && !(parent && parent->FindAbove<Canvas>())) LayoutPass::Run(*canvas);
  }
  const auto order = [](const Shown& one) { return std::pair(one.depth, one.place); };
  if (!std::ranges::is_sorted(shown, {}, order)) std::ranges::sort(shown, {}, order);
}

std::span<const Canvas::Shown> Canvas::AllShown() {
  return shown;
}

static bool Catches(Panel* panel, Vector2 pixel) {
  if (!panel || !panel->Manner().catchesPointer || !panel->IsShown()) return false;
  bool catches = false;
  panel->ForEachWidget([&](const Widget& widget) { catches |= widget.CatchesPointer(); });
  if (!catches || !panel->Holds(pixel)) return false;
  const CircleGraphic* circle = panel->Object().Find<CircleGraphic>();
  // A circle beside the panel narrows the catching area further.
  return !circle || circle->Holds(pixel);
}

Panel* UnderPoint(Vector2 pixel) {
  for (const Canvas::Shown& one : shown | std::views::reverse)
    if (Catches(one.panel, pixel)) return one.panel;
  return nullptr;
}

std::vector<Panel*> AllUnderPoint(Vector2 pixel) {
  std::vector<Panel*> all;
  for (const Canvas::Shown& one : shown | std::views::reverse)
    if (Catches(one.panel, pixel) && !one.panel->Manner().isLeaving) all.push_back(one.panel);
  return all;
}
