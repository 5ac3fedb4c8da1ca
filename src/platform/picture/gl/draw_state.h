// All that a driver builds into a program's machine code at a draw: the same program in another state is
// compiled anew. It names no object but the program, so another context can set it up too.
#pragma once
#include <array>
#include <vector>

#include "picture/gl/objects.h"

struct DrawState {
  struct Input {
    GLint location, count, type, isShare, offset;
    auto operator<=>(const Input&) const = default;
  };
  struct Picture {
    GLint location = 0, unit = 0, target = 0, format = 0, samples = 0, copies = 0;
    std::array<GLint, 3> size{};  // of a tiny one whose sides are powers of two where its own are
    std::array<GLint, 6> sampling{};
    float bias = 0;
    bool isFlat = false;  // see MakeFlatTexture
    auto operator<=>(const Picture&) const = default;
  };

  GLint program = 0;
  std::vector<Input> inputs;
  std::vector<Picture> pictures;
  Picture color, secondColor, depth;  // of the target
  std::array<GLint, 6> blending{};    // factors and equations; zeros for none
  GLint depthTest = 0;                // its function, if it is on
  GLint writesDepth = 0;
  std::array<GLint, 4> writesColor{};
  std::array<float, 2> depthOffset{};

  static DrawState Current();
  // Draws a triangle on a target of its own, with that program in place of the one named here. It leaves
  // no pictures or target bound, and neither blending nor the depth test on.
  void Try(GLuint withProgram) const;
  auto operator<=>(const DrawState&) const = default;
};
