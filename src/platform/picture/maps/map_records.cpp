// The look and the places of a map, from their lines.
#include <ranges>

#include "picture/landscape.h"
#include "picture/recipes/own_types.h"
#include "picture/recipes/records.h"

namespace {

// The map's own line, or one that has the language's defaults.
RecipeLine LineOf(const std::vector<RecipeLine>& recipe, const std::string& operation) {
  // The first match counts, so a map's own line wins over one that it takes over.
  for (const RecipeLine& line : recipe)
    if (line.operation == operation) return line;
  return ReadRecipeLines("", operation)[0];
}

MapLook LookOf(const RecipeLine& line) {
  MapLook look;
  const auto colors = [&](const char* key, Vector3* to, size_t count) {
    const auto list = line.List(key);
    // Must match exactly: the three sky colours need nine numbers.
    if (list.size() != count * 3) line.Fail(Text(key, " needs ", count, " colours r,g,b;..."));
    for (size_t i = 0; i < count; i++) to[i] = {list[i * 3], list[i * 3 + 1], list[i * 3 + 2]};
  };
  look.towardsSun = Unit(Own(line.Triple("sunat")));
  colors("sky", look.sky, 3);
  colors("halo", &look.halo, 1);
  colors("sun", &look.sunLight, 1);
  colors("shade", look.shade, 2);
  colors("dust", &look.dust, 1);
  colors("glow", &look.lava, 1);
  // Has to come after the sun's colour is read, since it scales that.
  look.sunLight *= line.Number("power");
  look.haze = line.Number("haze");
  look.hazeThinning = line.Number("thin");
  look.exposure = line.Number("exposure");
  look.clouds = line.Number("clouds");
  look.planet = line.Number("planet");
  look.stars = line.Number("stars");
  return look;
}

void ReadLayer(const RecipeLine& line, TerrainExtraData& data) {
  const std::string name = line.Name();
  // Compares without regard to capitals, as recipes write covers in small letters.
  const auto isIt = [&](GroundCover cover) {
    return std::ranges::equal(NameOf(cover), name, {},
                              [](char letter) { return char(std::tolower(letter)); });
  };
  const std::vector<GroundCover> covers = Enumerators<GroundCover>();
  const auto cover = std::ranges::find_if(covers, isIt);
  // The next line uses the cover found, so this relies on Fail not returning.
  if (cover == covers.end()) line.Fail("is named as a cover: open, cliff, road, pad or flooded");
  // Values go in by position and must keep the order of the layer's fields. The blend is kept
  // above zero.
  data.terrainLayers[size_t(*cover)] = {line.Text("surface"),   line.Number("tile"),
                                        line.Number("bump"),    line.Text("detail"),
                                        line.Number("spread"),  line.Number("height"),
                                        line.Number("lift"),    std::max(line.Number("blend"), .01f),
                                        line.Number("fresnel"), Own(line.Triple("color"))};
}

// One line, or its twin: turned about the map's middle, with sides and letters swapped.
class PlaceReader {
 public:
  PlaceReader(const RecipeLine& line, bool isTwin, Landscape& map) : line(line), isTwin(isTwin), map(map) {}

  // Adds one record for each place in `at`, so a line can set up several. A border is a single
  // record, so the last one read stays.
  void Read() {
    MapPlaces& places = map.places;
    const std::string& kind = line.operation;
    // Comes before the check for `at`, because a ceiling needs no place.
    if (kind == "ceiling") places.ceiling = line.Number("h");
    if (!line.Takes("at")) return;
    for (const Vector3 place : Places("at")) {
      if (kind == "spawn")
        places.spawns.push_back(
            {Team(), line.Whole("group"), place, line.Number("yaw") + (isTwin ? 180 : 0)});
      if (kind == "point") places.points.push_back(Point(place));
      if (kind == "flag") places.flags.push_back({Team(), line.Whole("set"), Area(place)});
      if (kind == "ffa") places.freeSpawns.push_back(place);
      if (kind == "bots") places.bots.push_back({place, line.Text("on"), line.Is("guard")});
      if (kind == "closed")
        places.closed.push_back({Team(), Area(place), line.Names("not"), line.Is("kill"), line.Is("push")});
      if (kind == "kill") places.deadly.push_back({Area(place), line.Number("top")});
      if (kind == "border")
        places.border = {place, line.Number("start"), line.Number("min"), line.Number("seconds")};
    }
  }

 private:
  const RecipeLine& line;
  const bool isTwin;
  Landscape& map;

  std::vector<Vector3> Places(const char* key) const {
    std::vector<Vector3> places;
    for (const vec2 point : line.Points(key)) {
      // Turning by half a circle flips both signs: (10, 5) becomes (-10, -5). The height is read
      // at the turned place, so the two halves need not have equal ground.
      const Vector3 place = Vector3{point.x, 0, point.y} * (isTwin ? -1 : 1);
      places.push_back(place + Up * map.HeightAt(place));
    }
    return places;
  }
  // The twin swaps teams 0 and 1. A line without a team is for everybody, and so is its twin.
  int Team() const { return line.Text("team").empty() ? MapPlaces::Everybody : line.Whole("team") ^ isTwin; }
  MapPlaces::Area Area(Vector3 middle) const { return {middle, Own(line.Pair("size"))}; }
  // The twin swaps A with E and B with D, while C stays C. Targets and spawns go through Places
  // and so are turned as well; without `goto`, the point is its own target.
  MapPlaces::Point Point(Vector3 place) const {
    const char letter = line.Name()[0];
    if (line.Name().size() != 1 || letter < 'A' || letter > 'E') line.Fail("is named A to E");
    const std::vector<Vector3> targets = Places("goto");
    return {std::string(1, static_cast<char>(isTwin ? 'A' + 'E' - letter : letter)),
            place,
            targets.empty() ? place : targets[0],
            line.Number("radius"),
            line.Text("size").empty() ? std::nullopt : std::optional(Area(place)),
            Places("spawns")};
  }
};

}  // namespace

// Needs the finished ground, as places take their heights from it while they are read.
void ReadMapRecords(const std::vector<RecipeLine>& recipe, Landscape& landscape) {
  landscape.look = LookOf(LineOf(recipe, "look"));
  const RecipeLine kinds = LineOf(recipe, "kinds"), map = LineOf(recipe, "map"),
                   patches = LineOf(recipe, "patches");
  // The order of this list sets the order of `kinds`.
  for (const char* cover : {"open", "cliff", "road", "pad", "flooded"})
    landscape.kinds.push_back(kinds.Text(cover));
  // Without `play`, half the map's size is used.
  landscape.places.playable = Own(map.Pair("play", map.Pair("size") / 2.f));
  // A map's own lines come before those that it takes over.
  for (const RecipeLine& line : std::views::reverse(recipe))
    if (line.operation == "layer") ReadLayer(line, landscape.extraData);
  landscape.extraData.noiseTex = patches.Text("surface");
  landscape.extraData.noiseTiles = patches.Number("tile");
  landscape.extraData.noiseAmount = patches.Number("amount");
  for (const RecipeLine& line : recipe) {
    PlaceReader(line, false, landscape).Read();
    // The same line is read a second time, so a twin needs no line of its own.
    if (line.Is("twin")) PlaceReader(line, true, landscape).Read();
  }
  // Twins put points out of order, as A is followed by its E. Points of the same name keep the
  // order of their lines.
  std::ranges::stable_sort(landscape.places.points, {}, &MapPlaces::Point::name);
}
