#include "picture/gl/objects.h"

#include "picture/gl/context.h"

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
  }
}

GlBuffer MakeBuffer(const void* data, size_t size) {
  GLuint name;
  glCreateBuffers(1, &name);
  glNamedBufferData(name, GLsizeiptr(size), data, GL_STATIC_DRAW);
  return GlBuffer(name);
}

void Refill(GLuint buffer, const void* data, size_t size) {
  glNamedBufferData(buffer, GLsizeiptr(size), data, GL_STREAM_DRAW);
}

GlVertexArray MakeVertexArray(GLuint vertices, size_t vertexSize, std::initializer_list<Attribute> attributes,
                              GLuint indices) {
  GLuint name;
  glCreateVertexArrays(1, &name);
  glVertexArrayVertexBuffer(name, 0, vertices, 0, GLsizei(vertexSize));
  if (indices) glVertexArrayElementBuffer(name, indices);
  GLuint location = 0;
  for (const auto& [count, type, offset, use] : attributes) {
    glEnableVertexArrayAttrib(name, location);
    glVertexArrayAttribBinding(name, location, 0);
    if (use == Attribute::AsWhole)
      glVertexArrayAttribIFormat(name, location, count, type, GLuint(offset));
    else
      glVertexArrayAttribFormat(name, location, count, type, use == Attribute::AsShare, GLuint(offset));
    location++;
  }
  return GlVertexArray(name);
}

GlFrame MakeFrame(GLuint color, GLuint depth) {
  GLuint name;
  glCreateFramebuffers(1, &name);
  if (color)
    glNamedFramebufferTexture(name, GL_COLOR_ATTACHMENT0, color, 0);
  else
    glNamedFramebufferDrawBuffer(name, GL_NONE);
  if (depth) glNamedFramebufferTexture(name, GL_DEPTH_ATTACHMENT, depth, 0);
  return GlFrame(name);
}

void DrawInto(GLuint frame, int width, int height) {
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glViewport(0, 0, width, height);
}

void DrawOverAll() {
  static const GlVertexArray noVertices = MakeVertexArray(0, 0, {});
  glBindVertexArray(noVertices);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}
