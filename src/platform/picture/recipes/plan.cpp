// Cuts the baking of all *.recipe files into jobs. Each
// names only the lines and the code that shape its result.
#include <set>

#include "base/digest.h"
#include "base/parcel.h"
#include "base/text.h"
#include "picture/effects/effect_book.h"
#include "picture/finishes.h"
#include "picture/landscape.h"
#include "picture/maps/bake_ground.h"
#include "picture/maps/flat_map.h"
#include "picture/recipes/records.h"
#include "picture/shapes/bake_model.h"
#include "picture/surfaces/tiles.h"

namespace {

// Adds the files that reading and reckoning rest on to a job's own.
std::vector<std::string> CodeOf(std::vector<std::string> files) {
  for (const char* shared : {"statement.cpp", "operations.cpp", "maths.h", "noise.cpp", "exact.cpp"})
    files.push_back(Text("recipes/", shared));
  for (std::string& file : files) file = "platform/picture/" + file;
  return files;
}

// Lives only while the jobs are listed, so what a job needs later it must copy or, like the book,
// share.
class Planner {
 public:
  explicit Planner(const std::vector<BakeSource>& sources) : book(std::make_shared<RecipeBook>(sources)) {
    // The longest jobs first, so that no core is left with one at the end.
    for (const auto& [name, recipe] : book->maps) AddMap(name);
    AddTiles();
    for (const RecipeLine& shape : book->All("def")) AddShape(shape);
    AddFinishesAndEffects();
  }

  std::vector<BakeJob> jobs;

 private:
  const std::shared_ptr<const RecipeBook> book;
  // Entries that have a job already, so that maps with the same ground bake it once.
  std::set<std::string> grounds;

  void AddAsItIs(const std::string& name, const std::string& bytes) {
    // Name and bytes are all that shapes this result, so no code is listed.
    jobs.push_back({name + "\n" + bytes, {}, [name, bytes](Pack& result) { result.Add(name, bytes); }});
  }

  // Splits a map into the lines that form its ground and the records that go into the pack as
  // text. The ground is stored under the digest of its ingredients, and the map's own entry only
  // refers to it.
  void AddMap(const std::string& name) {
    std::vector<RecipeLine> forming, records;
    for (const RecipeLine& line : FlatMap(*book, name)) {
      if (!IsMapRecord(line)) forming.push_back(line);
      // The map line goes both ways, as ground and records both need it.
      if (IsMapRecord(line) || line.operation == "map") records.push_back(line);
    }
    // Read only so that a mistake throws now; the result is dropped.
    Landscape checked;
    ReadMapRecords(records, checked);

    const std::string ingredients = GroundIngredients(forming), entry = "grounds/" + Sha256(ingredients);
    ParcelWriter head;
    // Ground entry first, then the records: a reader must take them in this order.
    head.Put(entry);
    head.Put(TextOf(records));
    AddAsItIs("maps/" + name, head.bytes);
    // Another map has the same ground and has already added its job. This one needed just its own
    // head.
    if (!grounds.insert(entry).second) return;
    jobs.push_back({ingredients,
                    CodeOf({"maps/bake_ground.cpp", "maps/baked_ground.h", "maps/terrain.h",
                            "maps/terrain.cpp", "maps/landforms.cpp", "maps/things.cpp",
                            "maps/ground_picture.cpp", "maps/splat_pictures.cpp", "maps/spline_system.cpp",
                            "maps/far_land.cpp", "recipes/own_types.h"}),
                    [forming, entry](Pack& result) { BakeGround(forming, entry, result); }});
  }

  // The places that a level plays on don't form its ground, so it may share that with another map.
  static std::string GroundIngredients(const std::vector<RecipeLine>& forming) {
    // Of the map line only size, cell and textures count, so its other keys can change without a
    // new ground. The seed is put in by hand, because the text of a line leaves it out.
    std::string extent, rest;
    for (const RecipeLine& line : forming)
      if (line.operation == "map")
        extent = Text(line.Number("size"), ' ', line.Number("cell"), ' ', line.Text("textures"), '\n');
      else
        rest += Text(line.seed, ' ', line.Ingredients());
    return extent + rest;
  }

  using Drawing = std::vector<std::uint8_t> (*)(const RecipeLine&);
  void AddTile(const std::string& folder, const RecipeLine& recipe, Drawing draw,
               std::vector<std::string> code) {
    code.insert(code.end(), {"surfaces/tiles.cpp", "surfaces/tile_sizes.h"});
    // Captures by value, so the job owns a copy of the recipe.
    jobs.push_back({recipe.Ingredients(), CodeOf(code), [=](Pack& result) {
                      result.Add(folder + recipe.Name(), WithSmallerCopies(draw(recipe)));
                    }});
  }

  void AddTiles() {
    for (const RecipeLine& surface : book->All("surface"))
      AddTile("surfaces/", surface, DrawSurface, {"surfaces/surface.cpp"});
    // A camo flagged `paint` gets no picture here, but still goes into the finishes below.
    for (const RecipeLine& camo : book->All("camo"))
      if (!camo.Is("paint")) AddTile("camos/", camo, DrawCamo, {"surfaces/camo.cpp", "surfaces/stamp.cpp"});
    for (const RecipeLine& sprite : book->All("sprite"))
      AddTile("sprites/", sprite, DrawSprite, {"surfaces/sprite.cpp"});
  }

  void AddShape(const RecipeLine& shape) {
    // `shape` is held by reference and lies in the book, which the job keeps alive by sharing it.
    jobs.push_back({ModelIngredients(*book, shape), CodeOf({"shapes", "recipes/own_types.h"}),
                    [recipes = book, &shape](Pack& result) { BakeModel(*recipes, shape, result); }});
  }

  // Copies, so the caller may change them without touching the book. They come in the order of the
  // operations given, then of the files.
  std::vector<RecipeLine> Gather(std::initializer_list<const char*> operations) const {
    std::vector<RecipeLine> lines;
    for (const char* operation : operations)
      lines.insert(lines.end(), book->All(operation).begin(), book->All(operation).end());
    return lines;
  }

  void AddFinishesAndEffects() {
    std::vector<RecipeLine> finishLines = Gather({"surface", "sprite", "camo", "material", "paint"});
    // The blocks have done their work in the jobs for tiles, which read the book's own lines; here
    // only the heads are wanted.
    for (RecipeLine& line : finishLines) line.body.clear();
    Finishes finishes;
    ReadFinishes(finishLines, finishes);
    AddAsItIs("finishes", TextOf(finishLines));

    const std::vector<RecipeLine> effectLines = Gather({"ground", "effect"});
    // Checked against the finishes, which must therefore be read first. As with the maps, only the
    // text is packed.
    const EffectBook checked(effectLines, finishes);
    AddAsItIs("effects", TextOf(effectLines));
  }
};

// Initialising this constant is what enters the planner for .recipe files; nothing has to read it.
const bool recipesAreEntered =
    Baker::Enter({{".recipe"}, [](const std::vector<BakeSource>& sources) { return Planner(sources).jobs; }});

}  // namespace
