// Where the settings halve all pictures, the few figures that are looked at closely wear whole ones. These
// come one in a frame, and go once no such figure has been there for a while.
#pragma once
#include <map>
#include <optional>

#include "picture/finishes.h"
#include "picture/gl/objects.h"

// What the shaders of shapes read; 0 for the usual ones, which may come later than what wears them.
struct ShapePictures {
  GLuint surfaces = 0, camos = 0;
  bool operator==(const ShapePictures&) const = default;
};

class WholePictures {
 public:
  void FollowFigures(const Finishes& finishes);
  GLuint Surfaces() const { return surfaces; }
  // Puts them in place of the usual ones once all that is worn has come. A camo then lies in the first layer.
  bool Replace(ShapePictures& pictures, std::optional<int> camo) const;

 private:
  GlTexture surfaces;
  size_t filled = 0, wanted = 0;
  std::map<int, GlTexture> camos;  // by their number among the finishes' pictures
  float timeLastWorn = 0;

  void BringNext(const Finishes& finishes, const std::vector<int>& wornCamos);
};
