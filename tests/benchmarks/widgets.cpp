/*
 * Measures the stages that a full screen of widgets passes through: placing it from its
 * description, laying it out, painting it into triangles, and drawing it. Drawing an empty screen
 * is timed beforehand and subtracted at the end, so the last figure holds the cost of the widgets
 * alone.
 */
#include <cstdio>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "picture/display.h"
#include "picture/render/renderer.h"
#include "support/pictures.h"
#include "support/test_game.h"
#include "widgets/canvas.h"
#include "widgets/draw/interface_painter.h"

// A hundred buttons fill the screen, each of them five widgets: control, plate, edge, icon and text.
static std::string FullScreen() {
  std::string buttons;
  // A comma goes before each button but the first, as JSON allows none at the end.
  for (int i = 0; i < 100; i++)
    buttons += Text(i ? "," : "", R"({"from": "kit/Button", "icon": "gear", "text": "Item )", i, "\"}");
  return R"({"objects": [{"from": "kit/Screen", "Grid": {"cell": [184, 64]}, "children": [)" + buttons +
         "]}]}";
}

// The average of twenty calls in the quickest of seven runs, for work too short to time once.
template <class Work>
static double EachOfMany(Work work) {
  constexpr int Times = 20;
  return LeastMilliseconds(7,
                           [&] {
                             for (int i = 0; i < Times; i++) work();
                           }) /
         Times;
}

BENCHMARK(widgets) {
  TestGame game;
  const TestDisplay display(1280, 720);
  const auto drawAndWait = [] {
    Display::Draw();
    // Without the wait, work still pending on the card would spill over into the next round.
    Renderer::WaitForCard();
  };
  // Must be timed before the scene is loaded, as it is the base for the last figure.
  const double empty = EachOfMany(drawAndWait);
  game.Put("scenes/Full", FullScreen());
  std::printf("  placing 500 widgets: %.2f ms\n", LeastMilliseconds(3, [&] { game.Load("Full"); }));
  std::printf("  laying them out: %.3f ms\n", EachOfMany(Canvas::LayOutAll));
  InterfacePainter painter;
  const double painting = EachOfMany([&] { painter.PaintAllShown(); });
  // Three indices make a triangle.
  std::printf("  painting them as %zu triangles in %zu draw calls: %.3f ms\n", painter.indices.size() / 3,
              painter.batches.size(), painting);
  std::printf("  drawing them unchanged at 1280 x 720, with all that the driver does: %.2f ms\n",
              EachOfMany(drawAndWait) - empty);
}
