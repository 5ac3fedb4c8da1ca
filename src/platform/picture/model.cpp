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
  for (ModelMesh& mesh : model->levels) {
    mesh.vertices = parcel.View<MeshVertex>();
    mesh.indices = parcel.View<std::uint32_t>();
  }
  TakeFrom reader{parcel};
  ExchangeModel(reader, *model);
  return parcel.IsWhole() ? model : nullptr;
}

std::vector<std::string> Model::Names() {
  std::vector<std::string> names;
  for (const std::string_view entry : Content::All().NamesIn("models"))
    if (!entry.ends_with(FixedPartEnding)) names.emplace_back(entry.substr(entry.find('/') + 1));
  return names;
}

const ModelAnchor* Model::Anchor(std::string_view anchorName) const {
  for (auto anchor = anchors.rbegin(); anchor != anchors.rend(); ++anchor)
    if (anchor->name == anchorName) return &*anchor;
  return nullptr;
}

ModelSkin Model::Skin(Detail detail) const {
  ModelSkin skin;
  std::map<std::array<float, 3>, std::uint32_t> known;
  for (const std::uint32_t index : levels[detail].indices) {
    const MeshVertex& vertex = levels[detail].vertices[index];
    if (vertex.cell) continue;
    const auto [found, isNew] =
        known.try_emplace({vertex.place.x, vertex.place.y, vertex.place.z}, skin.corners.size());
    if (isNew) skin.corners.push_back(vertex.place);
    skin.indices.push_back(found->second);
  }
  return skin;
}
