/*
 * Turns a map's nested recipe into one list of lines in the map's own frame. Unfold dissolves the
 * groups and hands frame and twin down to their lines. Flattened then puts the flat lines of
 * another map in place of each use line, except those that IsTakenOver refuses. A used map goes
 * through the same steps first, so its own uses are already resolved.
 */
#include "picture/maps/flat_map.h"

#include <set>

#include "base/text.h"

namespace {

struct Frame {
  vec2 origin{0};
  float yaw = 0;
  bool twin = false;
  vec2 Place(vec2 point) const { return origin + Rotated(point, radians(yaw)); }
};

std::string Short(float number) {
  return Fixed(number, 2);
}

// Noise follows from what a line says, never from its number: else adding a line would reshape the map.
int SeedFromText(const RecipeLine& statement) {
  // Only the first nine characters of each value count, so a change further along a list of points
  // keeps the noise. Equal texts share a seed, which lies between 1 and 9973.
  std::string text = statement.operation;
  for (const char* key : {"at", "pts"})
    if (auto value = statement.Find(key)) text += value->substr(0, 9);
  unsigned hash = 2166136261u;
  for (unsigned char letter : text) hash = (hash ^ letter) * 16777619u;
  return int(1 + hash % 9973);
}

void MoveInto(const Frame& frame, RecipeLine& statement) {
  // A put without a place stands at the origin of its group, and has to say so before it can be
  // moved.
  if (statement.operation == "put" && !statement.Gives("at")) statement.Set("at", "0,0");
  for (const char* key : {"at", "pts", "spawns"}) {
    if (!statement.Gives(key)) continue;
    std::string moved;
    for (auto& point : statement.Points(key)) {
      const vec2 place = frame.Place(point);
      moved += (moved.empty() ? "" : ";") + Short(place.x) + "," + Short(place.y);
    }
    statement.Set(key, moved);
  }
  // The two angles run in opposite directions: a frame turned by 90 makes yaw 10 into 100, but rot
  // 10 into -80.
  if (statement.Takes("yaw")) statement.Set("yaw", Short(statement.Number("yaw") + frame.yaw));
  if (statement.Takes("rot")) statement.Set("rot", Short(statement.Number("rot") - frame.yaw));
}

void Unfold(const std::vector<RecipeLine>& recipe, const Frame& frame, std::vector<RecipeLine>& flat) {
  for (RecipeLine statement : recipe) {
    const bool twin = frame.twin || statement.Is("twin");
    if (statement.operation == "group") {
      // Frames add up: without any turn, a group at 5,0 inside one at 10,0 has its origin at 15,0.
      Unfold(statement.body, {frame.Place(statement.Pair("at")), frame.yaw + statement.Number("yaw"), twin},
             flat);
      continue;
    }
    // Taken before the move, so that a group keeps its noise wherever it is laid.
    statement.seed = SeedFromText(statement);
    if (frame.yaw != 0 || frame.origin != vec2(0)) MoveInto(frame, statement);
    if (twin && !statement.Is("twin")) statement.words.push_back("twin");
    flat.push_back(std::move(statement));
  }
}

bool IsPlace(const RecipeLine& line) {
  static const std::set<std::string> places = {"spawn",  "point", "ffa",    "flag",   "bots",
                                               "closed", "kill",  "border", "ceiling"};
  return places.contains(line.operation);
}

// A level takes over ground and things, not places; its own look goes first.
bool IsTakenOver(const RecipeLine& line, const std::vector<RecipeLine>& own) {
  // Of these the used map's line drops out as soon as the level has one of its own; other lines of
  // ground and things add up.
  static const std::set<std::string> single = {"look", "ground", "map", "kinds", "patches"};
  return !IsPlace(line) && !(single.contains(line.operation) &&
                             std::ranges::count(own, line.operation, &RecipeLine::operation));
}

std::vector<RecipeLine> Flattened(const RecipeBook& book, const std::vector<RecipeLine>& map, size_t depth) {
  std::vector<RecipeLine> own, all;
  Unfold(map, {}, own);
  for (auto& statement : own) {
    if (statement.operation != "use") {
      all.push_back(statement);
      continue;
    }
    const auto used = book.maps.find(statement.Name());
    if (used == book.maps.end()) statement.Fail("unknown map '" + statement.Name() + "'");
    // A chain of uses longer than the number of maps must have met one of them twice, and would
    // never end.
    if (depth > book.maps.size()) statement.Fail("'" + statement.Name() + "' stands on itself");
    for (auto& other : Flattened(book, used->second, depth + 1))
      if (IsTakenOver(other, own)) all.push_back(other);
  }
  return all;
}

}  // namespace

std::vector<RecipeLine> FlatMap(const RecipeBook& book, const std::string& name) {
  return Flattened(book, book.maps.at(name), 0);
}

bool IsMapRecord(const RecipeLine& line) {
  static const std::set<std::string> looks{"look", "kinds", "layer", "patches"};
  return IsPlace(line) || looks.contains(line.operation);
}
