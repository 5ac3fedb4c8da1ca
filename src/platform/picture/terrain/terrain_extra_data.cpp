/*
 * Answers which covers lie on the ground, and how much of each. The constructor shrinks the splat
 * map to half its side, with the share of every cover in each texel. Lookups take texels of the
 * full map or places in metres, and all go through MixAt, which halves them and keeps them within
 * the map.
 */
#include "picture/terrain/terrain_extra_data.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int Channels = 4;

// Numbers of covers have no mean, so what is halved are the shares of each.
template <class Mix>
Mix MeanOfFour(const SplatView& splats, int x, int y) {
  // Adds up 16 channels: two rows of two texels with four each. A cover with 255, 255, 0 and 0 in
  // the four texels gets 510 / 4 = 127. Numbers beyond the table count as its last cover.
  std::array<int, std::tuple_size_v<Mix>> sums{};
  for (const size_t texel : {size_t(y) * splats.size + x, size_t(y + 1) * splats.size + x})
    for (size_t at = texel * Channels; at < (texel + 2) * Channels; at++)
      sums[std::min(splats.CoverOf(splats.tavikSplat[at]), sums.size() - 1)] += splats.tavikPCTSplat[at];
  Mix mean;
  std::ranges::transform(sums, mean.begin(), [](int sum) { return std::uint8_t(std::min(sum / 4, 255)); });
  return mean;
}
}  // namespace

// Of an odd side, the last row and column are left out.
TerrainExtraData::TerrainExtraData(float mapSize, const SplatView& splats)
    : alphaMapSize(splats.size), mapSize(mapSize), half(splats.size / 2) {
  terrainSplatData.reserve(size_t(half) * half);
  for (int y = 0; y < half; y++)
    for (int x = 0; x < half; x++) terrainSplatData.push_back(MeanOfFour<Mix>(splats, x * 2, y * 2));
}

// Without a map, everything is wholly the first cover. This is checked before the clamp, whose
// upper bound would be -1 then. With 1024 texels, texel 1024 becomes 512 and is held at 511.
const TerrainExtraData::Mix& TerrainExtraData::MixAt(int x, int y) const {
  static const Mix open{255};
  if (terrainSplatData.empty()) return open;
  const auto inside = [&](int at) { return size_t(std::clamp(at / 2, 0, half - 1)); };
  return terrainSplatData[inside(y) * half + inside(x)];
}

// On a side of 1000 m with 1024 texels, -500 m gives 0, the middle 512 and 500 m gives 1024, one
// too many, which MixAt catches.
int TerrainExtraData::TexelOf(float way) const {
  // fmin and fmax also bring what is not a number onto the map.
  return int(std::fmin(std::fmax((way / mapSize + .5f) * float(alphaMapSize), 0.f), float(alphaMapSize)));
}

float TerrainExtraData::GetSplatMixAtPos(int x, int y, GroundCover cover) const {
  return float(MixAt(x, y)[size_t(cover)]) / 255;
}

float TerrainExtraData::GetSplatMixAtPos(Vector3 pos, GroundCover cover) const {
  return GetSplatMixAtPos(TexelOf(pos.x), TexelOf(pos.z), cover);
}

// If two covers have equal shares, the one with the lower number wins.
GroundCover TerrainExtraData::GetTextureAtPos(Vector3 pos) const {
  const Mix& mix = MixAt(TexelOf(pos.x), TexelOf(pos.z));
  return GroundCover(std::ranges::max_element(mix) - mix.begin());
}

// Corner and size are shares of the map, not metres. Steps of two visit each stored texel once,
// with one more on every side. For corner .25 and size .125 of 1024 texels, that is 254 to 386. A
// cover with any share at all is listed, in order of number.
std::vector<GroundCover> TerrainExtraData::CoversIn(Vector2 corner, float size) const {
  const auto texel = [&](float share) { return int(share * float(alphaMapSize)); };
  std::array<int, std::tuple_size_v<Mix>> most{};
  for (int y = texel(corner.y) - 2; y <= texel(corner.y + size) + 2; y += 2)
    for (int x = texel(corner.x) - 2; x <= texel(corner.x + size) + 2; x += 2) {
      const Mix& mix = MixAt(x, y);
      for (size_t cover = 0; cover < mix.size(); cover++)
        most[cover] = std::max<int>(most[cover], mix[cover]);
    }
  std::vector<GroundCover> covers;
  for (size_t cover = 0; cover < most.size(); cover++)
    if (most[cover] > 0) covers.push_back(GroundCover(cover));
  return covers;
}
