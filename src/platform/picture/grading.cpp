#include "picture/grading.h"

#include "base/content.h"
#include "base/easing.h"

static const bool cubesAreKnown = ContentKind::Enter<ColorCube>("cubes");

Asset<ColorCube> ColorCube::Load(const std::string& name) {
  auto cube = std::make_shared<ColorCube>();
  return Content::Read("cubes/" + name, *cube) ? cube : nullptr;
}

Vector3 ColorCube::Graded(Vector3 seen) const {
  const auto asSeen = [](float light) { return std::pow(light, 1 / 2.2f); };
  const auto bent = [](const Curve& curve, float value) {
    return Clamp01(curve.IsEmpty() ? value : curve.At(value));
  };
  const float brightness = Dot(seen, {0.299f, 0.587f, 0.114f});
  const Color tone = tones.At(brightness);
  seen = Blend(Vector3{brightness, brightness, brightness}, seen, saturation);
  seen = Blend(seen, {asSeen(tone.r), asSeen(tone.g), asSeen(tone.b)}, toning);
  return {bent(red, seen.x), bent(green, seen.y), bent(blue, seen.z)};
}
