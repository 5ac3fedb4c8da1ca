// What every map must hold to be played on. A failure names the map and the place as a recipe writes it.
#include <doctest/doctest.h>

#include "base/easing.h"
#include "environment/map_scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/paths.h"
#include "picture/ground.h"
#include "picture/model.h"
#include "player/spawning/spawn_pose.h"
#include "support/test_game.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"

namespace {
// SteepestStart bounds the slope a robot is set down on, SteepestClimb the one it drives up.
// LeastToBorder is the room wanted behind a start, and MostTurn how far the free way may point
// from the map's middle. Angles are in degrees.
constexpr float RobotRadius = 2, SteepestStart = 20, SteepestClimb = 35, LeastToBorder = 12, MostTurn = 90;

// One place that a robot must get to, whatever table of the map it came from, so that FaultOf can
// judge them all alike.
struct Spot {
  std::string what;
  Vector3 place;
  float reach;  // how near a robot must get
  // Set where robots come in: these must also be clear of things and fairly level, while a flag or
  // a point need only be reached.
  bool isSpawn = false;
  int team = MapPlaces::Everybody;  // that alone uses it

  std::string Name() const { return Text(what, " at=", int(place.x), ",", int(place.z)); }
};

// Flags and points are reached by coming within half their size or radius; spawns ask for a path
// within a robot's radius.
std::vector<Spot> SpotsOf(const MapPlaces& places) {
  std::vector<Spot> spots;
  for (const auto& spawn : places.spawns)
    spots.push_back({"spawn", spawn.place, RobotRadius, true, spawn.team});
  for (const Vector3 place : places.freeSpawns) spots.push_back({"ffa", place, RobotRadius, true});
  for (const MapPlaces::Bot& bot : places.bots) spots.push_back({"bots", bot.place, RobotRadius, true});
  for (const auto& flag : places.flags) spots.push_back({"flag", flag.area.middle, flag.area.size.x / 2});
  for (const auto& point : places.points) {
    spots.push_back({"point " + point.name, point.botTarget, point.radius / 2});
    for (const Vector3 place : point.spawns)
      spots.push_back({"spawn of " + point.name, place, RobotRadius, true});
  }
  return spots;
}

// Adds up the legs between the path's corners. Fewer than two corners make a way of 0; whether a
// place can be reached at all is for FaultOf to tell.
float WayBetween(Vector3 from, Vector3 to) {
  float way = 0;
  const std::vector<Vector3> corners = Paths::Find(from, to).corners;
  for (size_t i = 1; i < corners.size(); i++) way += Distance(corners[i - 1], corners[i]);
  return way;
}

// Between two points, against the straight line. Where a ramp is cut, all have to go round by the next one.
float LongestDetour(const MapPlaces& places) {
  // The worst ratio of way to straight line: two points 100 apart with a way of 180 give 1.8.
  float most = 0;
  for (const auto& one : places.points)
    for (const auto& other : places.points)
      if (&one != &other)
        most = std::max(
            most, WayBetween(one.botTarget, other.botTarget) / Distance(one.botTarget, other.botTarget));
  return most;
}

// From where somebody comes in alone to the nearest point. Behind a wall, it may be the whole way round the
// map.
float LongestWayIn(const MapPlaces& places) {
  float most = 0;
  for (const Vector3 start : places.freeSpawns) {
    float least = NoLimit;
    for (const auto& point : places.points) least = std::min(least, WayBetween(start, point.botTarget));
    // The nearest point counts for each start, and then the start that is worst off.
    most = std::max(most, least);
  }
  return most;
}

// Who takes cover behind what is as tall as a robot must not be hit through it.
void CheckCoverIsSolid(const MapScene& map) {
  constexpr float RobotHeight = 2;
  for (const MapThing& thing : Ground::Current()->map->things) {
    const Vector3 place = thing.place.pose.position;
    if (thing.solid || !map.Limits().Holds(place)) continue;
    // The scaled height decides: a model 1.5 high at a scale of 1.5 is 2.25 and has to be solid.
    if (Assets::Find<Model>(thing.shape)->bounds.high.y * thing.place.scale.y > RobotHeight)
      FAIL_CHECK(thing.shape, " at=", int(place.x), ",", int(place.z), " stops no shots");
  }
}

bool ReachesInto(const MapThing& one, const MapThing& other) {
  constexpr float Step = .25f, Touch = .2f;  // on uneven ground neighbours lean on each other
  const Box box = Assets::Find<Model>(one.shape)->bounds;
  const Box around = Assets::Find<Model>(other.shape)->bounds;
  // Shrunk by Touch, so that containers which merely lean on each other do not count.
  const Box inside = Box::Around(around.Middle(), around.Size() - Vector3{1, 1, 1} * Touch);
  // Carries points of the one into the frame of the other, where its box is upright however both
  // are turned. The points lie Step apart at half the height of the first box.
  const Pose there = Inverse(other.place.pose) * one.place.pose;
  for (float x = box.low.x; x <= box.high.x; x += Step)
    for (float z = box.low.z; z <= box.high.z; z += Step)
      if (inside.Holds(there * Vector3{x, box.Middle().y, z})) return true;
  return false;
}

// Their roofs are level, and would flicker through each other.
void CheckContainersStandApart(const Landscape& map) {
  std::vector<const MapThing*> containers;
  for (const MapThing& thing : map.things)
    if (thing.shape.starts_with("container")) containers.push_back(&thing);
  for (const MapThing* one : containers)
    for (const MapThing* other : containers) {
      const Vector3 place = one->place.pose.position;
      // Comparing addresses takes each pair once and no container with itself. The distance spares
      // far pairs the costly sampling.
      if (one < other && Distance(place, other->place.pose.position) < 7 && ReachesInto(*one, *other))
        FAIL_CHECK(one->shape, " at=", int(place.x), ",", int(place.z), " stands in another");
    }
}

// A room draws its map without looking at the mode.
void CheckPlacesForAllModes(const MapScene& map) {
  const MapPlaces& places = map.Places();
  for (const int team : {0, 1}) CHECK(map.TeamSpawns(team).size() >= 6);
  CHECK(map.FreeSpawns().size() >= 20);
  std::string letters;
  for (const auto& point : places.points)
    if (!point.spawns.empty()) letters += point.name;
  // Names are joined in the order of the table, so this asks for just these five points with
  // spawns, and in this order.
  CHECK(letters == "ABCDE");
  CHECK(LongestDetour(places) < 2.5f);
  CHECK(LongestWayIn(places) < .75f * (map.Limits().high.x - map.Limits().low.x));
  CHECK(!places.flags.empty());
  for (const auto& flag : places.flags)
    CHECK(std::ranges::count_if(places.flags, [&](const auto& other) {
            // Exactly one flag of the same set must belong to the other team; 1 - team swaps 0 and
            // 1.
            return other.set == flag.set && other.team == 1 - flag.team;
          }) == 1);
  REQUIRE(places.border);
  // Two opposite corners of a square about the border's middle. A start of 500 puts them 200 away
  // along both x and z, and both must lie on the map.
  const Vector3 drop = Vector3{1, 0, 1} * places.border->start * .4f;
  CHECK(
      (map.Limits().Holds(places.border->middle - drop) && map.Limits().Holds(places.border->middle + drop)));
}

// A person holds forward before looking round; bots follow paths.
std::string FaultOfStart(Vector3 place, const MapScene& map) {
  // The map's middle is the origin, so the way inward is the place turned round and laid flat.
  const Vector3 inward = OnPlane(-place, Up);
  // Steps LeastToBorder away from the middle; if that leaves the limits, the start is too near the
  // edge.
  if (!map.Limits().Holds(place - Unit(inward) * LeastToBorder)) return "lies at the border";
  const std::optional<Vector3> way = OpenWay(place, inward);
  return way && Angle(*way, inward) <= MostTurn ? "" : "has no free way ahead";
}

// Returns the first fault found, or an empty text. The first spawn of the map is the start of the
// path search, so the map must have one.
std::string FaultOf(const Spot& spot, const MapScene& map) {
  for (const MapPlaces::Closed& zone : map.Places().closed)
    if (IsOver(zone.area, spot.place) && (spot.team == MapPlaces::Everybody || zone.team != spot.team))
      return "lies in a closed zone";
  if (spot.isSpawn) {
    const auto isThing = [](const Collider& one) { return one.Object().name != "Ground"; };
    // The ball hangs .5 above the ground, so something flatter than that beside a start does not
    // count as touching.
    const auto things = Overlap(spot.place + Up * (RobotRadius + .5f), RobotRadius, {.accepts = isThing});
    if (!things.empty()) return "touches a " + things[0]->Object().name;
    if (Angle(Ground::At(spot.place)->normal, Up) > SteepestStart) return "lies on a slope";
  }
  // Bots need no view or free way ahead, but the checks before and after this hold for them too.
  if (spot.isSpawn && spot.what != "bots")
    if (const std::string fault = FaultOfStart(spot.place, map); !fault.empty()) return fault;
  const std::optional<Vector3> near = Paths::Nearest(spot.place, spot.reach);
  if (!near) return "is off the paths";
  return Paths::Find(map.Places().spawns[0].place, *near).arrives ? "" : "cannot be reached";
}

// Robots are set down on paths, and whoever leaves the field dies of it.
bool LeadsOutOfField(const MapScene& map) {
  constexpr float Beyond = 2, Step = .02f;
  // Takes the field as lying evenly about the origin, so the high corner alone gives all four
  // edges.
  const Vector3 half = map.Limits().high + Vector3{Beyond, 0, Beyond};
  // Walks all four edges at once, from corner to corner. With 100 from the middle to an edge, a
  // step of .02 is 2, as wide as the search around each place.
  for (float along = -1; along <= 1; along += Step)
    for (const Vector2 edge : {Vector2{1, along}, {-1, along}, {along, 1}, {along, -1}}) {
      Vector3 place{edge.x * half.x, 0, edge.y * half.z};
      place.y = Ground::At(place)->height;
      if (Paths::Nearest(place, Beyond / 2)) return true;
    }
  return false;
}

constexpr float Cell = 2;  // a smaller hole holds no robot

int SideOf(const Landscape& map) {
  // One more than the number of steps: a grid of 400 gives 201 cells a side, and cell 100 lies at
  // 0.
  return int(map.grid.size / Cell) + 1;
}

Vector3 PlaceOf(const Landscape& map, int cell) {
  const int side = SideOf(map);
  // Column and row are counted from the middle cell. Spread turns places into cells the opposite
  // way, so the two must change together.
  const Vector3 flat{float(cell % side - side / 2) * Cell, 0, float(cell / side - side / 2) * Cell};
  return flat + Up * map.HeightAt(flat);
}

// The cells of the ground that a robot gets to from the places, or else those from which it gets to a place.
// It rolls down any slope, but climbs only gentle ones.
std::vector<bool> Spread(const MapScene& scene, const Landscape& map, bool isOutward) {
  const int side = SideOf(map);
  const Box limits = scene.Limits();
  // Spread fills the grid from all spots of the map through neighbouring cells. ShareOfTraps needs
  // it in both directions.
  const auto isGentle = [&](Vector3 place) { return Angle(map.NormalAt(place), Up) <= SteepestClimb; };
  const auto leads = [&](Vector3 from, Vector3 to) {
    const float rise = to.y - from.y;
    // Over a cell of 2, 35 degrees allow a rise of about 1.4. One gentle end is enough, so a robot
    // can get over a steep edge but not up a steep face.
    return rise <= 0 ||
           (rise <= Cell * std::tan(SteepestClimb / DegreesPerRadian) && (isGentle(from) || isGentle(to)));
  };
  std::vector<bool> isMet(side * side);
  std::vector<int> open;
  // All spots are starts together. They are not marked as met here; that happens when a neighbour
  // leads to them.
  for (const Spot& spot : SpotsOf(map.places))
    open.push_back((int(spot.place.z / Cell) + side / 2) * side + int(spot.place.x / Cell) + side / 2);
  while (!open.empty()) {
    const int here = open.back();
    open.pop_back();
    for (const int next : {here - 1, here + 1, here - side, here + side}) {
      // Read before the limits are checked, so the limits must lie within the grid, or a cell at
      // its rim would have a neighbour outside it.
      if (isMet[next]) continue;
      const Vector3 a = PlaceOf(map, here), b = PlaceOf(map, next);
      // Inward, the search goes from the goal backwards, so the step to test is the one from the
      // neighbour to here.
      if (!limits.Holds(b) || !(isOutward ? leads(a, b) : leads(b, a))) continue;
      // Marked when it is put on the list, not when taken off, so no cell is added twice by its
      // neighbours and the search ends.
      isMet[next] = true;
      open.push_back(next);
    }
  }
  return isMet;
}

float ShareOfTraps(const MapScene& scene) {
  const Landscape& map = *Ground::Current()->map;
  // A trap is ground that can be reached but has no way back to a spot. One search alone would not
  // show it.
  const std::vector<bool> there = Spread(scene, map, true), back = Spread(scene, map, false);
  float reached = 0, traps = 0;
  for (int i = 0; i < std::ssize(there); i++) {
    reached += there[i];
    // Cells where a robot dies are left out, since nobody is kept there.
    traps += there[i] && !back[i] && IsSafe(map.places, PlaceOf(map, i));
  }
  return traps / reached;
}
}  // namespace

TEST_CASE("Every map has its places, clear of walls and joined by paths, and no pits that keep a robot") {
  TestGame game;
  REQUIRE(Gamemodes::Maps().size() >= 11);
  for (const MapDescription& description : Gamemodes::Maps()) {
    const std::string& name = description.name;
    CAPTURE(name);
    game.Load(name);
    REQUIRE(MapScene::Current());
    const MapScene& map = *MapScene::Current();
    REQUIRE(!map.TeamSpawns(0).empty());
    // Campaign maps need only a team's spawns and two bots; the other maps must serve every mode.
    if (std::ranges::count(Gamemodes::CampaignMaps(), name))
      CHECK(map.Places().bots.size() >= 2);
    else
      CheckPlacesForAllModes(map);
    CheckCoverIsSolid(map);
    CheckContainersStandApart(*Ground::Current()->map);
    for (const Spot& spot : SpotsOf(map.Places()))
      if (const std::string fault = FaultOf(spot, map); !fault.empty()) FAIL_CHECK(spot.Name(), " ", fault);
    CHECK(!LeadsOutOfField(map));
    // Out of 1000 cells that can be reached, fewer than 5 may be traps.
    CHECK(ShareOfTraps(map) < .005f);
  }
}
