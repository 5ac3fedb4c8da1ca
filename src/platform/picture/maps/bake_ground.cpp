/*
 * Turns a map's recipe into pack entries whose names all begin with the same text. They all come
 * from one Terrain, which Build must fill before anything reads it. The picture is painted before
 * the splats because they are made from it. Whoever reads an entry must take its values in the
 * order in which they are put here.
 */
#include "picture/maps/bake_ground.h"

#include "picture/maps/far_land.h"
#include "picture/maps/ground_picture.h"
#include "picture/maps/splat_pictures.h"
#include "picture/maps/spline_system.h"
#include "picture/maps/things.h"
#include "picture/recipes/exchange.h"

// The order of the tests settles overlaps: a pad wins over flooding, flooding over a road, and the
// slope counts only where none of them lies.
static GroundCover CoverAt(const Terrain& terrain, int x, int y) {
  constexpr float CliffSlope = .62f;  // from here on the picture shows more rock than sand
  // Past the border the nearest row or column stands in, so the outermost places have neighbours
  // too.
  const auto at = [&](int column, int row) {
    return size_t(clamp(row, 0, terrain.count - 1)) * terrain.count + clamp(column, 0, terrain.count - 1);
  };
  const size_t here = at(x, y);
  if (terrain.pad[here] > .5f) return GroundCover::Pad;
  if (terrain.gloss[here] > .5f || terrain.glow[here] > .5f) return GroundCover::Flooded;
  if (terrain.road[here] > .5f) return GroundCover::Road;
  const vec2 rise(terrain.height[at(x + 1, y)] - terrain.height[at(x - 1, y)],
                  terrain.height[at(x, y + 1)] - terrain.height[at(x, y - 1)]);
  // The rise is taken across two cells, so the limit doubles as well: with cells 1 wide, a cliff
  // needs more than 1.24.
  return length(rise) > CliffSlope * 2 * terrain.cell ? GroundCover::Cliff : GroundCover::Open;
}

static std::string Packed(const auto&... values) {
  ParcelWriter parcel;
  PutInto{parcel}(values...);
  return std::move(parcel.bytes);
}

void BakeGround(const std::vector<RecipeLine>& recipe, const std::string& entry, Pack& result) {
  Terrain terrain;
  terrain.Build(recipe);
  std::vector<GroundCover> covers;
  // In the same row order as the heights, so that one index serves both.
  for (int y = 0; y < terrain.count; y++)
    for (int x = 0; x < terrain.count; x++) covers.push_back(CoverAt(terrain, x, y));
  ParcelWriter heights;
  PutInto put{heights};
  put(terrain.count, terrain.size, terrain.height, covers);
  const std::vector<MapThing> things = PlaceThings(terrain, recipe);
  ExchangeThings(put, things);
  result.Add(entry + "/heights", std::move(heights.bytes));

  const GroundPicture picture = PaintGround(terrain);
  result.Add(entry + "/picture", Packed(picture.size, picture.shape, picture.color, picture.extra));
  const SplatPictures splats = PaintSplats(terrain, picture);
  result.Add(entry + "/splats",
             Packed(splats.size, splats.maxTextures, splats.tavikSplat, splats.tavikPCTSplat));
  ParcelWriter painted;
  PutInto putPainted{painted};
  const std::vector<GroundDecal> decals = MakeDecals(terrain, recipe);
  ExchangeDecals(putPainted, decals);
  result.Add(entry + "/decals", std::move(painted.bytes));
  for (const bool fine : {false, true}) {
    const FarLand land = MakeFarLand(terrain, fine);
    result.Add(entry + (fine ? "/fine far land" : "/far land"), Packed(land.vertices, land.indices));
  }
}
