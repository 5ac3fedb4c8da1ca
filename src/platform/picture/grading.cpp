/*
 * Loads and applies the colour changes of a ColorCube. Load takes a record if there is one and
 * else converts a picture strip, while Tabulated fills the table from a function. Graded looks a
 * colour up in the table, if any, and then applies saturation, toning and curves in that order.
 */
#include "picture/grading.h"

#include "base/bake.h"
#include "base/content.h"
#include "base/easing.h"
#include "picture/color_cube_converter.h"

static const bool cubesAreKnown = ContentKind::Enter<ColorCube>("cubes");
[[maybe_unused]] static const bool stripsAreEntered = Baker::EnterVerbatim({".png"});

Asset<ColorCube> ColorCube::Load(const std::string& name) {
  auto cube = std::make_shared<ColorCube>();
  if (Content::Read("cubes/" + name, *cube)) return cube;
  const auto strip = Content::All().Find("cubes/" + name + ".png");
  const auto picture = strip ? Snapshot::Decode(*strip, ColorCubeConverter::LongestStrip) : std::nullopt;
  return picture ? ColorCubeConverter::ConvertFromTexture2D(*picture) : nullptr;
}

std::shared_ptr<ColorCube> ColorCube::Tabulated(const Change& change, int edge) {
  const auto cube = std::make_shared<ColorCube>();
  cube->edge = edge;
  // The last step must land on 1, so `edge` has to be at least 2: with 16, steps are 1/15 apart.
  const float step = 1.f / float(edge - 1);
  for (int blue = 0; blue < edge; blue++)
    for (int green = 0; green < edge; green++)
      for (int red = 0; red < edge; red++)
        cube->table.push_back(change(Vector3{float(red), float(green), float(blue)} * step));
  return cube;
}

Vector3 ColorCube::InTable(Vector3 seen) const {
  const auto place = [&](float value) { return Clamp01(value) * float(edge - 1); };
  const Vector3 at{place(seen.x), place(seen.y), place(seen.z)};
  const int red = int(at.x), green = int(at.y), blue = int(at.z);
  const auto color = [&](int r, int g, int b) {
    // At a value of 1 the upper neighbour would lie outside the table, so it falls back to the
    // last entry, with a weight of 0.
    const auto step = [&](int value) { return std::min(value, edge - 1); };
    return table[(size_t(step(b)) * edge + step(g)) * edge + step(r)];
  };
  const auto row = [&](int g, int b) {
    return Blend(color(red, g, b), color(red + 1, g, b), at.x - float(red));
  };
  const auto slice = [&](int b) { return Blend(row(green, b), row(green + 1, b), at.y - float(green)); };
  return Blend(slice(blue), slice(blue + 1), at.z - float(blue));
}

Vector3 ColorCube::Graded(Vector3 seen) const {
  // Tones are kept as light, while `seen` holds screen values: a light of 0.5 becomes about 0.73.
  const auto asSeen = [](float light) { return std::pow(light, 1 / 2.2f); };
  const auto bent = [](const Curve& curve, float value) {
    return Clamp01(curve.IsEmpty() ? value : curve.At(value));
  };
  if (edge > 0) seen = InTable(seen);
  const float brightness = Dot(seen, {0.299f, 0.587f, 0.114f});
  const Color tone = tones.At(brightness);
  seen = Blend(Vector3{brightness, brightness, brightness}, seen, saturation);
  seen = Blend(seen, {asSeen(tone.r), asSeen(tone.g), asSeen(tone.b)}, toning);
  return {bent(red, seen.x), bent(green, seen.y), bent(blue, seen.z)};
}
