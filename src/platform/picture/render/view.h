// What all passes of one camera's picture share.
#pragma once
#include "picture/render/lamps.h"
#include "picture/render/shadows.h"

// The first bits of the variants of every shader of the world.
enum WorldVariant : unsigned { LowVariant = 1, LampsVariant = 2, FirstOwnVariant = 4 };

// What is near has many pixels and few triangles, and what lies behind it the other way round.
enum class SceneDepth { Foreground, Background };
constexpr SceneDepth DepthAt(float metres) {
  return metres < 24 ? SceneDepth::Foreground : SceneDepth::Background;
}

class Horizon;

struct View : WorldPass {
  View(const WorldPass& pass, const Lamps& lamps, const Shadows& shadows);

  const Lamps& lamps;
  const Shadows& shadows;
  const vec3 eye;
  const mat4 toScreen;
  const Horizon* horizon = nullptr;  // where there is ground
  float groundSize = 0;              // its side; else none

  bool IsLow() const { return quality.level == QualityLevel::Low; }
  bool Sees(const Ball& ball) const { return frustum.Meets(Own(ball.middle), ball.radius); }
  bool IsBehindHills(const Ball& ball) const;
  // How large a metre looks from so far, in pixels of a picture 720 high, times the quality's bias.
  float DetailAt(float distance) const {
    return detail / (viewpoint.flatSize > 0 ? 1 : std::max(distance, .1f));
  }
  float DetailOf(const Ball& ball) const { return ball.radius * DetailAt(distance(ball.middle, eye)); }
  unsigned VariantFor(const LampChoice& shining) const {
    return (IsLow() ? LowVariant : 0u) | (shining.count ? LampsVariant : 0u);
  }

 private:
  float detail;
};

void DrawTriangles(size_t firstIndex, size_t indexCount, size_t copies = 1);
void DrawShortTriangles(size_t firstIndex, size_t indexCount, size_t copies = 1);
void DrawShortTriangles(std::span<const ShortStretch> stretches);
