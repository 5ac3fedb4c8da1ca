// OpenGL objects that free themselves, and the few ways in which they are made. For the platform's own
// sources: no header that the game includes may include this one.
#pragma once
#include <epoxy/gl.h>

#include <initializer_list>
#include <span>
#include <utility>

enum class GlKind { Buffer, VertexArray, Texture, Frame, Program, Sampler };

void FreeGlObject(GlKind kind, GLuint name);

template <GlKind kind>
class GlObject {
 public:
  GlObject() = default;
  explicit GlObject(GLuint own) : name(own) {}
  GlObject(GlObject&& other) noexcept : name(std::exchange(other.name, 0)) {}
  GlObject& operator=(GlObject&& other) noexcept {
    std::swap(name, other.name);
    return *this;
  }
  ~GlObject() {
    if (name) FreeGlObject(kind, name);
  }
  operator GLuint() const { return name; }

 private:
  GLuint name = 0;
};

using GlBuffer = GlObject<GlKind::Buffer>;
using GlVertexArray = GlObject<GlKind::VertexArray>;
using GlTexture = GlObject<GlKind::Texture>;
using GlSampler = GlObject<GlKind::Sampler>;
using GlFrame = GlObject<GlKind::Frame>;

GlBuffer MakeBuffer(const void* data = nullptr, size_t size = 0);
template <class List>
GlBuffer MakeBufferOf(const List& list) {
  return MakeBuffer(list.data(), std::span(list).size_bytes());
}
// For what is new in every frame.
void Refill(GLuint buffer, const void* data, size_t size);
template <class List>
void Refill(GLuint buffer, const List& list) {
  Refill(buffer, list.data(), std::span(list).size_bytes());
}

// One input of a vertex shader; they take their locations in order.
struct Attribute {
  GLint count;
  GLenum type;
  size_t offset;
  enum Use { AsFloat, AsShare } use = AsFloat;  // bytes as they are, or as 0 to 1
};
void SetAttribute(GLuint array, GLuint location, const Attribute& attribute);
GlVertexArray MakeVertexArray(GLuint vertices, size_t vertexSize, std::initializer_list<Attribute> attributes,
                              GLuint indices = 0);

GlFrame MakeFrame(GLuint color, GLuint depth = 0);
// For programs with several results: each goes into the same layer of its own picture.
GlFrame MakeLayerFrame();
void AimAtLayer(GLuint frame, std::span<const GLuint> pictures, int layer);
void DrawInto(GLuint frame, int width, int height);
// Triangles of the bound array. Draw through these, or a warm-up can't take note.
void DrawCorners(size_t count, size_t first = 0);
void DrawIndexed(size_t firstIndex, size_t count, size_t copies = 1);
// Indices of two bytes.
void DrawShortIndexed(size_t firstIndex, size_t count, size_t copies = 1);
struct ShortStretch {
  size_t firstIndex, count, firstVertex;
};
void DrawShortIndexed(std::span<const ShortStretch> stretches);  // all in one call
void DrawNumbered(size_t corners);  // without an array: the shader places them by their numbers
// One triangle over the whole target, for programs that begin with screen.vert.
void DrawOverAll();

// The software renderer keeps some 150 bytes for each triangle until it is filled. While one of these lives,
// drawing waits for that now and then: for a whole map at once, not for every frame.
class InPortions {
 public:
  InPortions() { alive++; }
  ~InPortions() { alive--; }
  InPortions(const InPortions&) = delete;
  static void Count(size_t triangles);

 private:
  static inline size_t alive = 0, pending = 0;
};
