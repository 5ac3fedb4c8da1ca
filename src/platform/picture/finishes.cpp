#include "picture/finishes.h"

#include <algorithm>

#include "base/content.h"
#include "base/log.h"
#include "picture/recipes/own_types.h"
#include "picture/recipes/records.h"

static ShapeMaterial MaterialOf(const RecipeLine& line, const Finishes& finishes) {
  const int surface = Finishes::IndexIn(finishes.surfaces, line.Text("surface"));
  if (surface < 0) line.Fail("unknown surface '" + line.Text("surface") + "'");
  if (finishes.materials.size() == Finishes::MostMaterials) line.Fail("there is no room for more materials");
  return {.name = line.Name(),
          .color = Own(line.Triple("color")),
          .surface = surface,
          .tile = line.Number("tile"),
          .normal = line.Number("normal"),
          .rough = line.Number("rough"),
          .metal = line.Number("metal"),
          .glow = line.Number("glow"),
          .wear = line.Number("wear"),
          .dust = line.Number("dust"),
          .tint = line.Number("tint"),
          .sheen = line.Number("sheen"),
          .cover = line.Number("cover"),
          .flare = line.Number("flare"),
          .turf = line.Number("turf")};
}

static CamoCoat CamoOf(const RecipeLine& line, const Finishes& finishes) {
  return {.name = line.Name(),
          .picture = Finishes::IndexIn(finishes.camoPictures, line.Name()),
          .tiles = 1 / line.Number("tile"),
          .roughness = line.Number("rough"),
          .metal = line.Number("metal"),
          .second = line.Number("second"),
          .light = Own(line.Triple("light")),
          .sheenColor = Own(line.Triple("edge")),
          .movement = CamoCoat::Movement(line.OneOf("move", {"", "run", "drift", "cycle", "open"}))};
}

void ReadFinishes(const std::vector<RecipeLine>& recipe, Finishes& finishes) {
  for (const RecipeLine& line : recipe) {
    if (line.operation == "surface") finishes.surfaces.push_back({line.Name(), SurfaceSize});
    if (line.operation == "sprite") finishes.sprites.push_back({line.Name(), SpriteSize});
    if (line.operation == "camo" && !line.Is("paint"))
      finishes.camoPictures.push_back({line.Name(), CamoSize});
  }
  const auto isWorn = [&](const TilePicture& picture) {
    return std::ranges::any_of(recipe, [&](const RecipeLine& line) {
      return line.operation == "surface" && line.Name() == picture.name && line.Is("worn");
    });
  };
  const auto others = std::ranges::stable_partition(finishes.surfaces, isWorn);
  finishes.wornSurfaces = finishes.surfaces.size() - others.size();
  // Shaders look for marks in the first layer, whichever file comes first.
  std::ranges::stable_partition(finishes.surfaces,
                                [](const TilePicture& one) { return one.name == "digits"; });
  for (const RecipeLine& line : recipe) {
    if (line.operation == "material") finishes.materials.push_back(MaterialOf(line, finishes));
    if (line.operation == "camo") finishes.camos.push_back(CamoOf(line, finishes));
    if (line.operation == "paint")
      finishes.paints.push_back({line.Name(), Own(line.Triple("main")), Own(line.Triple("second")),
                                 Own(line.Triple("accent")), Own(line.Triple("mark"))});
  }
}

RobotPaint Finishes::PaintOf(const Coat& coat) const {
  static const RobotPaint grey{"", {.5f, .5f, .5f}, {.3f, .3f, .3f}, {.1f, .1f, .1f}, {.8f, .8f, .8f}};
  const int number = IndexIn(paints, coat.paint);
  if (number < 0) Log::WarnOnce("there is no paint ", coat.paint);
  RobotPaint paint = number < 0 ? grey : paints[size_t(number)];
  if (coat.color) paint.main = {coat.color->r, coat.color->g, coat.color->b};
  return paint;
}

static void FindCopies(const std::string& folder, std::vector<TilePicture>& pictures) {
  for (TilePicture& picture : pictures) {
    std::string_view bytes = Content::All().Find(folder + picture.name).value_or("");
    for (size_t side = picture.size; side && side * side * 4 <= bytes.size(); side /= 2) {
      picture.copies.emplace_back(reinterpret_cast<const std::uint8_t*>(bytes.data()), side * side * 4);
      bytes.remove_prefix(side * side * 4);
    }
  }
}

Asset<Finishes> Finishes::Load(const std::string& name) {
  const auto finishes = std::make_shared<Finishes>();
  ReadFinishes(ReadRecipeLines(name, Content::All().Find(name).value_or("")), *finishes);
  FindCopies("surfaces/", finishes->surfaces);
  FindCopies("camos/", finishes->camoPictures);
  FindCopies("sprites/", finishes->sprites);
  return finishes;
}
