/*
 * Packs shapes into one picture, side by side on shelves that are stacked upwards. Find calls Add
 * for a new key, and Put copies the shape in and notes the changed area for upload. A shape that
 * finds no room is stored empty and sets isFull, which stays until Clear.
 */
#include "widgets/draw/shape_atlas.h"

#include <bit>

// Clear pixels round each shape, so that one which is turned or scaled has soft edges and no neighbours.
constexpr int Border = 1;

// Ends all references that Find gave out. The solid square goes in first and so lands in the lower
// left corner, where ShapeAtlas::Solid points.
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

// One of about its own height, or else the lowest that it fits on. Few heights leave room for all.
ShapeAtlas::Shelf* ShapeAtlas::ShelfFor(int width, int height) {
  constexpr int LeastStep = 8;
  const int step = std::max(int(std::bit_ceil(unsigned(height))) / 4, LeastStep);
  // A height of 20 has a step of 8 and becomes 24; one of 70 has a step of 32 and becomes 96.
  height = (height + step - 1) / step * step;
  Shelf* lowest = nullptr;
  for (Shelf& shelf : shelves)
    if (shelf.height >= height && shelf.used + width <= Side && (!lowest || shelf.height < lowest->height))
      lowest = &shelf;
  const int top = shelves.empty() ? 0 : shelves.back().bottom + shelves.back().height;
  const bool hasRoomForAnother = top + height <= Side && width <= Side;
  if (!hasRoomForAnother || (lowest && lowest->height == height)) return lowest;
  // Adding a shelf may move the others, so a returned pointer holds only until the next call.
  return &shelves.emplace_back(Shelf{top, height, 0});
}

AtlasShape ShapeAtlas::Put(const Coverage& shape) {
  if (shape.pixels.empty()) return {};
  const int width = shape.width + 2 * Border, height = shape.height + 2 * Border;
  Shelf* shelf = ShelfFor(width, height);
  isFull |= !shelf;
  if (!shelf) return {};
  const int left = std::exchange(shelf->used, shelf->used + width);
  // Starts one pixel outside the shape, so that the border is written too and covers what lay
  // there before the last Clear.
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
