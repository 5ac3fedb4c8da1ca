/*
 * Notices when the interface stands still and keeps it as one picture. Follow compares each frame
 * with the last one; once it says yes and nothing is drawn yet, the batches are drawn between
 * Begin and End, and End works out which tiles need laying over the world.
 */
#include "widgets/draw/kept_layer.h"

#include "picture/display.h"
#include "picture/gl/textures.h"

bool KeptLayer::Follow(const InterfacePainter& painter) {
  constexpr int FramesToWait = 3;
  constexpr size_t LeastVertices = 1000;
  // A texture may change while its triangles stay.
  const bool hasTexture =
      std::ranges::any_of(painter.batches, [](const auto& batch) { return batch.source.texture; });
  if (hasTexture || painter.vertices.size() < LeastVertices) {
    // Forgetting the vertices makes the next large frame count as new, so an older layer is
    // dropped even if the same triangles come back.
    last.clear();
    return false;
  }
  // The size counts only once a layer is drawn, for until then it is that of an earlier one. A new
  // frame starts at 0, so the fourth equal one in a row is the first to return true.
  if (painter.vertices == last && atlasEdition == painter.atlas.Edition() &&
      (!isDrawn || size == Display::Size())) {
    stillFrames = std::min(stillFrames + 1, FramesToWait);
    return stillFrames == FramesToWait;
  }
  last = painter.vertices;
  atlasEdition = painter.atlas.Edition();
  stillFrames = 0;
  isDrawn = false;
  return false;
}

void KeptLayer::Begin() {
  constexpr GLfloat Clear[4] = {};
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &screen);
  if (std::exchange(size, Display::Size()) != Display::Size()) {
    picture = MakeFlatTexture(size.x, size.y);
    frame = MakeFrame(picture);
  }
  DrawInto(frame, size.x, size.y);
  glClearBufferfv(GL_COLOR, 0, Clear);
}

void KeptLayer::End(const InterfacePainter& painter) {
  constexpr float Tile = 16;
  DrawInto(screen, size.x, size.y);
  isDrawn = true;

  const int columns = std::ceil(size.x / Tile), rows = std::ceil(size.y / Tile);
  std::vector<bool> isCovered(columns * rows);
  for (size_t i = 0; i < painter.indices.size(); i += 3) {
    const Vector2 first = painter.vertices[painter.indices[i]].place;
    Rectangle bounds{first, first};
    for (const size_t other : {i + 1, i + 2}) bounds.Include(painter.vertices[painter.indices[other]].place);
    // A triangle wholly off the screen ends up with its high side below its low one or beyond the
    // edge, and the loops mark nothing.
    bounds = bounds.Within({{}, size});
    for (int y = bounds.low.y / Tile; y * Tile < bounds.high.y; y++)
      for (int x = bounds.low.x / Tile; x * Tile < bounds.high.x; x++) isCovered[y * columns + x] = true;
  }

  covered.clear();
  for (int y = 0; y < rows; y++)
    for (int x = 0; x < columns; x++) {
      // Joins neighbouring tiles into one run: tiles 2 to 5 give a strip from 32 to 96. The loop's
      // own step then skips tile 6, already known to be bare.
      const int from = x;
      while (x < columns && isCovered[y * columns + x]) x++;
      if (x == from) continue;
      const Rectangle run = Rectangle{Vector2(from, y) * Tile, Vector2(x, y + 1) * Tile}.Within({{}, size});
      for (const Vector2 corner : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}})
        covered.push_back({run.At(corner), Scale(run.At(corner), {1 / size.x, 1 / size.y})});
    }
}
