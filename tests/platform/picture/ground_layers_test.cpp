// What lies on the ground, and what is painted on it.
#include <doctest/doctest.h>

#include "picture/landscape.h"
#include "picture/maps/ground_picture.h"
#include "picture/maps/splat_pictures.h"
#include "picture/maps/spline_system.h"
#include "picture/recipes/own_types.h"
#include "picture/recipes/records.h"
#include "picture/terrain/terrain_shader_optimizer.h"
#include "support/test_game.h"

TEST_CASE("The ground knows how much of each cover lies at a place, also at its edge and beyond") {
  const TestGame game;
  const Asset<Landscape> map = Assets::Find<Landscape>("NEWWINTER");
  const TerrainExtraData& data = map->extraData;
  const auto mixAt = [&](Vector3 place, GroundCover cover) { return data.GetSplatMixAtPos(place, cover); };
  const Vector3 lake{40, 0, -40}, base = map->places.spawns[0].place;
  CHECK(data.GetTextureAtPos(lake) == GroundCover::Flooded);
  CHECK(mixAt(lake, GroundCover::Flooded) > .9f);
  CHECK(data.GetTextureAtPos(base) == GroundCover::Pad);
  // The last two places lie far outside the map and nowhere at all. The mix must still be a full
  // one there, so that callers needn't check a place first.
  for (const Vector3 place : {lake, base, Vector3{1e9f, 0, -1e9f}, Vector3{NAN, 0, NAN}}) {
    float sum = 0;
    for (size_t cover = 0; cover < size_t(GroundCover::Count); cover++)
      sum += mixAt(place, GroundCover(cover));
    CHECK(sum == doctest::Approx(1).epsilon(.03));
  }
  // Data that was never filled answers with open ground instead of failing.
  CHECK(TerrainExtraData().GetTextureAtPos(lake) == GroundCover::Open);
}

TEST_CASE("The one cover that large maps know of a place is the strongest there") {
  const TestGame game;
  const Asset<Landscape> map = Assets::Find<Landscape>("Needles");
  const TerrainShaderOptimizer optimizer(map->Splats());
  int asked = 0, alike = 0;
  // 26 steps in x and 24 in z make 624 places, of which at least 593 must agree. Some difference
  // is allowed.
  for (float x = -480; x < 480; x += 37)
    for (float z = -480; z < 480; z += 41, asked++)
      alike += optimizer.GetSplatIndexFromNormalizedCoordinates(x / 1000 + .5f, z / 1000 + .5f) ==
               map->extraData.GetTextureAtPos({x, 0, z});
  CHECK(alike > asked * .95f);
  // Coordinates outside 0 to 1 are clamped to the nearest edge, infinite ones too.
  CHECK(optimizer.GetSplatIndexFromNormalizedCoordinates(9, -INFINITY) ==
        optimizer.GetSplatIndexFromNormalizedCoordinates(1, 0));
  CHECK(TerrainShaderOptimizer().GetSplatIndexFromNormalizedCoordinates(.5f, .5f) == GroundCover::Open);
}

TEST_CASE("A place keeps its covers however many the pictures of them can tell apart") {
  // Paints the same road and pad each time, so that only the textures setting can make a
  // difference.
  const auto splatsOf = [](const std::string& textures) {
    Terrain terrain;
    terrain.Build(ReadRecipeLines(
        "test", "map size=64 " + textures + "\nroad pts=-30,0;30,0 width=6\npad at=0,20 size=12"));
    return PaintSplats(terrain, PaintGround(terrain));
  };
  const SplatPictures usual = splatsOf("");
  // Makes sure that the setting really changes the stored bytes. Otherwise the comparison below
  // would prove nothing.
  CHECK(usual.tavikSplat != splatsOf("textures=4").tavikSplat);
  for (const char* textures : {"textures=4", "textures=6", "textures=10"}) {
    CAPTURE(textures);
    const SplatPictures few = splatsOf(textures);
    // The bytes are indices whose meaning belongs to their own SplatPictures, so each side is
    // translated by its own CoverOf before they are compared.
    CHECK(std::ranges::equal(
        few.tavikSplat, usual.tavikSplat, {}, [&](std::uint8_t index) { return few.CoverOf(index); },
        [&](std::uint8_t index) { return usual.CoverOf(index); }));
  }
  Terrain lake;
  // A glossy flood together with textures=4 is refused with an exception while the terrain is
  // built.
  CHECK_THROWS(lake.Build(ReadRecipeLines("test", "map size=64 textures=4\nflood level=99 gloss=1")));
}

TEST_CASE("A map says how its covers look, also for the levels that stand on it") {
  const TestGame game;
  const auto openOn = [](const char* map) {
    // The layers are stored in the order of GroundCover, so a cover's number is its index here.
    return Assets::Find<Landscape>(map)->extraData.terrainLayers[size_t(GroundCover::Open)].mainTex;
  };
  CHECK(openOn("Rift") == "moss");
  CHECK(openOn("LastGarden") == "moss");
  CHECK(openOn("NEWMARS") == "sand");
  CHECK(Assets::Find<Landscape>("NEWWINTER")->extraData.noiseTex == "veils");
  Landscape landscape;
  CHECK_THROWS(ReadMapRecords(ReadRecipeLines("test", "layer lawn"), landscape));
}

namespace {
// The line is returned by value, since the list it is taken from ends with this statement.
RecipeLine Spline(const std::string& rest) {
  return ReadRecipeLines("test", "spline ruts uneven=0 " + rest)[0];
}
const std::vector<vec3> Straight{{0, 5, 0}, {100, 5, 0}};
}  // namespace

TEST_CASE("A spline is a ribbon of its width, in pieces that meet") {
  const SplineSystem spline(Straight, Spline("width=4"));
  const std::vector<GroundDecal::Ribbon> ribbons = spline.GenerateMesh();
  REQUIRE(ribbons.size() == 2);
  // Two vertices make one cross-section, so there are 21 and 6 of them. One is shared, which
  // leaves 26, or 25 steps over the length of 100.
  CHECK(ribbons[0].size() == 42);
  CHECK(ribbons[1].size() == 12);
  // Both indices, 41 and 1, are odd and so lie on the same side of the ribbon. Place and texture
  // must agree there, or a seam would show.
  CHECK(ribbons[0].back().position == ribbons[1][1].position);
  CHECK(ribbons[0].back().texture.x == ribbons[1][1].texture.x);
  for (const GroundDecal::Ribbon& ribbon : ribbons)
    for (size_t i = 0; i < ribbon.size(); i += 2)
      CHECK(Distance(ribbon[i].position, ribbon[i + 1].position) == doctest::Approx(4));
  CHECK(spline.GetPositionAtDistanceAlongPath(30).x == doctest::Approx(30));
  // Beyond the end of the path the last point is returned.
  CHECK(spline.GetPositionAtDistanceAlongPath(1000).x == 100);
  // No point, a single point and a path only 1 long each give an empty mesh rather than an error.
  for (const std::vector<vec3>& points : {std::vector<vec3>{}, {{1, 2, 3}}, {{0, 0, 0}, {1, 0, 0}}})
    CHECK(SplineSystem(points, Spline("")).GenerateMesh().empty());
}

TEST_CASE("Ground follows a spline that levels it, and stays as it is further out") {
  Terrain terrain;
  terrain.height.assign(size_t(terrain.count) * terrain.count, 1);
  // Half the width plus the edge is 2 + 2, so the ground is level up to 4 from the line. The blend
  // of 5 then ends at 9, which is why 6 lies between both heights and 10 keeps its old 1.
  SplineSystem(Straight, Spline("width=4 edge=2 blend=5")).SetTerrainHeights(terrain);
  const auto heightAt = [&](float x, float z) { return terrain.At(terrain.height, vec2(x, z)); };
  CHECK(heightAt(50, 0) == doctest::Approx(5));
  CHECK(heightAt(50, 4) == doctest::Approx(5));
  CHECK(heightAt(50, 6) < 4.9f);
  CHECK(heightAt(50, 6) > 1.1f);
  CHECK(heightAt(50, 10) == 1);
}

TEST_CASE("A spline levels the ground on both sides of a mirrored map") {
  Terrain terrain;
  terrain.Build(ReadRecipeLines("test",
                                "map size=400\n"
                                "base seed=3 amp=20 twin\n"
                                "spline ruts level twin pts=40,20;90,70 width=8"));
  // The first two places lie on the strip, the third is 4.2 from its middle line and so just past
  // half the width, and the last is far off. The twin of a place is its mirror image through the
  // origin.
  for (const vec2 place : {vec2(40, 20), vec2(62, 44), vec2(80, 66), vec2(20, 60)})
    CHECK(terrain.HeightAt(place) == doctest::Approx(terrain.HeightAt(-place)).epsilon(.01));
}
