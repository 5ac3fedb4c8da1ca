#include "picture/render/render_target.h"

#include "base/log.h"
#include "picture/gl/textures.h"
#include "picture/render/units.h"

RenderTarget::Format RenderTarget::FormatFor(ivec2 pictureSize, const Quality& quality) {
  constexpr float LeastScale = .1f, MostScale = 2;
  constexpr int SmoothSamples = 4;
  const float scale = quality.renderScale > 0 ? clamp(quality.renderScale, LeastScale, MostScale) : 1;
  return {max(ivec2(round(vec2(pictureSize) * scale)), 1), pictureSize,
          quality.level == QualityLevel::High ? SmoothSamples : 1};
}

RenderTarget::RenderTarget(const Format& format)
    : format(format),
      lastPass(format.size),
      color(MakeBlankTexture(format.size.x, format.size.y)),
      depth(MakeBlankTexture(format.size.x, format.size.y, GL_DEPTH_COMPONENT24)),
      frame(MakeFrame(color, depth)) {
  const GLenum status = glCheckNamedFramebufferStatus(frame, GL_DRAW_FRAMEBUFFER);
  if (status != GL_FRAMEBUFFER_COMPLETE) Log::Error("error colortex: ", status);
  if (format.samples == 1) return;
  sampledColor = MakeSampledTexture(format.size.x, format.size.y, GL_RGBA8, format.samples);
  sampledDepth = MakeSampledTexture(format.size.x, format.size.y, GL_DEPTH_COMPONENT24, format.samples);
  sampledFrame = MakeFrame(sampledColor, sampledDepth);
}

GLuint RenderTarget::AdaptedExposure(float unadapted, const Grading& grading) {
  if (!exposure || grading.adaptation.strength <= 0) return 0;
  return exposure->AdaptedTo(holdsPicture ? GLuint(color) : 0, unadapted, grading);
}

void RenderTarget::Begin(vec3 background) {
  holdsPicture = true;
  DrawInto(sampledFrame ? sampledFrame : frame, format.size.x, format.size.y);
  glClearColor(background.r, background.g, background.b, 0);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void RenderTarget::HandTo(std::shared_ptr<Exposure>& eye) {
  if (!eye) eye = std::make_shared<Exposure>();
  if (std::exchange(exposure, eye) == eye) return;
  holdsPicture = false;
  lastPass.lastTurn.reset();
}

void RenderTarget::CopySceneDepth() {
  const int width = format.size.x, height = format.size.y;
  if (sampledFrame) {  // then nothing is drawn into the other
    glBlitNamedFramebuffer(sampledFrame, frame, 0, 0, width, height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT,
                           GL_NEAREST);
    return glBindTextureUnit(DepthUnit, depth);
  }
  if (!pelino) pelino = MakeBlankTexture(width, height, GL_DEPTH_COMPONENT24);
  glCopyImageSubData(depth, GL_TEXTURE_2D, 0, 0, 0, 0, pelino, GL_TEXTURE_2D, 0, 0, 0, 0, width, height, 1);
  glBindTextureUnit(DepthUnit, pelino);
}

WorldPicture RenderTarget::Resolve(float backgroundAlpha) const {
  const int width = format.size.x, height = format.size.y;
  if (sampledFrame)
    glBlitNamedFramebuffer(sampledFrame, frame, 0, 0, width, height, 0, 0, width, height,
                           GL_COLOR_BUFFER_BIT | (backgroundAlpha < 1 ? GL_DEPTH_BUFFER_BIT : 0), GL_NEAREST);
  return {color, depth, format.samples > 1, backgroundAlpha};
}
