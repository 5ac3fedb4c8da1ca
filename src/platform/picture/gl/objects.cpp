/*
 * Makes, fills and frees OpenGL objects and issues the draws. Objects are set up by name, without
 * being bound, so making one leaves the current bindings alone; DrawInto and DrawNumbered do bind.
 * Each draw first asks ShaderWarmUp::TakesDraw and sends nothing if the answer is yes. The indexed
 * draws then report their triangles to InPortions, which makes the software renderer catch up at
 * intervals.
 */
#include "picture/gl/objects.h"

#include "picture/gl/context.h"
#include "picture/gl/shader_warm_up.h"
#include "picture/gl/software_heap.h"

// GlObject's destructor comes here with names other than 0. Objects in statics, such as the array
// in DrawNumbered, may be destroyed when there is no context to delete them from; the check covers
// that.
void FreeGlObject(GlKind kind, GLuint name) {
  if (!GlContext::IsThere()) return;
  switch (kind) {
    case GlKind::Buffer:
      return glDeleteBuffers(1, &name);
    case GlKind::VertexArray:
      return glDeleteVertexArrays(1, &name);
    case GlKind::Texture:
      return glDeleteTextures(1, &name);
    case GlKind::Frame:
      return glDeleteFramebuffers(1, &name);
    case GlKind::Program:
      return glDeleteProgram(name);
    case GlKind::Sampler:
      return glDeleteSamplers(1, &name);
  }
}

GlBuffer MakeBuffer(const void* data, size_t size) {
  GLuint name;
  glCreateBuffers(1, &name);
  SoftwareHeap::ExpectBlock(size);
  glNamedBufferData(name, GLsizeiptr(size), data, GL_STATIC_DRAW);
  return GlBuffer(name);
}

// Gives the buffer a new store of the new size, so it may grow or shrink, and draws already issued
// still see the old contents. The name stays, so vertex arrays that use the buffer remain valid.
void Refill(GLuint buffer, const void* data, size_t size) {
  glNamedBufferData(buffer, GLsizeiptr(size), data, GL_STREAM_DRAW);
}

void SetAttribute(GLuint array, GLuint location, const Attribute& attribute) {
  const auto& [count, type, offset, use] = attribute;
  glEnableVertexArrayAttrib(array, location);
  // All attributes read from binding 0, which is where MakeVertexArray puts the vertex buffer.
  glVertexArrayAttribBinding(array, location, 0);
  // A byte of 255 reaches the shader as 1.0 with AsShare and as 255.0 with AsFloat.
  glVertexArrayAttribFormat(array, location, count, type, use == Attribute::AsShare, GLuint(offset));
}

GlVertexArray MakeVertexArray(GLuint vertices, size_t vertexSize, std::initializer_list<Attribute> attributes,
                              GLuint indices) {
  GLuint name;
  glCreateVertexArrays(1, &name);
  glVertexArrayVertexBuffer(name, 0, vertices, 0, GLsizei(vertexSize));
  if (indices) glVertexArrayElementBuffer(name, indices);
  GLuint location = 0;
  for (const Attribute& attribute : attributes) SetAttribute(name, location++, attribute);
  return GlVertexArray(name);
}

GlFrame MakeFrame(GLuint color, GLuint depth) {
  GLuint name;
  glCreateFramebuffers(1, &name);
  // A new frame writes to color attachment 0. With no color picture that is switched off, for
  // targets of depth alone.
  if (color)
    glNamedFramebufferTexture(name, GL_COLOR_ATTACHMENT0, color, 0);
  else
    glNamedFramebufferDrawBuffer(name, GL_NONE);
  if (depth) glNamedFramebufferTexture(name, GL_DEPTH_ATTACHMENT, depth, 0);
  return GlFrame(name);
}

GlFrame MakeLayerFrame() {
  GLuint name;
  glCreateFramebuffers(1, &name);
  return GlFrame(name);
}

void AimAtLayer(GLuint frame, std::span<const GLuint> pictures, int layer) {
  std::vector<GLenum> places;
  for (const GLuint picture : pictures) {
    places.push_back(GL_COLOR_ATTACHMENT0 + GLenum(places.size()));
    glNamedFramebufferTextureLayer(frame, places.back(), picture, 0, layer);
  }
  // Without this list only the first picture would be written to. The shader's output 0 goes to
  // the first picture, output 1 to the second.
  glNamedFramebufferDrawBuffers(frame, GLsizei(places.size()), places.data());
}

void DrawInto(GLuint frame, int width, int height) {
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glViewport(0, 0, width, height);
}

void DrawCorners(size_t count, size_t first) {
  if (!ShaderWarmUp::TakesDraw()) glDrawArrays(GL_TRIANGLES, GLint(first), GLsizei(count));
}

void DrawIndexed(size_t firstIndex, size_t count, size_t copies) {
  if (ShaderWarmUp::TakesDraw()) return;
  // The index buffer is bound with the array, so the pointer is really an offset in bytes: a
  // firstIndex of 6 means 24.
  glDrawElementsInstanced(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT,
                          reinterpret_cast<const void*>(firstIndex * sizeof(GLuint)), GLsizei(copies));
  InPortions::Count(count / 3 * copies);
}

void DrawShortIndexed(size_t firstIndex, size_t count, size_t copies) {
  if (ShaderWarmUp::TakesDraw()) return;
  glDrawElementsInstanced(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_SHORT,
                          reinterpret_cast<void*>(firstIndex * sizeof(GLushort)), GLsizei(copies));
  InPortions::Count(count / 3 * copies);
}

void DrawShortIndexed(std::span<const ShortStretch> stretches) {
  // Empty lists are turned away first, so that a warm-up takes no note of a draw that draws
  // nothing.
  if (stretches.empty() || ShaderWarmUp::TakesDraw()) return;
  std::vector<GLsizei> counts;
  std::vector<const void*> places;
  std::vector<GLint> firstVertices;
  size_t triangles = 0;
  for (const ShortStretch& stretch : stretches) {
    counts.push_back(GLsizei(stretch.count));
    places.push_back(reinterpret_cast<void*>(stretch.firstIndex * sizeof(GLushort)));
    // Added to each index of its stretch, so two-byte indices can reach vertices beyond 65,535.
    firstVertices.push_back(GLint(stretch.firstVertex));
    triangles += stretch.count / 3;
  }
  glMultiDrawElementsBaseVertex(GL_TRIANGLES, counts.data(), GL_UNSIGNED_SHORT, places.data(),
                                GLsizei(stretches.size()), firstVertices.data());
  InPortions::Count(triangles);
}

void InPortions::Count(size_t triangles) {
  constexpr size_t Portion = 40'000;
  // Triangles add up only while an InPortions lives. Draws of 30,000 and 15,000 make 45,000, so
  // the second one waits and the sum starts again from 0. At some 150 bytes each, a portion is
  // about 6 MB.
  if (alive == 0 || (pending += triangles) < Portion) return;
  pending = 0;
  if (GlContext::IsSoftware()) glFinish();
}

void DrawNumbered(size_t corners) {
  // The core profile draws nothing without a bound vertex array, even if the shader reads no
  // attributes. It is made at the first call, when there has to be a context.
  static const GlVertexArray noVertices = MakeVertexArray(0, 0, {});
  glBindVertexArray(noVertices);
  DrawCorners(corners);
}

void DrawOverAll() {
  DrawNumbered(3);
}
