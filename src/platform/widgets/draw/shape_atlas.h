// One picture that holds the letters and icons in use, each at the size it is shown.
#pragma once
#include <unordered_map>
#include <utility>

#include "widgets/draw/coverage.h"
#include "widgets/geometry.h"

struct ShapeKey {
  enum Kind : std::uint8_t { Letter, Picture, Frame };
  std::uint32_t source;         // a font face or an icon
  std::uint16_t first, second;  // glyph and size, or width and height
  Kind kind;
  std::uint8_t phase = 0, rim = 0;  // in quarters of a pixel
  bool operator==(const ShapeKey&) const = default;
};

struct AtlasShape {
  Rectangle pixels;              // from the origin of the shape
  Rectangle place;               // as shares of the atlas
  std::vector<Rectangle> parts;  // pixels from its corner; if there are any, the rest of it is clear
};

class ShapeAtlas {
 public:
  static constexpr int Side = 2048;
  static constexpr Rectangle Solid{{2.f / Side, 2.f / Side}, {2.f / Side, 2.f / Side}};
  ShapeAtlas() { Clear(); }

  // Where there is no room left the shape is empty, and the atlas wants to be cleared.
  template <class Make>
  const AtlasShape& Find(const ShapeKey& key, Make&& make) {
    const auto found = shapes.find(key);
    return found != shapes.end() ? found->second : Add(key, make());
  }
  bool IsFull() const { return isFull; }
  void Clear();
  int Edition() const { return edition; }  // with each, places in it mean something else

  const std::vector<std::uint8_t>& Pixels() const { return pixels; }
  struct Area {
    int left, bottom, width, height;
  };
  std::vector<Area> TakeChanges() { return std::exchange(changes, {}); }

 private:
  struct Shelf {
    int bottom, height, used;
  };
  struct Hash {
    size_t operator()(const ShapeKey& key) const {
      return ((size_t{key.source} << 32 | size_t{key.first} << 16 | key.second) * 31 + key.phase) * 31 +
             key.rim;
    }
  };
  std::unordered_map<ShapeKey, AtlasShape, Hash> shapes;
  std::vector<Shelf> shelves;
  std::vector<std::uint8_t> pixels;
  std::vector<Area> changes;
  int edition = 0;
  bool isFull = false;

  const AtlasShape& Add(const ShapeKey& key, const Coverage& shape);
  AtlasShape Put(const Coverage& shape);
  Shelf* ShelfFor(int width, int height);
};
