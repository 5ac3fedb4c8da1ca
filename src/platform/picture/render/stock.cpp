/*
 * Turns models, paints and materials into what the card draws with. The constructor uploads the
 * surfaces and the table of materials; ShapeOf keeps one CardShape for each model, whose levels
 * are built on first use, and DressOf works out the values of a coat. Materials go by their index
 * in finishes: in the corners, in the table and in the choice between solid and filmy triangles.
 */
#include "picture/render/stock.h"

#include "base/clock.h"
#include "base/log.h"
#include "picture/gl/textures.h"
#include "picture/render/units.h"

namespace {
constexpr float BurnOfWrecks = .8f;
constexpr float SharperCopies = -.6f;  // for ground that is seen at a slant

GlBuffer TableOf(const std::vector<ShapeMaterial>& materials) {
  std::vector<std::array<vec4, 4>> table;
  for (const ShapeMaterial& one : materials)
    table.push_back({vec4(AsVec(one.color), one.rough), vec4(one.surface, one.tile, one.normal, one.tint),
                     vec4(one.metal, one.glow, one.wear, one.dust),
                     vec4(one.sheen, one.cover, one.flare, 0)});
  // Filled up with zeros to a fixed length, since a uniform buffer must be no smaller than the
  // block that reads it.
  table.resize(Finishes::MostMaterials);
  return MakeBufferOf(table);
}

template <class Entry>
const Entry* Named(const std::vector<Entry>& list, const std::string& name, const char* kind) {
  const int index = Finishes::IndexIn(list, name);
  if (index < 0) Log::WarnOnce("there is no ", kind, " ", name);
  return index < 0 ? nullptr : &list[index];
}
}  // namespace

const CardLevel& CardShape::Level(Detail detail) {
  CardLevel& level = levels[detail];
  if (level.array) return level;
  const ModelMesh& mesh = model->levels[detail];
  std::vector<std::uint8_t> numbers;
  for (const std::string& name : model->materials)
    numbers.push_back(std::uint8_t(std::max(0, Finishes::IndexIn(finishes.materials, name))));
  std::vector<MeshVertex> vertices(mesh.vertices.begin(), mesh.vertices.end());
  // From the model's own count to that of finishes: if the name of its material 1 stands at 7
  // there, 1 becomes 7. An unknown name becomes 0. The partition below looks materials up by the
  // new number, so this has to come first.
  for (MeshVertex& vertex : vertices) vertex.material = numbers[vertex.material];

  // All corners of a triangle are of one material, so triangles stay whole.
  std::vector<std::uint32_t> indices(mesh.indices.begin(), mesh.indices.end());
  // What comes back is the range that failed the test, here a cover below 1, and it lies at the
  // end. With 60 such indices among 300, filmy is 60 and the first 240 are solid.
  level.filmy = std::ranges::stable_partition(indices, [&](std::uint32_t index) {
                  return finishes.materials[vertices[index].material].cover >= 1;
                }).size();
  level.solid = indices.size() - level.filmy;
  level.vertices = MakeBufferOf(vertices);
  level.indices = MakeBufferOf(indices);
  level.array = MakeVertexArray(level.vertices, sizeof(MeshVertex),
                                {{3, GL_FLOAT, offsetof(MeshVertex, place)},
                                 {3, GL_FLOAT, offsetof(MeshVertex, normal)},
                                 {2, GL_FLOAT, offsetof(MeshVertex, uv)},
                                 {4, GL_BYTE, offsetof(MeshVertex, tangent), Attribute::AsShare},
                                 {4, GL_UNSIGNED_BYTE, offsetof(MeshVertex, material), Attribute::AsWhole}},
                                level.indices);
  return level;
}

Stock::Stock()
    : finishes(Finishes::All()),
      surfaces(MakeLayers(finishes->surfaces)),
      materials(TableOf(finishes->materials)),
      sootLayer(LayerOf("soot")) {
  glTextureParameterf(surfaces, GL_TEXTURE_LOD_BIAS, SharperCopies);
}

CardShape& Stock::ShapeOf(const Asset<Model>& model) {
  return shapes.try_emplace(model.get(), model, *finishes).first->second;
}

const CamoCoat* Stock::CamoNamed(const std::string& name) {
  const CamoCoat* camo = name.empty() ? nullptr : Named(finishes->camos, name, "camo");
  // The pictures are made when a known camo is first asked for; until then there are none to bind.
  if (camo && !camos) camos = MakeLayers(finishes->camoPictures);
  return camo;
}

Dress Stock::DressOf(const Coat& coat, const Model& model, float footHeight, float hazeShare) {
  static const RobotPaint grey{"", {.5f, .5f, .5f}, {.3f, .3f, .3f}, {.1f, .1f, .1f}, {.8f, .8f, .8f}};
  static const CamoCoat none{.picture = -1};
  const RobotPaint* named = Named(finishes->paints, coat.paint, "paint");
  const CamoCoat* worn = CamoNamed(coat.camo);
  const RobotPaint& paint = named ? *named : grey;
  const CamoCoat& camo = worn ? *worn : none;
  // Keeps the fraction of a turn: 10 seconds at a speed of .25 are 2.5 turns, which leaves .5.
  const float turns = std::fmod(Clock::Now() * coat.camoSpeed, 1.f);
  // A wreck is burnt by .8 at least: .3 becomes .8, and .9 stays.
  const float burn = std::max(coat.burn, model.isWreck ? BurnOfWrecks : 0);
  return {.paint = {coat.color ? AsVec(*coat.color) : vec4(AsVec(paint.main), 1),
                    vec4(AsVec(paint.second), coat.flare), vec4(AsVec(paint.accent), 1),
                    vec4(AsVec(paint.mark), hazeShare)},
          .layers = {vec4(camo.picture, camo.tiles, camo.roughness, camo.metal),
                     vec4(AsVec(camo.light), float(camo.movement)), vec4(AsVec(camo.sheenColor), camo.sheen),
                     vec4(camo.second, turns, burn, sootLayer)},
          .manner = {footHeight, std::min(coat.opacity, 1.f), coat.saturation, coat.rim}};
}

void Stock::Bind(bool isLow) const {
  MixSmallerCopies(surfaces, !isLow);
  glBindTextureUnit(SurfacesUnit, surfaces);
  glBindTextureUnit(CamosUnit, camos);
  glBindBufferBase(GL_UNIFORM_BUFFER, MaterialsBlock, materials);
}
