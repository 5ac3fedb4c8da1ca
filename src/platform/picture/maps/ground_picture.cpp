/*
 * Paints the ground as seen from above, with its normal, light, colour and share of rock.
 * PaintGround first blurs the heights, and PaintPixel compares each place with that mean to tell
 * hollows from crests. ColorAt mixes sand, rock, road and pad from slope, height and noise.
 * FarGroundColor goes through the same ColorAt, so the land beyond the map is coloured by the same
 * rules.
 */
#include "picture/maps/ground_picture.h"

#include "base/parallel.h"
#include "picture/recipes/noise.h"

// Colour in rgb and the share of rock in a. `hollow`: how far the place lies above its surroundings.
static vec4 ColorAt(const GroundColors& colors, vec2 place, float height, float hollow, float slope,
                    float rocky, float road, float pad) {
  const float wide = LayeredNoise(place * .012f, 4, 0, 31), patch = LayeredNoise(place * .05f, 4, 0, 37);
  const float fine = LayeredNoise(place * .35f, 2, 0, 39);
  // Noise shifts the slope at which rock begins, which makes its border ragged. With patch at .5,
  // a slope of .155 is half rock.
  const float steep = smoothstep(.07f, .24f, slope + (patch - .5f) * .12f);
  // Rocky places add at most .15 even where the ground is level, while a full road or pad leaves
  // no rock at all.
  const float rock =
      clamp(steep + .15f * rocky * smoothstep(.55f, .7f, patch), 0.f, 1.f) * (1 - road) * (1 - pad);
  vec3 color = mix(colors.sand[0], colors.sand[1], smoothstep(.3f, .7f, wide));
  color = mix(color, colors.sand[2], smoothstep(.50f, .70f, patch) * .6f);
  color = mix(color, colors.sand[3], smoothstep(.58f, .8f, LayeredNoise(place * .02f, 3, 0, 77)) * .55f);
  // A place 2 metres above its surroundings gets about 29 percent brighter, and one as far below
  // them as much darker; 45 percent is the limit.
  color *= 1 + clamp(hollow * .08f, -.25f, .25f) * 1.8f;
  // Bands in cliffs. On a wall several fine ones would fall into one pixel and run down it as stripes.
  const float fineBands = std::sin(height * 1.7f + wide * 9), broadBands = std::sin(height * .31f + wide * 5);
  const float layer = mix(fineBands, broadBands, smoothstep(.25f, .5f, slope)) * .5f + .5f;
  color = mix(color, mix(colors.rock[0], colors.rock[1], layer * .8f + .2f * patch), rock);
  if (road > 0) {
    const float rut = LayeredNoise(place * .4f, 3, 0, 21);
    color = mix(color, mix(colors.road[0], colors.road[1], rut), road * .85f);
  }
  // Sand drifts over part of a pad in patches, but covers at most .65 of its colour.
  const float sandOnPad = smoothstep(.46f, .66f, patch * .6f + fine * .4f) * .65f;
  color = mix(color, mix(colors.pad * (.78f + .5f * patch), colors.sand[1], sandOnPad), pad);
  return vec4(color * (.9f + .2f * fine), rock);
}

vec4 FarGroundColor(const Terrain& terrain, vec2 place, float height, float meanHeight, float slope) {
  return ColorAt(terrain.colors, place, height, height - meanHeight, slope, 0, 0, 0);
}

// Mean height of the surroundings, for hollows and for light that the sky gives.
static TerrainField Blurred(const Terrain& terrain) {
  constexpr int reach = 9;
  const int count = terrain.count;
  TerrainField from = terrain.height, to = from;
  for (int pass = 0; pass < 4; pass++) {
    // The passes go along x and z by turns, with 19 reads each instead of 361 for a whole square.
    // Doing both twice rounds the square off towards a bell.
    const int stepX = pass % 2 ? 0 : 1, stepY = 1 - stepX;
    InParallel(
        count,
        [&](int y) {
          for (int x = 0; x < count; x++) {
            float sum = 0;
            for (int k = -reach; k <= reach; k++)
              sum += from[size_t(clamp(y + k * stepY, 0, count - 1)) * count +
                          clamp(x + k * stepX, 0, count - 1)];
            to[size_t(y) * count + x] = sum / (2 * reach + 1);
          }
        },
        8);
    // The next pass reads what this one wrote, and after the last one the result lies in from.
    std::swap(from, to);
  }
  return from;
}

static void PaintPixel(const Terrain& terrain, const TerrainField& mean, GroundPicture& picture, int index,
                       vec2 place) {
  const float reach = .8f * terrain.cell;
  auto height = [&](vec2 offset) { return terrain.At(terrain.height, place + offset); };
  const float here = height(vec2(0)), around = terrain.At(mean, place);
  const vec3 normal = normalize(
      vec3(height({-reach, 0}) - height({reach, 0}), 2 * reach, height({0, -reach}) - height({0, reach})));
  // Where a later cut has left a wall, neither road nor
  // concrete stays: their tiles would be stretched down it.
  const float level = smoothstep(.58f, .74f, normal.y);
  const float road = terrain.At(terrain.road, place) * level, pad = terrain.At(terrain.pad, place) * level;
  const vec4 ground = ColorAt(terrain.colors, place, here, here - around, 1 - normal.y,
                              terrain.At(terrain.rock, place), road, pad);
  vec3 color(ground);
  // Stains hold less on rock and road: full rock keeps 45 percent of their strength, and a full
  // road 25.
  if (const vec4 stain = terrain.At(terrain.stain, place); stain.w > .001f) {
    const vec3 uneven = vec3(stain) * (.82f + .36f * LayeredNoise(place * .06f, 4, 0, 41));
    color = mix(color, uneven, std::min(1.f, stain.w * 1.1f) * (1 - .55f * ground.w) * (1 - .75f * road));
  }
  // Hollows see less of the sky: 2 metres below the mean leaves .78, and times .9 that is .70. The
  // last factor also keeps the brightest crest at .99, below one.
  const float light = clamp(1 - (around - here) * .11f, .5f, 1.1f) * .9f;
  // Floored at zero, since a negative channel would have no root.
  const vec3 root = sqrt(max(color, vec3(0)));
  const uint8_t shape[4] = {ToByte(normal.x * .5f + .5f), ToByte(normal.z * .5f + .5f), ToByte(light),
                            ToByte(ground.w)};
  const uint8_t paint[4] = {ToByte(root.x), ToByte(root.y), ToByte(root.z), ToByte(pad)};
  const uint8_t extra[2] = {ToByte(terrain.At(terrain.glow, place)),
                            ToByte(terrain.At(terrain.gloss, place))};
  std::copy_n(shape, 4, &picture.shape[size_t(index) * 4]);
  std::copy_n(paint, 4, &picture.color[size_t(index) * 4]);
  std::copy_n(extra, 2, &picture.extra[size_t(index) * 2]);
}

GroundPicture PaintGround(const Terrain& terrain) {
  GroundPicture picture;
  // A map of 600 metres gets 1024 pixels, so that each covers about .6 metres.
  picture.size = terrain.size > 800 ? 2048 : terrain.size > 300 ? 1024 : 512;
  const size_t bytes = size_t(picture.size) * picture.size * 4;
  picture.shape.resize(bytes);
  picture.color.resize(bytes);
  picture.extra.resize(bytes / 2);
  const TerrainField mean = Blurred(terrain);
  InParallel(
      picture.size,
      [&](int y) {
        // Each pixel is sampled at its middle: on a map of 300 metres with 512 pixels, the first
        // lies at -149.7.
        for (int x = 0; x < picture.size; x++)
          PaintPixel(terrain, mean, picture, y * picture.size + x,
                     ((vec2(x, y) + .5f) / float(picture.size) - .5f) * terrain.size);
      },
      8);
  // An empty list then stands for zeros, so a reader must ask for that before looking up a pixel.
  if (std::ranges::max(picture.extra) == 0) picture.extra.clear();  // most maps neither glow nor shine
  return picture;
}
