#include "picture/gl/draw_state.h"

#include <bit>

#include "picture/gl/textures.h"

namespace {
using Picture = DrawState::Picture;
constexpr GLint MostInputs = 16;
constexpr GLenum SamplingNames[] = {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER, GL_TEXTURE_WRAP_S,
                                    GL_TEXTURE_WRAP_T,     GL_TEXTURE_WRAP_R,     GL_TEXTURE_COMPARE_MODE};
constexpr GLenum BlendingNames[] = {GL_BLEND_SRC_RGB,   GL_BLEND_DST_RGB,      GL_BLEND_SRC_ALPHA,
                                    GL_BLEND_DST_ALPHA, GL_BLEND_EQUATION_RGB, GL_BLEND_EQUATION_ALPHA};
constexpr GLenum SideNames[] = {GL_TEXTURE_WIDTH, GL_TEXTURE_HEIGHT, GL_TEXTURE_DEPTH};

// The answer of one of OpenGL's many getters.
template <class Getter, class... Question>
GLint Ask(Getter getter, Question... question) {
  GLint answer = 0;
  getter(question..., &answer);
  return answer;
}

GLenum BindingFor(GLenum uniformType) {
  switch (uniformType) {
    case GL_SAMPLER_2D:
    case GL_SAMPLER_2D_SHADOW:
    case GL_UNSIGNED_INT_SAMPLER_2D:
      return GL_TEXTURE_BINDING_2D;
    case GL_SAMPLER_2D_ARRAY:
      return GL_TEXTURE_BINDING_2D_ARRAY;
    case GL_SAMPLER_3D:
      return GL_TEXTURE_BINDING_3D;
    default:
      return GL_NONE;
  }
}

// No other kind is made without fixed storage.
bool IsFlat(GLuint texture) {
  return !Ask(glGetTextureParameteriv, texture, GL_TEXTURE_IMMUTABLE_FORMAT);
}

Picture Sampled(GLint location, GLint unit, GLuint texture) {
  Picture picture{.location = location,
                  .unit = unit,
                  .target = Ask(glGetTextureParameteriv, texture, GL_TEXTURE_TARGET),
                  .format = Ask(glGetTextureLevelParameteriv, texture, 0, GL_TEXTURE_INTERNAL_FORMAT),
                  .copies = std::min(Ask(glGetTextureParameteriv, texture, GL_TEXTURE_IMMUTABLE_LEVELS), 2),
                  .isFlat = IsFlat(texture)};
  for (size_t i = 0; i < picture.size.size(); i++)
    picture.size[i] =
        std::has_single_bit(unsigned(Ask(glGetTextureLevelParameteriv, texture, 0, SideNames[i]))) ? 2 : 3;
  const GLuint sampler = Ask(glGetIntegerv, GL_SAMPLER_BINDING);
  for (size_t i = 0; i < picture.sampling.size(); i++)
    picture.sampling[i] = sampler ? Ask(glGetSamplerParameteriv, sampler, SamplingNames[i])
                                  : Ask(glGetTextureParameteriv, texture, SamplingNames[i]);
  sampler ? glGetSamplerParameterfv(sampler, GL_TEXTURE_LOD_BIAS, &picture.bias)
          : glGetTextureParameterfv(texture, GL_TEXTURE_LOD_BIAS, &picture.bias);
  return picture;
}

std::vector<Picture> PicturesOf(GLuint program) {
  std::vector<Picture> pictures;
  for (GLuint i = 0, count = Ask(glGetProgramiv, program, GL_ACTIVE_UNIFORMS); i < count; i++) {
    const GLenum binding = BindingFor(Ask(glGetActiveUniformsiv, program, 1, &i, GL_UNIFORM_TYPE));
    if (!binding) continue;
    const GLenum wanted = GL_LOCATION;
    const GLint location = Ask(glGetProgramResourceiv, program, GL_UNIFORM, i, 1, &wanted, 1, nullptr);
    const GLint unit = Ask(glGetUniformiv, program, location);
    glActiveTexture(GL_TEXTURE0 + unit);
    if (const GLuint texture = Ask(glGetIntegerv, binding))
      pictures.push_back(Sampled(location, unit, texture));
  }
  glActiveTexture(GL_TEXTURE0);
  return pictures;
}

Picture Attached(GLenum place) {
  const GLuint texture = Ask(glGetFramebufferAttachmentParameteriv, GL_DRAW_FRAMEBUFFER, place,
                             GL_FRAMEBUFFER_ATTACHMENT_OBJECT_NAME);
  if (!texture) return {};
  return {.target = Ask(glGetTextureParameteriv, texture, GL_TEXTURE_TARGET),
          .format = Ask(glGetTextureLevelParameteriv, texture, 0, GL_TEXTURE_INTERNAL_FORMAT),
          .samples = Ask(glGetTextureLevelParameteriv, texture, 0, GL_TEXTURE_SAMPLES),
          .copies = 1,
          .size = {1, 1, 1},
          .isFlat = IsFlat(texture)};
}

std::vector<DrawState::Input> CurrentInputs() {
  std::vector<DrawState::Input> inputs;
  for (GLint location = 0; location < MostInputs; location++) {
    const auto its = [&](GLenum name) { return Ask(glGetVertexAttribiv, location, name); };
    if (its(GL_VERTEX_ATTRIB_ARRAY_ENABLED))
      inputs.push_back({location, its(GL_VERTEX_ATTRIB_ARRAY_SIZE), its(GL_VERTEX_ATTRIB_ARRAY_TYPE),
                        its(GL_VERTEX_ATTRIB_ARRAY_NORMALIZED), its(GL_VERTEX_ATTRIB_RELATIVE_OFFSET)});
  }
  return inputs;
}

GlTexture StandIn(const Picture& picture) {
  if (!picture.target) return {};
  if (picture.isFlat) return MakeFlatTexture(picture.size[0], picture.size[1]);
  GLuint name;
  glCreateTextures(picture.target, 1, &name);
  const auto [width, height, depth] = picture.size;
  if (picture.samples)
    glTextureStorage2DMultisample(name, picture.samples, picture.format, width, height, true);
  else if (picture.target == GL_TEXTURE_2D)
    glTextureStorage2D(name, picture.copies, picture.format, width, height);
  else
    glTextureStorage3D(name, picture.copies, picture.format, width, height, depth);
  return GlTexture(name);
}

GlTexture BoundStandIn(const Picture& picture) {
  GlTexture texture = StandIn(picture);
  for (size_t i = 0; i < picture.sampling.size(); i++)
    glTextureParameteri(texture, SamplingNames[i], picture.sampling[i]);
  glTextureParameterf(texture, GL_TEXTURE_LOD_BIAS, picture.bias);
  glBindTextureUnit(picture.unit, texture);
  glUniform1i(picture.location, picture.unit);
  return texture;
}

void Switch(GLenum what, bool isOn) {
  isOn ? glEnable(what) : glDisable(what);
}

void SetSwitches(const DrawState& state) {
  const auto& [color, underColor, alpha, underAlpha, colorEquation, alphaEquation] = state.blending;
  Switch(GL_BLEND, colorEquation);
  glBlendFunc(GL_ONE, GL_ZERO);  // some others allow but one target, even while blending is off
  if (colorEquation) {
    glBlendFuncSeparate(color, underColor, alpha, underAlpha);
    glBlendEquationSeparate(colorEquation, alphaEquation);
  }
  Switch(GL_DEPTH_TEST, state.depthTest);
  if (state.depthTest) glDepthFunc(state.depthTest);
  glDepthMask(state.writesDepth);
  glColorMask(state.writesColor[0], state.writesColor[1], state.writesColor[2], state.writesColor[3]);
  Switch(GL_POLYGON_OFFSET_FILL, state.depthOffset != decltype(state.depthOffset){});
  glPolygonOffset(state.depthOffset[0], state.depthOffset[1]);
}
}  // namespace

DrawState DrawState::Current() {
  DrawState state{.program = Ask(glGetIntegerv, GL_CURRENT_PROGRAM),
                  .inputs = CurrentInputs(),
                  .color = Attached(GL_COLOR_ATTACHMENT0),
                  .secondColor = Attached(GL_COLOR_ATTACHMENT1),
                  .depth = Attached(GL_DEPTH_ATTACHMENT)};
  if (state.program) state.pictures = PicturesOf(state.program);
  if (glIsEnabled(GL_BLEND))
    for (size_t i = 0; i < state.blending.size(); i++)
      state.blending[i] = Ask(glGetIntegerv, BlendingNames[i]);
  if (glIsEnabled(GL_DEPTH_TEST)) {
    state.depthTest = Ask(glGetIntegerv, GL_DEPTH_FUNC);
    state.writesDepth = Ask(glGetIntegerv, GL_DEPTH_WRITEMASK);
  }
  glGetIntegerv(GL_COLOR_WRITEMASK, state.writesColor.data());
  if (glIsEnabled(GL_POLYGON_OFFSET_FILL)) {
    glGetFloatv(GL_POLYGON_OFFSET_FACTOR, &state.depthOffset[0]);
    glGetFloatv(GL_POLYGON_OFFSET_UNITS, &state.depthOffset[1]);
  }
  return state;
}

void DrawState::Try(GLuint withProgram) const {
  constexpr size_t LargestVertex = 256;
  const std::array<char, LargestVertex * 3> zeros{};
  const GlBuffer vertices = MakeBufferOf(zeros);
  const GlVertexArray array = MakeVertexArray(vertices, LargestVertex, {});
  for (const Input& input : inputs)
    SetAttribute(array, input.location,
                 {input.count, GLenum(input.type), size_t(input.offset),
                  input.isShare ? Attribute::AsShare : Attribute::AsFloat});
  glUseProgram(withProgram);
  std::vector<GlTexture> sampled;
  for (const Picture& picture : pictures) sampled.push_back(BoundStandIn(picture));
  const GlTexture colorTarget = StandIn(color), secondTarget = StandIn(secondColor),
                  depthTarget = StandIn(depth);
  const GlFrame frame = MakeFrame(colorTarget, depthTarget);
  if (secondTarget) {
    glNamedFramebufferTexture(frame, GL_COLOR_ATTACHMENT1, secondTarget, 0);
    const GLenum both[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
    glNamedFramebufferDrawBuffers(frame, std::size(both), both);
  }

  DrawInto(frame, 1, 1);
  SetSwitches(*this);
  glBindVertexArray(array);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  SetSwitches({.writesDepth = true, .writesColor = {true, true, true, true}});
}
