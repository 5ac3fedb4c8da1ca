// Shaders from content/shaders/. They leave out the #version line, and may #include "other.glsl".
// SOFTWARE is defined where there is no graphics card, FOR_PIXELS in fragment shaders.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "picture/gl/objects.h"

class Program : public GlObject<GlKind::Program> {
 public:
  // Of VERTEX.vert and FRAGMENT.frag, with such defines as "LOW ROCK". Made at the first call and kept for
  // good, so keep the reference. One that doesn't compile is logged as an error, and draws nothing.
  static const Program& Named(std::string_view vertex, std::string_view fragment,
                              std::string_view defines = "");
  static Program Computing(const std::string& name);  // of NAME.comp

  // For copies in other contexts, of a program that Named has made.
  struct Source {
    std::string vertex, fragment;
  };
  static Source SourceOf(GLuint program);
  static Program From(const Source& source);
  static std::string NameOf(GLuint program);

  GLint At(const char* uniform) const { return *this ? glGetUniformLocation(*this, uniform) : -1; }

 private:
  using GlObject::GlObject;
};

// One pair of shaders in all its variants. A variant is a set of bits, each of which stands for a define.
class ProgramFamily {
 public:
  ProgramFamily(std::string vertex, std::string fragment, std::vector<std::string> defines);
  const Program& operator[](unsigned variant);

 private:
  std::string vertex, fragment;
  std::vector<std::string> defines;
  std::vector<const Program*> made;
};
