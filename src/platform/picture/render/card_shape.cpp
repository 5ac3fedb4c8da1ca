#include "picture/render/card_shape.h"

#include <glm/gtc/packing.hpp>

#include "picture/recipes/own_types.h"

namespace {
using Halves = glm::u16vec4;

// As object.vert takes it. Software GL reads a corner's own values much faster than those of a table.
struct CardMaterial {
  explicit CardMaterial(const ShapeMaterial& from)
      : color(packHalf(vec4(AsVec(from.color), from.rough))),
        traits(packHalf(vec4(from.metal, from.glow, from.wear, from.dust))),
        surface(packHalf(vec4(from.surface, from.normal, from.sheen, from.cover))),
        tintAndFlare(packHalf(vec2(from.tint, from.flare))) {}
  Halves color, traits, surface;
  glm::u16vec2 tintAndFlare;
};

struct CardVertex {
  Vector3 place, normal;
  vec2 uv;
  std::array<std::int8_t, 4> tangent;
  std::uint8_t light, edge, isMark, bone;
  CardMaterial material;
};

vec2 PlaceInTexture(const MeshVertex& vertex, const ShapeMaterial& material) {
  constexpr int CellsAcross = 4;
  if (!vertex.cell) return AsVec(vertex.uv) * material.tile;
  const vec2 cell((vertex.cell - 1) % CellsAcross, (vertex.cell - 1) / CellsAcross);
  return (cell + clamp(AsVec(vertex.uv), .01f, .99f)) / float(CellsAcross);
}

struct JoinedMesh {
  std::vector<CardVertex> vertices;
  std::vector<std::uint32_t> solid, filmy;

  void Add(const CardShape::Piece& piece, Detail detail, std::uint8_t bone, const Finishes& finishes) {
    const ModelMesh& mesh = piece.model->levels[detail];
    const auto first = std::uint32_t(vertices.size());
    std::vector<const ShapeMaterial*> materials;
    std::vector<CardMaterial> packed;
    for (const std::string& name : piece.model->materials) {
      materials.push_back(&finishes.materials[std::max(0, Finishes::IndexIn(finishes.materials, name))]);
      packed.emplace_back(*materials.back());
    }
    for (const MeshVertex& vertex : mesh.vertices)
      vertices.push_back({vertex.place, vertex.normal, PlaceInTexture(vertex, *materials[vertex.material]),
                          std::to_array(vertex.tangent), vertex.light, vertex.edge, vertex.cell > 0, bone,
                          packed[vertex.material]});

    for (size_t i = 0; i < mesh.indices.size(); i += 3) {
      std::uint32_t a = mesh.indices[i], b = mesh.indices[i + 1];
      const std::uint32_t c = mesh.indices[i + 2];
      if (piece.isMirrored) std::swap(a, b);
      auto& indices = materials[mesh.vertices[c].material]->cover >= 1 ? solid : filmy;
      indices.insert(indices.end(), {first + a, first + b, first + c});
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
                                {{3, GL_FLOAT, offsetof(CardVertex, place)},
                                 {3, GL_FLOAT, offsetof(CardVertex, normal)},
                                 {2, GL_FLOAT, offsetof(CardVertex, uv)},
                                 {4, GL_BYTE, offsetof(CardVertex, tangent), Attribute::AsShare},
                                 {4, GL_UNSIGNED_BYTE, offsetof(CardVertex, light), Attribute::AsShare},
                                 {1, GL_UNSIGNED_BYTE, offsetof(CardVertex, bone)},
                                 {4, GL_HALF_FLOAT, offsetof(CardVertex, material.color)},
                                 {4, GL_HALF_FLOAT, offsetof(CardVertex, material.traits)},
                                 {4, GL_HALF_FLOAT, offsetof(CardVertex, material.surface)},
                                 {2, GL_HALF_FLOAT, offsetof(CardVertex, material.tintAndFlare)}},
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
