/*
 * Adds the light of glowing things to the colours of the ground picture. The glowing triangles of
 * each shape are gathered into a few sources, once for all things of that shape; each thing then
 * places and scales them, and each source brightens the pixels in its range. Lights build on what
 * earlier ones left, but the ground's hue comes from a copy made when Pools is constructed, so the
 * ground must have its own colours by then.
 */
#include "picture/maps/light_pools.h"

#include <map>

#include "picture/finishes.h"
#include "picture/model.h"
#include "picture/recipes/own_types.h"

namespace {
// While triangles are gathered, place and color are sums weighted by strength; they become means
// only when divided at the end.
struct GlowSource {
  vec3 place{0}, color{0};
  float strength = 0;  // square metres, times how much they glow
};

// Glowing triangles that lie near each other count as one.
std::vector<GlowSource> SourcesOf(const Model& model, const Finishes& finishes) {
  constexpr float Cell = 5;
  std::vector<const ShapeMaterial*> materials;
  // A name with a negative index falls back to the first material.
  for (const std::string& name : model.materials)
    materials.push_back(&finishes.materials[std::max(0, Finishes::IndexIn(finishes.materials, name))]);

  std::map<std::array<int, 3>, GlowSource> cells;
  const auto& [vertices, indices] = model.levels[MiddleDetail];
  for (size_t i = 0; i < indices.size(); i += 3) {
    const ShapeMaterial& material = *materials[vertices[indices[i]].material];
    if (material.glow <= 0) continue;
    const auto corner = [&](size_t number) { return AsVec(vertices[indices[i + number]].place); };
    const vec3 middle = (corner(0) + corner(1) + corner(2)) / 3.f;
    // Half the length of the cross product is the triangle's area.
    const float strength = length(cross(corner(1) - corner(0), corner(2) - corner(0))) / 2 * material.glow;
    // Cells are centred on multiples of 5, so middles at 2 and 3 fall into different ones although
    // they are near.
    const ivec3 cell = round(middle / Cell);
    GlowSource& sum = cells[{cell.x, cell.y, cell.z}];
    sum.place += middle * strength;
    sum.color += AsVec(material.color) * strength;
    sum.strength += strength;
  }
  std::vector<GlowSource> sources;
  for (const auto& [cell, sum] : cells)
    if (sum.strength > 0)
      sources.push_back({sum.place / sum.strength, sum.color / sum.strength, sum.strength});
  return sources;
}

// Squaring turns stored bytes into amounts of light that can be added; Paint takes the root again
// before storing.
vec3 ColorOf(const std::uint8_t* root) {
  const vec3 share = vec3(root[0], root[1], root[2]) / 255.f;
  return share * share;
}

class Pools {
 public:
  Pools(GroundPicture& picture, const Landscape& map) : picture(picture), map(map) {}

  // A small light reaches farther than it would, and a large
  // one less far: both are to be noticed, not stared at.
  void Add(const GlowSource& source) {
    constexpr float RangeOfOne = 9.5f, MostRange = 18, FullStrength = 4;
    // The fourth root flattens the differences: strength 1 reaches 9.5 m, and 16 would reach 19
    // but stops at 18. Below strength 4 the light gets dimmer too, with half at 1.
    const float range = std::min(RangeOfOne * std::pow(source.strength, .25f), MostRange);
    const vec3 light = source.color * std::min(std::sqrt(source.strength / FullStrength), 1.f);
    const float pixels = float(picture.size) / map.grid.size;
    const vec2 middle = vec2(source.place.x, source.place.z) + map.grid.size / 2;
    const ivec2 from = max(ivec2((middle - range) * pixels), 0);
    const ivec2 to = min(ivec2((middle + range) * pixels), picture.size - 1);
    for (int y = from.y; y <= to.y; y++)
      for (int x = from.x; x <= to.x; x++) {
        const vec2 at = (vec2(x, y) + .5f) / pixels - map.grid.size / 2;
        const vec3 way = source.place - vec3(at.x, map.HeightAt({at.x, 0, at.y}), at.y);
        const float used = dot(way, way) / (range * range);
        // Fades to nothing at the edge of the range, so no ring shows there. At half the range a
        // quarter is left.
        if (used < 1) Paint(size_t(y) * picture.size + x, light * (1 - used) * (1 - used) / (1 + 5 * used));
      }
  }

 private:
  GroundPicture& picture;
  const std::vector<std::uint8_t> unlitColor = picture.color;
  const Landscape& map;
  const float daylight =
      dot(AsVec(map.look.shade[1] + map.look.sunLight * map.look.towardsSun.y), vec3(1 / 3.f));

  // Beside much daylight little of it shows. The brighter a place is
  // already, the less the next light adds. The more hue ground has, the less
  // it takes on that of light, or grass would look like sand below blossoms.
  void Paint(size_t pixel, vec3 light) {
    constexpr float Gain = .42f, Brightest = .9f, Darkest = .01f;
    std::uint8_t* root = &picture.color[pixel * 4];
    const vec3 color = ColorOf(root), unlit = ColorOf(&unlitColor[pixel * 4]);
    // The strongest channel becomes 1; Darkest avoids a division by zero on black ground.
    const vec3 hue = unlit / std::max({unlit.r, unlit.g, unlit.b, Darkest});
    // Grey ground takes the light's full colour. Ground with hue (.5, 1, .2) takes 20% of it and
    // sees the rest as grey.
    const vec3 returned = hue * mix(vec3(dot(light, vec3(1 / 3.f))), light, std::min({hue.r, hue.g, hue.b}));
    const vec3 added = min(returned * Gain / std::max(daylight * daylight * daylight, .9f), 1.f);
    // Each light closes a share of the gap to Brightest, and a channel already above that stays as
    // it is. The .5 rounds to the nearest byte.
    const vec3 lit = sqrt(color + max(Brightest - color, 0.f) * added) * 255.f + .5f;
    for (int i = 0; i < 3; i++) root[i] = std::uint8_t(lit[i]);
  }
};
}  // namespace

void PaintLightPools(GroundPicture& picture, const Landscape& map) {
  const Asset<Finishes> finishes = Finishes::All();
  Pools pools(picture, map);
  std::map<std::string, std::vector<GlowSource>> known;
  for (const MapThing& thing : map.things) {
    // A shape without a model keeps its empty list, so it is not looked up again.
    const auto [entry, isNew] = known.try_emplace(thing.shape);
    if (isNew)
      if (const Asset<Model> model = Assets::Find<Model>(thing.shape))
        entry->second = SourcesOf(*model, *finishes);
    const float scale = thing.place.scale.y;
    // Glowing area grows with the square of the scale.
    for (const GlowSource& source : entry->second)
      pools.Add({AsVec(thing.place * Own(source.place)), source.color, source.strength * scale * scale});
  }
}
