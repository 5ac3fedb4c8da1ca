/*
 * Splits the ground of each texel among the covers and stores the result as two four-channel
 * pictures at half the ground picture's resolution. SharesAt divides a whole of 1 among all
 * covers, from the terrain's fields and the picture's alpha channels; KeepStrongest then writes
 * the four largest, their scaled indices to one picture and their weights to the other. Rows are
 * painted in parallel, and each writes its own texels and no others.
 */
#include "picture/maps/splat_pictures.h"

#include <array>
#include <numeric>

#include "base/parallel.h"

namespace {
constexpr int PixelsInTexel = 2, Channels = 4, Covers = int(GroundCover::Count);
using Shares = std::array<float, Covers>;

// The mean of one channel of the picture over a texel.
float Mean(const std::vector<std::uint8_t>& pixels, int size, ivec2 texel, int channel) {
  int sum = 0;
  for (int y = 0; y < PixelsInTexel; y++)
    for (int x = 0; x < PixelsInTexel; x++) {
      const ivec2 at = texel * PixelsInTexel + ivec2(x, y);
      sum += pixels[(size_t(at.y) * size + at.x) * Channels + channel];
    }
  return float(sum) / (255 * PixelsInTexel * PixelsInTexel);
}

// What is laid on top leaves less of what lies below.
Shares SharesAt(const Terrain& terrain, const GroundPicture& picture, ivec2 texel, vec2 place) {
  Shares shares{};
  float left = 1;
  // The order of the calls is the order of layers. Pad at .5, then Road at .5, store .5 and .25,
  // and Open gets the remaining .25, so the shares add up to 1.
  const auto cover = [&](GroundCover kind, float share) {
    shares[size_t(kind)] = left * clamp(share, 0.f, 1.f);
    left -= shares[size_t(kind)];
  };
  cover(GroundCover::Pad, Mean(picture.color, picture.size, texel, 3));
  cover(GroundCover::Flooded, std::max(terrain.At(terrain.gloss, place), terrain.At(terrain.glow, place)));
  cover(GroundCover::Cliff, Mean(picture.shape, picture.size, texel, 3));
  cover(GroundCover::Road, terrain.At(terrain.road, place));
  shares[size_t(GroundCover::Open)] = left;
  return shares;
}

void KeepStrongest(const Shares& shares, float indexStep, std::uint8_t* indices, std::uint8_t* weights) {
  std::array<int, Covers> order;
  std::iota(order.begin(), order.end(), 0);
  // Stable, so covers with equal shares keep their order in the enum.
  std::ranges::stable_sort(order, std::greater(), [&](int cover) { return shares[cover]; });
  float sum = 0;
  for (int i = 0; i < Channels; i++) sum += shares[order[i]];
  for (int i = 0; i < Channels; i++) {
    indices[i] = std::uint8_t(std::nearbyint(float(order[i]) * indexStep));
    // The four kept shares may add up to less than 1, so they are scaled up to a whole again.
    weights[i] = ToByte(shares[order[i]] / sum);
  }
}
}  // namespace

SplatPictures PaintSplats(const Terrain& terrain, const GroundPicture& picture) {
  SplatPictures splats{.size = picture.size / PixelsInTexel, .maxTextures = terrain.maxTextures};
  splats.tavikSplat.resize(size_t(splats.size) * splats.size * Channels);
  splats.tavikPCTSplat = splats.tavikSplat;
  InParallel(
      splats.size,
      [&](int y) {
        for (int x = 0; x < splats.size; x++) {
          // Takes the middle of the texel: with 300 texels on a 600 m map, texel 0 lies at -299 m.
          const vec2 place = ((vec2(x, y) + .5f) / float(splats.size) - .5f) * terrain.size;
          const size_t at = (size_t(y) * splats.size + x) * Channels;
          KeepStrongest(SharesAt(terrain, picture, {x, y}, place), splats.IndexStep(), &splats.tavikSplat[at],
                        &splats.tavikPCTSplat[at]);
        }
      },
      8);
  return splats;
}
