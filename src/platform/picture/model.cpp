/*
 * Loads models from the content and derives other forms from them: many copies merged into one
 * model, a plain mesh, and a skin of distinct corners. A model holds one mesh for each level of
 * detail, made of vertices and of indices into them. AsMesh reads the near level, Skin the one
 * asked for, and Combined all of them.
 */
#include "picture/model.h"

#include <array>
#include <map>

#include "base/content.h"
#include "base/parcel.h"
#include "picture/shapes/model_layout.h"

Asset<Model> Model::Load(const std::string& name) {
  const std::optional<std::string_view> bytes = Content::All().Find(ModelFolder + name);
  if (!bytes) return nullptr;
  const auto model = std::make_shared<Model>();
  ParcelReader parcel(*bytes);
  model->name = name;
  // The parcel is read strictly from front to back: vertices and indices level by level, then the
  // rest. A change to this order needs the same change where parcels are written.
  for (ModelMesh& mesh : model->levels) {
    mesh.vertices = parcel.View<MeshVertex>();
    mesh.indices = parcel.View<std::uint32_t>();
  }
  TakeFrom reader{parcel};
  ExchangeModel(reader, *model);
  // A parcel that doesn't add up gives null, just as a missing one does, so callers have one case
  // to test.
  return parcel.IsWhole() ? model : nullptr;
}

static MeshVertex Moved(MeshVertex vertex, const Placement& place) {
  const auto turned = [&](Vector3 way) { return Unit(place.pose.rotation * way); };
  // Normals scale by the inverse to stay upright on a stretched surface: with a scale of 2 along
  // x, (.7, .7, 0) becomes (.35, .7, 0) before it is made unit length. Tangents lie in the surface
  // and take the scale itself. No scale may be 0.
  const Vector3 thinned{1 / place.scale.x, 1 / place.scale.y, 1 / place.scale.z};
  const Vector3 tangent = turned(
      Scale(place.scale, {float(vertex.tangent[0]), float(vertex.tangent[1]), float(vertex.tangent[2])}));
  vertex.place = place * vertex.place;
  vertex.normal = turned(Scale(thinned, vertex.normal));
  vertex.tangent[0] = std::int8_t(tangent.x * 127);
  vertex.tangent[1] = std::int8_t(tangent.y * 127);
  vertex.tangent[2] = std::int8_t(tangent.z * 127);
  return vertex;
}

Asset<Model> Model::Combined(const Model& one, std::span<const Placement> copies) {
  // Keeps the vectors together with the model that is built on them. The shared pointer remembers
  // the full type, so they are freed properly although callers see a plain Model.
  struct Whole : Model {
    std::vector<MeshVertex> vertices[DetailCount];
    std::vector<std::uint32_t> indices[DetailCount];
  };
  const auto whole = std::make_shared<Whole>();
  // Anchors and name of the single model are not taken over.
  whole->materials = one.materials;
  for (int level = 0; level < DetailCount; level++) {
    std::vector<MeshVertex>& vertices = whole->vertices[level];
    std::vector<std::uint32_t>& indices = whole->indices[level];
    for (const Placement& copy : copies) {
      // Indices count from the start of their own copy: with 100 vertices each, those of the
      // second copy are raised by 100.
      const auto first = std::uint32_t(vertices.size());
      for (const MeshVertex& vertex : one.levels[level].vertices) {
        vertices.push_back(Moved(vertex, copy));
        whole->bounds.Grow(vertices.back().place);
      }
      for (const std::uint32_t index : one.levels[level].indices) indices.push_back(first + index);
    }
    // Set once both vectors have stopped growing, since push_back may move their storage.
    whole->levels[level] = {vertices, indices};
  }
  return whole;
}

std::vector<std::string> Model::Names() {
  std::vector<std::string> names;
  // Cuts the folder off: "models/rock" gives "rock". Without a slash, npos + 1 wraps to 0 and the
  // entry stays whole.
  for (const std::string_view entry : Content::All().NamesIn("models"))
    if (!entry.ends_with(FixedPartEnding)) names.emplace_back(entry.substr(entry.find('/') + 1));
  return names;
}

const ModelAnchor* Model::Anchor(std::string_view anchorName) const {
  // Searched from the back, so the last of several anchors with the same name wins. The pointer is
  // good as long as the model and its anchors stay unchanged.
  for (auto anchor = anchors.rbegin(); anchor != anchors.rend(); ++anchor)
    if (anchor->name == anchorName) return &*anchor;
  return nullptr;
}

Asset<Mesh> Model::AsMesh() const {
  const auto mesh = std::make_shared<Mesh>();
  const auto& [vertices, indices] = levels[NearDetail];
  // All vertices are copied, even those of triangles left out below, so the indices hold without
  // renumbering.
  for (const MeshVertex& vertex : vertices) mesh->corners.push_back({vertex.place, vertex.normal, vertex.uv});
  for (size_t i = 0; i + 2 < indices.size(); i += 3)
    if (!vertices[indices[i]].cell)
      mesh->triangles.insert(mesh->triangles.end(), &indices[i], &indices[i] + 3);
  return mesh;
}

ModelSkin Model::Skin(Detail detail) const {
  ModelSkin skin;
  std::map<std::array<float, 3>, std::uint32_t> known;
  for (const std::uint32_t index : levels[detail].indices) {
    const MeshVertex& vertex = levels[detail].vertices[index];
    // Tested for each index by itself, so the three corners of a triangle need to agree; otherwise
    // the groups of three would shift.
    if (vertex.cell) continue;
    // The size is taken before the corner is added and is thus its index. Vertices at exactly the
    // same place become one, whatever their normals: a cube of 24 vertices has 8 corners here.
    const auto [found, isNew] =
        known.try_emplace({vertex.place.x, vertex.place.y, vertex.place.z}, skin.corners.size());
    if (isNew) skin.corners.push_back(vertex.place);
    skin.indices.push_back(found->second);
  }
  return skin;
}
