// A render target: what a camera draws the world on, and how that becomes its picture.
#pragma once
#include "picture/render/exposure.h"
#include "picture/render/last_pass.h"
#include "picture/render/outlines.h"

class RenderTarget {
 public:
  struct Format {
    ivec2 size, pictureSize;
    int samples;  // of each pixel
    bool operator==(const Format&) const = default;
  };
  static Format FormatFor(ivec2 pictureSize, const Quality& quality);

  explicit RenderTarget(const Format& format);
  const Format format;
  LastPass lastPass;
  Outlines outlines;

  // By the picture that it still holds, so ask before Begin. See Exposure; none where it stays as it is.
  GLuint AdaptedExposure(float unadapted, const Grading& grading);
  void Begin(vec3 background);
  // Cameras take turns, but none goes by what another has seen.
  void HandTo(std::shared_ptr<Exposure>& eye);
  void CopySceneDepth();  // of what is solid, for what is blended over it
  WorldPicture Resolve(float backgroundAlpha) const;

 private:
  GlTexture color, depth, sampledColor, sampledDepth;
  GlTexture pelino;  // the copied depth, since no picture can be read while it is drawn into
  GlFrame frame, sampledFrame;
  std::shared_ptr<Exposure> exposure;
  bool holdsPicture = false;
};
