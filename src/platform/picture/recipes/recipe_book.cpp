/*
 * Sorts recipe lines into maps and a common stock, and checks the names by which they refer to
 * each other. All sources are read before the checks run, so a line may name something from a
 * later file. The stock keeps the order of the files, while `indices` tells where in its list a
 * name stands.
 */
#include "picture/recipes/recipe_book.h"

#include <algorithm>

#include "base/text.h"

static constexpr std::string_view MapFolder = "maps/";
static constexpr const char* StockOperations[] = {"surface", "material", "paint",  "camo",
                                                  "sprite",  "def",      "effect", "ground"};

RecipeBook::RecipeBook(const std::vector<BakeSource>& sources) {
  // Makes an empty list for each, so that All works for an operation no recipe uses, and
  // AddToStock can tell stock from map operations.
  for (const char* operation : StockOperations) stock[operation];
  for (const BakeSource& source : sources) {
    std::vector<RecipeLine> recipe = ReadRecipeLines(source.file, source.text);
    if (source.name.starts_with(MapFolder))
      maps[source.name.substr(MapFolder.size())] = std::move(recipe);
    else
      for (RecipeLine& line : recipe) AddToStock(std::move(line));
  }
  for (const auto& [name, map] : maps) CheckMap(map);
  for (const RecipeLine& shape : All("def")) CheckZones(shape.body);
}

void RecipeBook::AddToStock(RecipeLine line) {
  const auto list = stock.find(line.operation);
  if (list == stock.end()) line.Fail("belongs into a map");
  // The size before adding is the place that the line will get. The operation is part of the key,
  // so a paint and a material may share a name.
  const auto [entry, isNew] = indices.try_emplace(line.operation + " " + line.Name(), list->second.size());
  if (!isNew) {
    const RecipeLine& first = list->second[entry->second];
    line.Fail(Text("'", line.Name(), "' is taken by ", *first.file, ":", first.line));
  }
  list->second.push_back(std::move(line));
}

// Throws std::out_of_range for what is not a stock operation.
const std::vector<RecipeLine>& RecipeBook::All(const std::string& operation) const {
  return stock.at(operation);
}

const RecipeLine& RecipeBook::Find(const RecipeLine& caller, const std::string& operation,
                                   const std::string& name) const {
  const auto found = indices.find(operation + " " + name);
  if (found == indices.end())
    caller.Fail("unknown " + (operation == "def" ? "shape" : operation) + " '" + name + "'");
  return All(operation)[found->second];
}

void RecipeBook::CheckMap(const std::vector<RecipeLine>& map) const {
  for (const RecipeLine& line : map) {
    const std::string& operation = line.operation;
    // Of the stock operations, only `ground` may stand in a map too.
    if (stock.contains(operation) && operation != "ground") line.Fail("does not belong into a map");
    if (line.Gives("paint")) Find(line, "paint", line.Text("paint"));
    if (operation == "put" || operation == "row" || operation == "span") Find(line, "def", line.Name());
    if (operation == "scatter")
      for (const std::string& name : line.Names("what")) Find(line, "def", name);
    // The keys are free here; each value must name a ground.
    if (operation == "kinds")
      for (const auto& [cover, kind] : line.values) Find(line, "ground", kind);
    CheckMap(line.body);
  }
}

void RecipeBook::CheckZones(const std::vector<RecipeLine>& body) const {
  for (const RecipeLine& line : body) {
    if (line.operation == "zone") Find(line, "material", line.Name());
    if (line.Gives("zone")) Find(line, "material", line.Text("zone"));
    CheckZones(line.body);
  }
}

void RecipeBook::AddUsed(const std::vector<RecipeLine>& body, std::vector<const RecipeLine*>& used,
                         int depth) const {
  // Ends the walk when shapes use each other in a circle. Blocks don't count, only uses: 32 within
  // one another pass, the next fails.
  constexpr int Deepest = 32;
  for (const RecipeLine& line : body) {
    AddUsed(line.body, used, depth);
    if (line.operation != "use" && line.operation != "wreck") continue;
    if (depth == Deepest) line.Fail("'" + line.Name() + "' uses itself");
    const RecipeLine& shape = Find(line, "def", line.Name());
    // Listed once, yet walked again below. Skipping known shapes there would hide a circle from
    // the depth check.
    if (!std::ranges::count(used, &shape)) used.push_back(&shape);
    AddUsed(shape.body, used, depth + 1);
  }
}

// The shape itself comes first. The pointers lead into the stock and last as long as the book.
std::vector<const RecipeLine*> RecipeBook::WithAllItUses(const RecipeLine& shape) const {
  std::vector<const RecipeLine*> used{&shape};
  AddUsed(shape.body, used, 0);
  return used;
}
