/*
 * Bakes a recipe into a packed model: the meshes of its three levels, then a description of the
 * whole. BakeModel builds and shades the levels, describes the near one, gives all levels one list
 * of materials and packs them. If some triangles move, it packs a second model from the same
 * levels without them, under the name in fixedPart. ModelIngredients is separate: it gathers the
 * text of the recipe and of what it uses, with those traits of materials that bear on the shape.
 */
#include "picture/shapes/bake_model.h"

#include <map>
#include <unordered_map>

#include "picture/model.h"
#include "picture/recipes/own_types.h"
#include "picture/shapes/builder.h"
#include "picture/shapes/model_layout.h"
#include "picture/shapes/shade.h"

// Solves for the directions in which u and v grow across the triangle, then makes the first
// perpendicular to the corner's normal. The fourth number tells whether v runs along cross(normal,
// tangent) or against it, as it does where the picture is mirrored.
static void PlaceTangent(const ShapeTriangle& triangle, int corner, MeshVertex& vertex) {
  const vec3 a = triangle.corner[1] - triangle.corner[0], b = triangle.corner[2] - triangle.corner[0];
  const vec2 ua = triangle.uv[1] - triangle.uv[0], ub = triangle.uv[2] - triangle.uv[0];
  const float area = ua.x * ub.y - ub.x * ua.y;
  // Without an area in the picture there is nothing to divide by, so fixed axes stand in.
  const bool isFlat = std::fabs(area) < 1e-9f;
  const vec3 alongU = isFlat ? vec3(1, 0, 0) : (a * ub.y - b * ua.y) / area;
  const vec3 alongV = isFlat ? vec3(0, 1, 0) : (b * ua.x - a * ub.x) / area;
  const vec3 normal = triangle.normal[corner];
  vec3 tangent = alongU - normal * dot(normal, alongU);
  // If u grows along the normal nothing is left of it, and some direction across the normal has to
  // do.
  tangent = length(tangent) > 1e-6f ? normalize(tangent) : normalize(cross(normal, vec3(.3f, .9f, .2f)));
  for (int i = 0; i < 3; i++) vertex.tangent[i] = int8_t(tangent[i] * 127);
  vertex.tangent[3] = dot(cross(normal, tangent), alongV) < 0 ? -127 : 127;
}

// Corners that differ by less than one can see become one vertex.
static std::string KeyOf(const MeshVertex& vertex) {
  // Values are cut to steps, here of 1/4000: .10001 and .1002 both give 400, .1003 gives 401. Two
  // places on either side of a step stay apart however close they are. Material, edge, cell and
  // the tangent's sign must match exactly, or a merged corner would take on the wrong one.
  const ivec3 place = ivec3(AsVec(vertex.place) * 4000.f), normal = ivec3(AsVec(vertex.normal) * 100.f);
  const ivec2 uv = ivec2(AsVec(vertex.uv) * 500.f);
  std::string text;
  auto add = [&](int value) { text.append(reinterpret_cast<const char*>(&value), sizeof value); };
  for (int value : {place.x, place.y, place.z, normal.x, normal.y, normal.z, uv.x, uv.y, int(vertex.material),
                    int(vertex.edge), int(vertex.cell), vertex.light / 4, vertex.tangent[0] / 16,
                    vertex.tangent[1] / 16, vertex.tangent[2] / 16, int(vertex.tangent[3])})
    add(value);
  return text;
}

static void PutMesh(const ShapeTriangles& triangles, ParcelWriter& parcel) {
  std::vector<MeshVertex> vertices;
  std::vector<uint32_t> indices;
  std::unordered_map<std::string, uint32_t> known;
  for (auto& triangle : triangles)
    for (int k = 0; k < 3; k++) {
      MeshVertex vertex{Own(triangle.corner[k]),
                        Own(triangle.normal[k]),
                        Own(triangle.uv[k]),
                        {},
                        triangle.material,
                        ToByte(triangle.light[k]),
                        uint8_t(triangle.edge ? 255 : 0),
                        triangle.cell};
      // Before KeyOf, since the tangent is part of the key.
      PlaceTangent(triangle, k, vertex);
      // A new vertex gets the count before it is added as its number. Two triangles that share two
      // matching corners thus make four vertices and six indices.
      auto [found, isNew] = known.try_emplace(KeyOf(vertex), uint32_t(vertices.size()));
      if (isNew) vertices.push_back(vertex);
      indices.push_back(found->second);
    }
  parcel.Put(vertices);
  parcel.Put(indices);
}

using Levels = std::array<BuiltShape, DetailCount>;

// The model is a copy, so the bounds grown here don't reach the caller, and a second packing
// measures just the triangles that are left. Meshes come before the description, and a reader must
// take them in that order.
static std::string Packed(const Levels& levels, Model model) {
  ParcelWriter parcel;
  for (const BuiltShape& level : levels) PutMesh(level.triangles, parcel);
  for (auto& triangle : levels[NearDetail].triangles)
    for (const vec3 corner : triangle.corner) model.bounds.Grow(Own(corner));
  PutInto put{parcel};
  ExchangeModel(put, model);
  return std::move(parcel.bytes);
}

// Levels meet materials in different orders.
static std::vector<std::string> ShareMaterials(Levels& levels) {
  // If one level has steel, glass and the next glass, steel, the second gets the numbers 1, 0 and
  // its triangles are renumbered. The levels' own lists stay as they were, so afterwards a
  // triangle's number belongs to the shared list. Numbers are bytes, which limits that list to 256
  // names.
  std::vector<std::string> materials;
  for (BuiltShape& level : levels) {
    std::vector<uint8_t> numbers;
    for (auto& name : level.materials) {
      const auto found = std::ranges::find(materials, name);
      numbers.push_back(uint8_t(found - materials.begin()));
      if (found == materials.end()) materials.push_back(name);
    }
    for (auto& triangle : level.triangles) triangle.material = numbers[triangle.material];
  }
  return materials;
}

// Finds the ground with the largest area, adding up materials that share one: 2 and 2 of one beat
// 3 of another. The cross product is twice the area, which makes no difference to the comparison.
// A shape without triangles has no ground.
static std::string GroundOf(const RecipeBook& book, const RecipeLine& recipe, const BuiltShape& shape) {
  std::vector<std::string> grounds;
  for (const std::string& name : shape.materials)
    grounds.push_back(book.Find(recipe, "material", name).Text("ground"));
  std::map<std::string, float> areas;
  for (const ShapeTriangle& one : shape.triangles)
    areas[grounds[one.material]] +=
        length(cross(one.corner[1] - one.corner[0], one.corner[2] - one.corner[0]));
  const auto largest = std::ranges::max_element(areas, {}, [](const auto& one) { return one.second; });
  return largest == areas.end() ? "" : largest->first;
}

static Model Described(const RecipeLine& recipe, const BuiltShape& shape) {
  Model model;
  const bool hasPieces = std::ranges::any_of(shape.triangles, &ShapeTriangle::moves);
  // BakeModel compares this with the recipe's name to learn whether a second model is needed.
  model.fixedPart = recipe.Name() + (hasPieces ? FixedPartEnding : "");
  model.mount = recipe.Text("place");
  model.isWreck = shape.isWreck;
  model.touchesGround = !recipe.Is("nocontact") && !recipe.Is("noground");
  for (auto& one : shape.anchors) model.anchors.push_back({one.name, one.under, Own(one.pose), one.piece});
  for (auto& one : shape.pieces) model.pieces.push_back({one.model, one.anchor, Own(one.pose), one.parent});
  return model;
}

// The grain grows until the shape keeps to its budget.
static BuiltShape BuildLevel(const RecipeBook& book, const RecipeLine& recipe, Detail level) {
  constexpr float Growth = 1.1f, MostGrowth = 4;
  if (!recipe.Is("lean")) return BuildShape(book, recipe, level, 0);
  // A budget of 0 is no limit, so the first try is taken. Otherwise the grain grows by a tenth up
  // to less than four times its start, which is fifteen tries at most.
  const size_t budget = size_t(recipe.Triple("budget")[level]);
  for (float grain = Grains[level]; grain < Grains[level] * MostGrowth; grain *= Growth) {
    BuiltShape shape = BuildShape(book, recipe, level, grain);
    // From near by one looks into the tears of a wreck.
    if (shape.isWreck && level == NearDetail) return BuildShape(book, recipe, level, 0);
    TrimShape(book, recipe, grain, shape);
    if (!budget || shape.triangles.size() <= budget) return shape;
  }
  recipe.Fail("nothing is left of its looks within this budget");
}

static ShadeOptions ShadeFor(const RecipeLine& recipe, bool isNear, bool splitsEdges) {
  return {recipe.Number("ao"), !recipe.Is("noground"), isNear ? 48 : 24,
          splitsEdges ? recipe.Number("edge") : 0};
}

void BakeModel(const RecipeBook& book, const RecipeLine& recipe, Pack& result) {
  Levels levels;
  for (const Detail level : {NearDetail, MiddleDetail, FarDetail}) {
    const bool isNear = level == NearDetail;
    levels[level] = BuildLevel(book, recipe, level);
    const auto addShade = recipe.Is("lean") ? AddShade : AddBroadShade;
    addShade(levels[level].triangles, ShadeFor(recipe, isNear, isNear));
  }
  Model model = Described(recipe, levels[NearDetail]);
  // Before ShareMaterials, because GroundOf looks the triangles' numbers up in the level's own
  // list.
  model.ground = GroundOf(book, recipe, levels[NearDetail]);
  model.materials = ShareMaterials(levels);
  result.Add(ModelFolder + recipe.Name(), Packed(levels, model));
  if (model.fixedPart == recipe.Name()) return;
  for (const Detail level : {NearDetail, MiddleDetail, FarDetail}) {
    // The shared materials are kept whole, so the numbers in the remaining triangles still fit.
    std::erase_if(levels[level].triangles, [](auto& triangle) { return triangle.moves; });
    // Shade is worked out again from what is left, this time without splitting edges.
    if (recipe.Is("sheds")) AddShade(levels[level].triangles, ShadeFor(recipe, level == NearDetail, false));
  }
  model.pieces.clear();
  // An anchor with a piece refers to the list that was just emptied.
  std::erase_if(model.anchors, [](const ModelAnchor& anchor) { return anchor.piece >= 0; });
  result.Add(ModelFolder + model.fixedPart, Packed(levels, model));
}

// Of its materials, only these traits change a shape.
static void AddZoneTraits(const RecipeBook& book, const RecipeLine& line, std::string& text) {
  // A line names its zone itself or through a value; one that does neither adds nothing, but the
  // lines within it are still searched.
  const std::string zone = line.operation == "zone" ? line.Name()
                           : line.Gives("zone")     ? line.Text("zone")
                                                    : "";
  if (!zone.empty()) {
    const RecipeLine& material = book.Find(line, "material", zone);
    const MaterialTraits traits = TraitsOf(material);
    // Three digits in a fixed order: see-through, without glow and not going out in a wreck is
    // 100.
    for (const bool trait : {traits.isSeeThrough, traits.glows, GoesOutInWreck(material)})
      text += trait ? '1' : '0';
  }
  for (const RecipeLine& inner : line.body) AddZoneTraits(book, inner, text);
}

std::string ModelIngredients(const RecipeBook& book, const RecipeLine& recipe) {
  std::string text, traits;
  for (const RecipeLine* shape : book.WithAllItUses(recipe)) {
    text += shape->Ingredients();
    AddZoneTraits(book, *shape, traits);
  }
  // The traits count just for lean recipes and wrecks; for others a change of them leaves the text
  // as it was.
  return recipe.Is("lean") || text.find("\nwreck ") != std::string::npos ? text + traits : text;
}
