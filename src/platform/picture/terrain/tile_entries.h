// Which tile shows each small cell of ground, where tiles come from a cache. The card writes that picture
// itself, from a list of squares.
#pragma once
#include <vector>

#include "picture/gl/objects.h"
#include "picture/recipes/maths.h"

class TileEntries {
 public:
  // `side`: cells along the ground's side.
  explicit TileEntries(int side);

  // Places and sizes are shares of the ground's side.
  void PlaceTile(int slot, vec2 offset, float size);
  void Show(int slot, vec2 offset, float size);  // all over that square; what comes later lies on top
  void Write();                                  // what was shown, before it is drawn with
  void Bind() const;

 private:
  static constexpr int UpdateIndirectionParamsMaxWidth = 16;
  struct UpdateIndirectionParams {
    GLint IndirectionIndex, Width;
    ivec2 Origin;
  };
  struct IndirectionData {
    vec2 Offset{0};
    float Size = 1, Padding = 0;
  };
  struct Region {
    ivec2 from;
    int side;
    bool Meets(const Region& other) const {
      return all(lessThan(from, other.from + other.side)) && all(lessThan(other.from, from + side));
    }
  };

  const int side;
  GlTexture IndirectionTexture;
  GlBuffer UpdateIndirectionParamsBuffer, IndirectionDataBuffer;
  std::vector<UpdateIndirectionParams> pending;
  std::vector<Region> pendingRegions;
};
