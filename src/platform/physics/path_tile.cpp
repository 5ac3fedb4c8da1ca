#include "physics/path_tile.h"

#include <DetourNavMeshBuilder.h>
#include <Recast.h>

#include "base/easing.h"

namespace {

constexpr float CellHeight = 0.2f;
constexpr int MostCorners = 6;

template <class T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

// Round things count as their boxes: the paths keep further off than the difference.
void BoxTriangles(const Box& box, const TriangleVisit& visit) {
  const Vector3 half = box.Size() / 2, axes[] = {Right * half.x, Up * half.y, Forward * half.z};
  for (int axis = 0; axis < 3; axis++)
    for (const float side : {-1.f, 1.f}) {
      const Vector3 middle = box.Middle() + axes[axis] * side, u = axes[(axis + 1) % 3] * side,
                    v = axes[(axis + 2) % 3];
      visit({middle - u - v, middle + u - v, middle + u + v});
      visit({middle - u - v, middle + u + v, middle - u + v});
    }
}

class TileBuilder {
 public:
  TileBuilder(const PathSettings& settings, const Box& map, int column, int row)
      : settings(settings),
        column(column),
        row(row),
        radius(static_cast<int>(std::ceil(settings.radius / settings.cellSize))),
        height(static_cast<int>(std::ceil(settings.height / CellHeight))),
        climb(static_cast<int>(Round(settings.climb / CellHeight))),
        border(radius + 3),
        side(CellsPerPathTile + 2 * border),
        leastNormalY(std::cos(settings.steepest / DegreesPerRadian)) {
    const Vector3 first = map.low + Vector3{float(column * CellsPerPathTile - border), 0,
                                            float(row * CellsPerPathTile - border)} *
                                        settings.cellSize;
    bounds = {first, {first.x + side * settings.cellSize, map.high.y, first.z + side * settings.cellSize}};
    rcCreateHeightfield(&context, *solid, side, side, &bounds.low.x, &bounds.high.x, settings.cellSize,
                        CellHeight);
  }

  void Add(const PlacedForm& obstacle) {
    if (!obstacle.Bounds().Meets(bounds)) return;
    const ColliderForm& form = obstacle.form;
    const auto add = [&](const CollisionTriangle& triangle) {
      Add(CollisionTriangle{obstacle.pose * triangle.a, obstacle.pose * triangle.b,
                            obstacle.pose * triangle.c});
    };
    if (form.kind != ColliderForm::Shaped)
      BoxTriangles(form.Bounds(), add);
    else if (form.shape->IsGround() && obstacle.pose.rotation == Rotation{})
      AddGround(obstacle);
    else
      form.TrianglesIn(Moved(bounds, Inverse(obstacle.pose)), add);
  }

  PathTileData Finish() {
    constexpr int SmallestIsland = 60, LongestEdge = 30;  // in cells
    constexpr float EdgeError = 1.3f, HeightSampling = 8, HeightError = 1;
    const Owned<rcCompactHeightfield> open(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
    const Owned<rcContourSet> outlines(rcAllocContourSet(), rcFreeContourSet);
    const Owned<rcPolyMesh> polygons(rcAllocPolyMesh(), rcFreePolyMesh);
    const Owned<rcPolyMeshDetail> heights(rcAllocPolyMeshDetail(), rcFreePolyMeshDetail);
    rcFilterLowHangingWalkableObstacles(&context, climb, *solid);
    rcFilterWalkableLowHeightSpans(&context, height, *solid);
    if (settings.allows) Forbid();
    const bool isBuilt =
        rcBuildCompactHeightfield(&context, height, climb, *solid, *open) &&
        rcErodeWalkableArea(&context, radius, *open) &&
        rcBuildLayerRegions(&context, *open, border, SmallestIsland) &&
        rcBuildContours(&context, *open, EdgeError, LongestEdge, *outlines) &&
        rcBuildPolyMesh(&context, *outlines, MostCorners, *polygons) &&
        rcBuildPolyMeshDetail(&context, *polygons, *open, HeightSampling, HeightError, *heights);
    return isBuilt && polygons->npolys > 0 ? Pack(*polygons, *heights) : PathTileData{};
  }

 private:
  const PathSettings& settings;
  const int column, row;
  const int radius, height, climb, border, side;  // in cells
  const float leastNormalY;
  Box bounds;
  rcContext context{false};
  const Owned<rcHeightfield> solid{rcAllocHeightfield(), rcFreeHeightField};

  unsigned char AreaFor(Vector3 normal) const {
    return normal.y >= leastNormalY ? RC_WALKABLE_AREA : RC_NULL_AREA;
  }
  Vector3 CellCorner(int x, int z) const {
    return bounds.low + Vector3{float(x), 0, float(z)} * settings.cellSize;
  }

  void Add(const CollisionTriangle& triangle) {
    rcRasterizeTriangle(&context, &triangle.a.x, &triangle.b.x, &triangle.c.x, AreaFor(triangle.Normal()),
                        *solid, climb);
  }

  // Asking for heights is many times faster than cutting a million triangles into cells.
  void AddGround(const PlacedForm& ground) {
    const Vector3 scale = ground.form.scale;
    std::vector<float> corners;
    for (int z = 0; z <= side; z++)
      for (int x = 0; x <= side; x++) {
        const Vector3 place = CellCorner(x, z) - ground.pose.position;
        corners.push_back(ground.form.shape->HeightAt(place.x / scale.x, place.z / scale.z).value_or(NAN) *
                              scale.y -
                          place.y);
      }
    for (int z = 0; z < side; z++)
      for (int x = 0; x < side; x++) {
        const float *near = &corners[z * (side + 1) + x], *far = near + side + 1;
        const float top = std::max({near[0], near[1], far[0], far[1]});
        if (std::isnan(near[0] + near[1] + far[0] + far[1]) || top < 0) continue;
        const Vector3 normal = Unit(Vector3{near[0] + far[0] - near[1] - far[1], 2 * settings.cellSize,
                                            near[0] + near[1] - far[0] - far[1]});
        const auto cells =
            static_cast<unsigned short>(Clamp(std::ceil(top / CellHeight), 1, RC_SPAN_MAX_HEIGHT));
        rcAddSpan(&context, *solid, x, z, 0, cells, AreaFor(normal), climb);  // solid all the way down
      }
  }

  void Forbid() {
    for (int z = 0; z < side; z++)
      for (int x = 0; x < side; x++)
        for (rcSpan* span = solid->spans[z * side + x]; span; span = span->next)
          if (span->area && !settings.allows(CellCorner(x, z) + Up * (span->smax * CellHeight)))
            span->area = RC_NULL_AREA;
  }

  PathTileData Pack(rcPolyMesh& polygons, const rcPolyMeshDetail& heights) const {
    std::fill_n(polygons.flags, polygons.npolys, 1);  // without a flag, no search accepts a polygon
    dtNavMeshCreateParams tile{};
    tile.verts = polygons.verts;
    tile.vertCount = polygons.nverts;
    tile.polys = polygons.polys;
    tile.polyAreas = polygons.areas;
    tile.polyFlags = polygons.flags;
    tile.polyCount = polygons.npolys;
    tile.nvp = polygons.nvp;
    tile.detailMeshes = heights.meshes;
    tile.detailVerts = heights.verts;
    tile.detailVertsCount = heights.nverts;
    tile.detailTris = heights.tris;
    tile.detailTriCount = heights.ntris;
    tile.walkableHeight = settings.height;
    tile.walkableRadius = settings.radius;
    tile.walkableClimb = settings.climb;
    tile.tileX = column;
    tile.tileY = row;
    rcVcopy(tile.bmin, polygons.bmin);
    rcVcopy(tile.bmax, polygons.bmax);
    tile.cs = settings.cellSize;
    tile.ch = CellHeight;
    tile.buildBvTree = true;
    PathTileData data;
    return dtCreateNavMeshData(&tile, &data.bytes, &data.size) ? data : PathTileData{};
  }
};

}  // namespace

PathTileData BuildPathTile(std::span<const PlacedForm> obstacles, const PathSettings& settings,
                           const Box& map, int column, int row) {
  TileBuilder builder(settings, map, column, row);
  for (const PlacedForm& obstacle : obstacles) builder.Add(obstacle);
  return builder.Finish();
}
