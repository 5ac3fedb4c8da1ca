#include "widgets/draw/shape_atlas.h"

// Clear pixels round each shape, so that one which is turned or scaled has soft edges and no neighbours.
constexpr int Border = 1;

void ShapeAtlas::Clear() {
  constexpr int SolidSide = 3;
  shapes.clear();
  shelves.clear();
  changes.clear();
  pixels.resize(Side * Side);
  isFull = false;
  edition++;
  Put({SolidSide, SolidSide, 0, 0, std::vector<std::uint8_t>(SolidSide * SolidSide, 255)});
}

ShapeAtlas::Shelf* ShapeAtlas::ShelfFor(int width, int height) {
  constexpr int Step = 8;
  height = (height + Step - 1) / Step * Step;
  for (Shelf& shelf : shelves)
    if (shelf.height == height && shelf.used + width <= Side) return &shelf;
  const int top = shelves.empty() ? 0 : shelves.back().bottom + shelves.back().height;
  return top + height <= Side && width <= Side ? &shelves.emplace_back(Shelf{top, height, 0}) : nullptr;
}

AtlasShape ShapeAtlas::Put(const Coverage& shape) {
  if (shape.pixels.empty()) return {};
  const int width = shape.width + 2 * Border, height = shape.height + 2 * Border;
  Shelf* shelf = ShelfFor(width, height);
  isFull |= !shelf;
  if (!shelf) return {};
  const int left = std::exchange(shelf->used, shelf->used + width);
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++)
      pixels[(shelf->bottom + y) * Side + left + x] = shape.At(x - Border, y - Border);
  changes.push_back({left, shelf->bottom, width, height});

  const Vector2 size(shape.width, shape.height), corner(shape.left, shape.bottom);
  const Vector2 place(left + Border, shelf->bottom + Border);
  return {{corner, corner + size}, {place * (1.f / Side), (place + size) * (1.f / Side)}, InkedParts(shape)};
}

const AtlasShape& ShapeAtlas::Add(const ShapeKey& key, const Coverage& shape) {
  return shapes[key] = Put(key.rim ? Widened(shape, key.rim / 4.f) : shape);
}
