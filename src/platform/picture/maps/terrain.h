// The ground of a map: heights on a grid, and on the same grid what lies there.
#pragma once
#include <functional>
#include <vector>

#include "picture/maps/baked_ground.h"
#include "picture/recipes/statement.h"

struct GroundColors {  // linear light
  vec3 sand[4] = {{.275f, .078f, .036f}, {.43f, .150f, .066f}, {.155f, .052f, .040f}, {.52f, .235f, .118f}};
  vec3 rock[2] = {{.185f, .066f, .050f}, {.36f, .145f, .085f}};
  vec3 road[2] = {{.30f, .135f, .085f}, {.42f, .215f, .135f}};
  vec3 pad{.215f, .190f, .178f};
};

using TerrainField = std::vector<float>;

std::vector<vec2> SmoothLine(const std::vector<vec2>& points);

class Terrain {
 public:
  void Build(const std::vector<RecipeLine>& recipe);

  float HeightAt(vec2 place) const;  // also beyond the map's edge
  template <class Value>
  Value At(const std::vector<Value>& field, vec2 place) const;
  // Stands a thing on the ground. `tilt`: how much it follows the slope.
  mat4 PoseAt(vec2 place, float yaw, float scale, float above, float tilt) const;
  float FarHeight(vec2 place) const;  // the land before anything was built on it; goes on for kilometres

  int count = 601;  // of heights along a side
  float size = 600, cell = 1;
  TerrainMaxTextures maxTextures = TerrainMaxTextures::Sixteen;
  TerrainField height, road, rock, pad, gloss, glow;  // 0 to 1, but for the heights
  std::vector<vec4> stain;                            // colour and share
  GroundColors colors;

 private:
  using Landform = void (Terrain::*)(const RecipeLine&);
  void SetColors(const RecipeLine&);
  void Base(const RecipeLine&);
  void Hill(const RecipeLine&);
  void Table(const RecipeLine&);
  void Needles(const RecipeLine&);
  void Crater(const RecipeLine&);
  void Dunes(const RecipeLine&);
  void Terraces(const RecipeLine&);
  void Erode(const RecipeLine&);
  void Weather(const RecipeLine&);
  void Road(const RecipeLine&);
  void Kicker(const RecipeLine&);
  void Flood(const RecipeLine&);
  void Stain(const RecipeLine&);
  void Pad(const RecipeLine&);
  void Spline(const RecipeLine&);
  void MeetTheFarLand();

  // Calls change(index, place) for the cells between two
  // corners; again for the twin, with the place turned back.
  void ForCells(const RecipeLine& statement, vec2 low, vec2 high,
                const std::function<void(int, vec2)>& change);
  void Mark(const RecipeLine& statement, int index, float share);
  void RunDrop(vec2 place, float strength);
  void FillHoles(float deepest, int widest);
  vec2 PlaceOf(int x, int y) const { return vec2(x, y) * cell - size / 2; }
  // Noise that is the same on both sides when the map is mirrored.
  float Noise(vec2 place, int layers, int noiseSeed) const;
  float Ridges(vec2 place, int layers, int noiseSeed) const;

  struct {
    int seed = 7;
    float hills = 6, border = 46, rise = 0, inner = 62;
    bool mirrored = false;
  } base;
};

template <class Value>
Value Terrain::At(const std::vector<Value>& field, vec2 place) const {
  const vec2 grid = glm::clamp((place / size + .5f) * float(count - 1), vec2(0), vec2(count - 1.001f));
  const ivec2 i = ivec2(grid);
  const vec2 f = grid - vec2(i);
  const Value* row = &field[size_t(i.y) * count + i.x];
  return mix(mix(row[0], row[1], f.x), mix(row[count], row[count + 1], f.x), f.y);
}
