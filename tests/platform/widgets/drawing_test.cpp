/*
 * Checks drawing by measuring what comes out of it: the pixels of an icon's coverage, and the
 * triangles that a painter leaves in its vertices and indices. Sheet puts a JSON layout on screen,
 * PaintAllShown turns it into triangles, and their area or bounds are compared with values worked
 * out beforehand. The atlas and InkedParts are tried on their own, without a sheet.
 */
#include <numeric>

#include "platform/widgets/sheet.h"
#include "widgets/draw/icon.h"
#include "widgets/draw/interface_painter.h"

static std::string Svg(const std::string& path) {
  return R"(<svg viewBox="0 0 8 8"><path d=")" + path + R"("/></svg>)";
}

TEST_CASE("an icon covers what its outline encloses, at any size") {
  // The triangle has an area of 32 and the square within it 4. Both run the same way round, so it
  // takes an even-odd rule to leave the square out and get 28 of 64.
  const Icon icon = *Icon::FromSvg(Svg("M0 0L8 0 0 8ZM1 1H3V3H1Z"));
  for (const int side : {5, 18, 333}) {
    const Coverage shape = icon.Drawn(side, side);
    CHECK(std::accumulate(shape.pixels.begin(), shape.pixels.end(), 0.) / 255 / side / side ==
          doctest::Approx(28. / 64).epsilon(0.003));
    // Rows count from the bottom, so the SVG's top left corner is in the last one. At side 5 the
    // hole takes 0.375 x 0.375 of that pixel, which leaves about 219 of 255.
    CHECK((shape.At(0, side - 1) > 200 && shape.At(side - 1, 1) == 0));
  }
  for (const std::string path : {"M0 0C1 1 2 2 3 3", "L1 1", "M0 0L1", ""})
    CHECK_FALSE(Icon::FromSvg(Svg(path)));
}

// Triangles that overlap count twice; which way round they run makes no difference.
static float AreaOf(const InterfacePainter& painter) {
  float area = 0;
  for (size_t i = 0; i < painter.indices.size(); i += 3) {
    const auto corner = [&](size_t number) { return painter.vertices[painter.indices[i + number]].place; };
    const Vector2 a = corner(1) - corner(0), b = corner(2) - corner(0);
    area += std::abs(a.x * b.y - a.y * b.x) / 2;
  }
  return area;
}

TEST_CASE_FIXTURE(Sheet, "only what can be seen of an image is painted") {
  const std::pair<std::string, float> images[] = {
      {R"("Image": {"share": 0.3, "grows": "Down"})", 3000},
      {R"("Image": {"share": 0.625, "grows": "Clockwise"})", 6250},
      {R"("Image": {"share": 0.25, "grows": "Anticlockwise"}, "Panel": {"scale": [-1, 1]})", 2500},
      {R"("Image": {"picture": "shape_field_line", "slice": 4})", 100 * 100 - 92 * 92},
      {R"("Image": {}, "alpha": 0)", 0},
      {R"("Panel": {"clip": "Box"}, "children": [{"at": "C 500x500", "Image": {}, "Panel": {"rotation": 30}}])",
       10000},
      {R"("Panel": {"clip": "Round"}, "children": [{"Image": {}}])", 7854}};
  InterfacePainter painter;
  for (const auto& [fields, area] : images) {
    Show(R"({"at": "C 100x100", )" + fields + "}");
    // One painter serves all the layouts, so the areas fit only if each call drops the triangles
    // of the layout before.
    painter.PaintAllShown();
    CHECK_MESSAGE(AreaOf(painter) == doctest::Approx(area).epsilon(0.005), fields);
  }
}

TEST_CASE_FIXTURE(Sheet, "an icon that takes one size after the other never runs out of room") {
  Show(R"({"name": "Icon", "icon": "shape_field_line", "at": "C 10x10"})");  // reaches its edges
  InterfacePainter painter;
  for (float side = 700; side < 712; side++) {
    PanelAt("Icon").size = {side, side};
    Run(frameTime);
    painter.PaintAllShown();
    REQUIRE_FALSE(painter.vertices.empty());
    Rectangle bounds{painter.vertices[0].place, painter.vertices[0].place};
    for (const InterfacePainter::Vertex& vertex : painter.vertices) bounds.Include(vertex.place);
    CHECK(Length(bounds.Size() - Vector2{side, side}) < 0.01f);
  }
}

TEST_CASE("shapes of many heights share what is left of the atlas") {
  ShapeAtlas atlas;
  const auto put = [&](int side) {
    const ShapeKey key{std::uint32_t(side), 0, 0, ShapeKey::Picture};
    atlas.Find(key, [side] {
      return Coverage{side, side, 0, 0, std::vector<std::uint8_t>(side * side, 255)};
    });
  };
  for (int side = 8; side <= 200; side += 2) put(side);
  CHECK_FALSE(atlas.IsFull());
}

TEST_CASE("of a large ring only the parts near its ink are painted, and they miss none of it") {
  // The ink is 32 - 27.38 = 4.62 of 64, or about 2,900 of 40,000 pixels, well below the third
  // allowed at the end.
  const Coverage ring = Icon::FromSvg(Svg("M4 0L8 4 4 8 0 4ZM4 0.3L7.7 4 4 7.7 0.3 4Z"))->Drawn(200, 200);
  const std::vector<Rectangle> parts = InkedParts(ring);
  int painted = 0, faults = 0;
  for (int y = 0; y < ring.height; y++)
    for (int x = 0; x < ring.width; x++) {
      const Rectangle pixel{Vector2(x, y), Vector2(x + 1, y + 1)};
      const auto times =
          std::ranges::count_if(parts, [&](const Rectangle& part) { return !part.Within(pixel).IsEmpty(); });
      painted += int(times);
      // Parts that overlap would paint a pixel twice, so that is as much a fault as ink in no
      // part.
      faults += times > 1 || (times == 0 && ring.At(x, y) > 0);
    }
  CHECK(faults == 0);
  CHECK(painted < 200 * 200 / 3);
}
