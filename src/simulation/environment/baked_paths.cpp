// Bakes the ways over each map: whoever waits for a match shouldn't wait for them too.
#include <set>

#include "base/bake.h"
#include "base/content.h"
#include "objects/scene_build.h"
#include "objects/template.h"
#include "physics/paths.h"
#include "picture/ground.h"

namespace {

// All that may stand in the way.
std::string IngredientsOf(const std::string& scene, const std::string& map) {
  // A set drops duplicates and keeps the names sorted, so the same ingredients give the same text
  // in whatever order they were found.
  std::set<std::string, std::less<>> entries{scene, "maps/" + map, "templates/Map"};
  for (const std::string_view prop : Content::All().NamesIn("templates/props")) entries.emplace(prop);
  if (const auto landscape = Assets::Find<Landscape>(map))
    for (const MapThing& thing : landscape->things) entries.insert("models/" + thing.shape);
  std::string ingredients;
  // Each line pairs a name with the hash of its content, so a changed entry changes the text. An
  // entry that isn't found counts as empty.
  for (const std::string& entry : entries)
    ingredients +=
        Text(entry, ' ', std::hash<std::string_view>()(Content::All().Find(entry).value_or("")), '\n');
  return ingredients;
}

void LayPaths(const SceneRecipe& recipe, const std::string& name, Pack& result) {
  SceneBuild scene(recipe, Scenes::Active());
  while (!scene.Continue()) continue;
  // The scene must be built to its end before the paths are kept, and is cleared afterwards so
  // that the next map doesn't start among its objects.
  Paths::Keep(name, result);
  Scenes::Clear();
}

std::vector<BakeJob> PlanPaths() {
  std::vector<BakeJob> jobs;
  for (const std::string_view entry : Content::All().NamesIn("scenes")) {
    // "scenes/Arena" gives "Arena"; a name without a slash stays whole.
    const std::string scene(entry), name = scene.substr(scene.find('/') + 1);
    SceneRecipe recipe;
    Content::Read(scene, recipe);
    const auto map = std::ranges::find_if(
        recipe.objects, [](ObjectRecipe& object) { return object.ComponentAt("MapScene") != nullptr; });
    // A scene without a MapScene gets no job.
    if (map == recipe.objects.end()) continue;
    const std::string ground = map->ComponentAt("Ground")->fields["map"].AsText();
    // The map's object and those before it stay. This shortens only the local recipe, which the
    // job then copies along with the name, as both are gone after this round of the loop.
    recipe.objects.erase(map + 1, recipe.objects.end());  // the rest comes after the paths
    jobs.push_back(
        {IngredientsOf(scene, ground),
         {"platform/physics", "platform/picture/maps", "platform/picture/recipes", "simulation/environment"},
         [recipe, name](Pack& result) { LayPaths(recipe, name, result); }});
  }
  return jobs;
}

// The constant is there for its initialiser, which enters the plan with the Baker.
const bool pathsAreEntered = Baker::EnterLast(PlanPaths);

}  // namespace
