#include "picture/render/card_shape.h"

namespace {
struct CardVertex {
  MeshVertex baked;
  std::uint8_t bone;
};

struct JoinedMesh {
  std::vector<CardVertex> vertices;
  std::vector<std::uint32_t> solid, filmy;

  void Add(const CardShape::Piece& piece, Detail detail, std::uint8_t bone, const Finishes& finishes) {
    const ModelMesh& mesh = piece.model->levels[detail];
    const auto first = std::uint32_t(vertices.size());
    std::vector<std::uint8_t> numbers;
    for (const std::string& name : piece.model->materials)
      numbers.push_back(std::uint8_t(std::max(0, Finishes::IndexIn(finishes.materials, name))));
    for (const MeshVertex& vertex : mesh.vertices)
      vertices.emplace_back(vertex, bone).baked.material = numbers[vertex.material];

    for (size_t i = 0; i < mesh.indices.size(); i += 3) {
      std::uint32_t a = first + mesh.indices[i], b = first + mesh.indices[i + 1];
      const std::uint32_t c = first + mesh.indices[i + 2];
      if (piece.isMirrored) std::swap(a, b);
      auto& indices = finishes.materials[vertices[c].baked.material].cover >= 1 ? solid : filmy;
      indices.insert(indices.end(), {a, b, c});
    }
  }
};
}  // namespace

CardShape::Level CardShape::MakeLevel(Detail detail) const {
  Level level;
  JoinedMesh mesh;
  for (std::uint8_t bone = 0; const Piece& piece : pieces) {
    mesh.Add(piece, detail, bone++, *finishes);
    level.solidEnds.push_back(mesh.solid.size());
    level.filmyEnds.push_back(mesh.filmy.size());
  }
  mesh.solid.insert(mesh.solid.end(), mesh.filmy.begin(), mesh.filmy.end());
  level.vertices = MakeBufferOf(mesh.vertices);
  level.indices = MakeBufferOf(mesh.solid);
  level.array = MakeVertexArray(level.vertices, sizeof(CardVertex),
                                {{3, GL_FLOAT, offsetof(MeshVertex, place)},
                                 {3, GL_FLOAT, offsetof(MeshVertex, normal)},
                                 {2, GL_FLOAT, offsetof(MeshVertex, uv)},
                                 {4, GL_BYTE, offsetof(MeshVertex, tangent), Attribute::AsShare},
                                 {4, GL_UNSIGNED_BYTE, offsetof(MeshVertex, material), Attribute::AsWhole},
                                 {1, GL_UNSIGNED_BYTE, offsetof(CardVertex, bone)}},
                                level.indices);
  return level;
}

CardTriangles CardShape::Triangles(Detail detail, size_t firstPieces) {
  std::optional<Level>& level = levels[detail];
  if (!level) level = MakeLevel(detail);
  return {level->array,
          {0, level->solidEnds[firstPieces - 1]},
          {level->solidEnds.back(), level->filmyEnds[firstPieces - 1]}};
}
