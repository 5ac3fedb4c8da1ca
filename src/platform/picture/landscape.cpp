/*
 * Loads baked maps and answers what the ground is like at a place. Load reads the heights, things
 * and colours that are asked for all the time, while Picture, Splats, Decals and Surrounding open
 * their own entries under groundEntry at each call. Parcels have no names for their parts, so each
 * must be read in the order it was written. Places are measured from the middle of a square map.
 */
#include "picture/landscape.h"

#include "base/content.h"
#include "picture/maps/footprints.h"
#include "picture/maps/light_pools.h"
#include "picture/recipes/exchange.h"
#include "picture/recipes/records.h"
#include "picture/texture.h"

static ParcelReader Entry(const std::string& name) {
  return ParcelReader(Content::All().Find(name).value_or(""));
}

Asset<Landscape> Landscape::Load(const std::string& name) {
  const auto map = std::make_shared<Landscape>();
  map->name = name;
  std::string records;
  ParcelReader head = Entry("maps/" + name);
  TakeFrom{head}(map->groundEntry, records);

  ParcelReader ground = Entry(map->groundEntry + "/heights");
  TakeFrom take{ground};
  take(map->grid.count, map->grid.size);
  map->grid.heights = ground.View<float>();
  map->grid.covers = ground.View<GroundCover>();
  ExchangeThings(take, map->things);
  ParcelReader picture = Entry(map->groundEntry + "/picture");
  picture.Take(map->pictureSize);
  // Steps over the shape, which lies before the colours; Picture reads it.
  picture.View<std::uint8_t>();
  map->colors = picture.View<std::uint8_t>();
  if (!ground.IsWhole() || !picture.IsWhole()) return nullptr;
  // Splats reads by groundEntry, which must be set by now.
  map->extraData = TerrainExtraData(map->grid.size, map->Splats());
  ReadMapRecords(ReadRecipeLines(name, records), *map);
  return map;
}

std::vector<std::string> Landscape::Names() {
  std::vector<std::string> names;
  // "maps/NEWMARS" gives "NEWMARS". Without a slash, npos + 1 is 0 and the whole entry is kept.
  for (const std::string_view entry : Content::All().NamesIn("maps"))
    names.emplace_back(entry.substr(entry.find('/') + 1));
  return names;
}

namespace {
// Finds the cell of a place and where in it the place lies. With 101 points over a size of 1000, x
// = 0 is point 50.
struct GridPlace {
  size_t corner;  // the one towards -x and -z
  float x, z;     // within the cell, 0 to 1

  GridPlace(const HeightGrid& grid, Vector3 place) {
    const auto cells = static_cast<float>(grid.count - 1);
    // fmin and fmax also bring what is not a number onto the grid.
    x = std::fmin(std::fmax((place.x / grid.size + .5f) * cells, 0.f), cells);
    z = std::fmin(std::fmax((place.z / grid.size + .5f) * cells, 0.f), cells);
    // At the far edge this takes the last cell with a fraction of 1, not a cell beyond it. So the
    // points one column and one row on exist too, provided that count is at least 2.
    const int column = std::min(static_cast<int>(x), grid.count - 2),
              row = std::min(static_cast<int>(z), grid.count - 2);
    corner = static_cast<size_t>(row) * grid.count + column;
    x -= column;
    z -= row;
  }
};
}  // namespace

bool Landscape::Holds(Vector3 place) const {
  return std::fabs(place.x) <= grid.size / 2 && std::fabs(place.z) <= grid.size / 2;
}

float Landscape::HeightAt(Vector3 place) const {
  if (grid.heights.empty()) return 0;
  const GridPlace at(grid, place);
  const float* row = &grid.heights[at.corner];
  // The cell is split from its right corner to the one ahead. With heights 0, 1, 1 and 4 opposite,
  // the middle is 1 by either formula, so there is no step at the split.
  const float right = row[1], ahead = row[grid.count];
  // The two triangles of the cell that wheels drive on.
  if (at.x + at.z <= 1) return row[0] + (right - row[0]) * at.x + (ahead - row[0]) * at.z;
  const float opposite = row[grid.count + 1];
  return opposite + (right - opposite) * (1 - at.z) + (ahead - opposite) * (1 - at.x);
}

Vector3 Landscape::NormalAt(Vector3 place) const {
  // Half a cell to each side, so the two samples lie one cell apart, which is the 2 * reach below.
  // Beyond the edge both are equal and count as level ground.
  const float reach = grid.size / (grid.count - 1) / 2;
  const auto fall = [&](Vector3 way) {
    return HeightAt(place - way * reach) - HeightAt(place + way * reach);
  };
  return Unit(Vector3{fall(Right), 2 * reach, fall(Forward)});
}

const std::string& Landscape::KindAt(Vector3 place) const {
  const GridPlace at(grid, place);
  // Takes the nearest of the four corners: x = .7 and z = .2 give the next column in the same row.
  // Unlike HeightAt, it needs a grid that is filled.
  return kinds[static_cast<size_t>(grid.covers[at.corner + (at.x > .5f) + (at.z > .5f ? grid.count : 0)])];
}

Color Landscape::ColorAt(Vector3 place) const {
  const auto pixel = [&](float way) {
    return static_cast<size_t>(
        std::fmin(std::fmax((way / grid.size + .5f) * pictureSize, 0), pictureSize - 1));
  };
  const std::uint8_t* root = &colors[(pixel(place.z) * pictureSize + pixel(place.x)) * 4];
  // Squaring turns screen values into light, roughly: 128 becomes 0.25.
  const auto light = [](float byte) { return byte * byte / (255 * 255); };
  return {light(root[0]), light(root[1]), light(root[2])};
}

static void TakeColors(const Texture& basemap, GroundPicture& picture) {
  // A basemap without its pixels, such as one that OnCard has dropped them from, leaves the map's
  // own colours.
  if (basemap.pixels.size() < size_t(basemap.width) * basemap.height * 4 || basemap.pixels.empty()) return;
  for (int y = 0; y < picture.size; y++)
    for (int x = 0; x < picture.size; x++) {
      const size_t from =
          size_t(y * basemap.height / picture.size) * basemap.width + x * basemap.width / picture.size;
      // Only red, green and blue are taken, so the fourth byte stays the map's.
      std::copy_n(&basemap.pixels[from * 4], 3, &picture.color[(size_t(y) * picture.size + x) * 4]);
    }
}

GroundPicture Landscape::Picture(const Texture* basemap) const {
  GroundPicture picture;
  ParcelReader parcel = Entry(groundEntry + "/picture");
  TakeFrom{parcel}(picture.size, picture.shape, picture.color);
  const std::span<const std::uint8_t> pairs = parcel.View<std::uint8_t>();
  // The parcel has two bytes for each pixel and `extra` has four, of which the last two stay 0.
  // Bytes 2 and 3 go to places 4 and 5.
  picture.extra.resize(pairs.empty() ? 0 : picture.color.size());
  for (size_t i = 0; i < pairs.size(); i += 2) {
    picture.extra[i * 2] = pairs[i];
    picture.extra[i * 2 + 1] = pairs[i + 1];
  }
  // Comes before darkening and light pools, which it would otherwise paint over.
  if (basemap) TakeColors(*basemap, picture);
  DarkenAroundThings(picture, grid.size, things);
  PaintLightPools(picture, *this);
  return picture;
}

SplatView Landscape::Splats() const {
  SplatView splats;
  ParcelReader parcel = Entry(groundEntry + "/splats");
  parcel.Take(splats.size);
  parcel.Take(splats.maxTextures);
  splats.tavikSplat = parcel.View<std::uint8_t>();
  splats.tavikPCTSplat = parcel.View<std::uint8_t>();
  // A parcel that is cut short gives an empty view, never half of one.
  return parcel.IsWhole() ? splats : SplatView();
}

// Read anew at each call, as is the far land below, so keep the result.
std::vector<GroundDecal> Landscape::Decals() const {
  std::vector<GroundDecal> decals;
  ParcelReader parcel = Entry(groundEntry + "/decals");
  TakeFrom take{parcel};
  ExchangeDecals(take, decals);
  return decals;
}

FarLand Landscape::Surrounding(bool fine) const {
  FarLand land;
  ParcelReader parcel = Entry(groundEntry + (fine ? "/fine far land" : "/far land"));
  TakeFrom{parcel}(land.vertices, land.indices);
  return land;
}
