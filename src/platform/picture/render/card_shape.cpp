/*
 * Turns the levels of models into meshes on the graphics card, where each corner carries its
 * material and the number of its piece, so that one call can draw several pieces. Join adds piece
 * after piece to a JoinedMesh, over several calls if its allowance of vertices runs out. MakeLevel
 * then uploads the result and uses the mesh up. Solid and filmy triangles are collected apart but
 * end in one buffer of indices, the solid ones first, and Triangles works out the stretches to
 * draw.
 */
#include "picture/render/card_shape.h"

#include <glm/gtc/packing.hpp>

#include "base/easing.h"
#include "picture/recipes/own_types.h"

namespace {
using Halves = glm::u16vec4;

// As object.vert takes it. Software GL reads a corner's own values much faster than those of a table.
struct CardMaterial {
  // Fourteen numbers as halves take 28 bytes for a corner instead of 56.
  explicit CardMaterial(const ShapeMaterial& from)
      : color(packHalf(vec4(AsVec(from.color), from.rough))),
        traits(packHalf(vec4(from.metal, from.glow, from.wear, from.dust))),
        surface(packHalf(vec4(from.surface, from.normal, from.sheen, from.cover))),
        tintAndFlare(packHalf(vec2(from.tint, from.flare))) {}
  Halves color, traits, surface;
  glm::u16vec2 tintAndFlare;
};

// MakeLevel describes this layout to the card. It reads light, edge, isMark and bone as four bytes
// in a row that starts at light, so these must stay together and in this order.
struct CardVertex {
  Vector3 place, normal;
  vec2 uv;
  std::array<std::int8_t, 4> tangent;
  std::uint8_t light, edge, isMark, bone;
  CardMaterial material;
};

// Cell 0 means a picture that repeats; others count from 1 through a sheet of four by four. Cell 6
// is column 1, row 1, so a uv of (.5, .5) there becomes (.375, .375). The clamp keeps a corner off
// the border, where the neighbouring cell would bleed in.
vec2 PlaceInTexture(const MeshVertex& vertex, const ShapeMaterial& material) {
  constexpr int CellsAcross = 4;
  if (!vertex.cell) return AsVec(vertex.uv) * material.tile;
  const vec2 cell((vertex.cell - 1) % CellsAcross, (vertex.cell - 1) / CellsAcross);
  return (cell + clamp(AsVec(vertex.uv), .01f, .99f)) / float(CellsAcross);
}

// A name that isn't known gives the first material, so there must be at least one.
const ShapeMaterial& MaterialNamed(const std::string& name, const Finishes& finishes) {
  return finishes.materials[std::max(0, Finishes::IndexIn(finishes.materials, name))];
}

// What grows stands as the ground does, so its own up is where that faces.
Vector3 LitFrom(Vector3 normal, const ShapeMaterial& material) {
  return material.turf > 0 ? Unit(Blend(normal, Up, material.turf)) : normal;
}
}  // namespace

// The number of ends is also the number of pieces done: it gives the next piece its bone and tells
// Join where to go on.
struct CardShape::JoinedMesh {
  std::vector<CardVertex> vertices;
  std::vector<std::uint32_t> solid, filmy;
  std::vector<size_t> solidEnds, filmyEnds;  // as a level has them

  void Add(const Piece& piece, Detail detail, const Finishes& finishes) {
    const ModelMesh& mesh = piece.model->levels[detail];
    const auto first = std::uint32_t(vertices.size());
    // One byte, so bones go from 0 to 255.
    const auto bone = std::uint8_t(solidEnds.size());
    std::vector<const ShapeMaterial*> materials;
    std::vector<CardMaterial> packed;
    // Looked up and packed once for the piece, as doing it for each corner would repeat the search
    // by name.
    for (const std::string& name : piece.model->materials) {
      materials.push_back(&MaterialNamed(name, finishes));
      packed.emplace_back(*materials.back());
    }
    for (const MeshVertex& vertex : mesh.vertices) {
      const ShapeMaterial& material = *materials[vertex.material];
      vertices.push_back({vertex.place, LitFrom(vertex.normal, material), PlaceInTexture(vertex, material),
                          std::to_array(vertex.tangent), vertex.light, vertex.edge, vertex.cell > 0, bone,
                          packed[vertex.material]});
    }

    for (size_t i = 0; i < mesh.indices.size(); i += 3) {
      std::uint32_t a = mesh.indices[i], b = mesh.indices[i + 1];
      const std::uint32_t c = mesh.indices[i + 2];
      // A mirroring bone reverses the order in which the corners go round. Swapping two of them
      // here cancels that out, so the front stays the front.
      if (piece.isMirrored) std::swap(a, b);
      // The third corner decides for the whole triangle; anything less than full cover is filmy.
      auto& indices = materials[mesh.vertices[c].material]->cover >= 1 ? solid : filmy;
      indices.insert(indices.end(), {first + a, first + b, first + c});
    }
    // Both lists get an entry even if the piece added nothing to one of them, since they are
    // looked up by the number of the piece.
    solidEnds.push_back(solid.size());
    filmyEnds.push_back(filmy.size());
  }
};

// Keeps only pointers to the models and finishes, which must outlive the shape. The parameter is
// empty after the move, hence this->pieces below.
CardShape::CardShape(std::vector<Piece> pieces, const Finishes& finishes)
    : pieces(std::move(pieces)), finishes(&finishes) {
  const auto isTurf = [&](const std::string& name) { return MaterialNamed(name, finishes).turf > 0; };
  this->isTurf = std::ranges::any_of(
      this->pieces, [&](const Piece& piece) { return std::ranges::any_of(piece.model->materials, isTurf); });
}

CardShape::Level CardShape::MakeLevel(JoinedMesh& mesh) {
  Level level;
  level.solidEnds = std::move(mesh.solidEnds);
  level.filmyEnds = std::move(mesh.filmyEnds);
  // The filmy ends still count from the start of the filmy indices, so Triangles has to add the
  // number of solid ones.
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

// If the wanted level isn't there, the middle one comes first, as it is the least far from either.
// Nothing is returned while no level is ready, and none is made here.
std::optional<Detail> CardShape::ReadyInstead(Detail wanted) const {
  for (const Detail ready : {wanted, MiddleDetail, NearDetail, FarDetail})
    if (Has(ready)) return ready;
  return {};
}

void CardShape::Join(Detail detail, size_t& verticesLeft) {
  if (Has(detail)) return;
  std::shared_ptr<JoinedMesh>& mesh = unfinished[detail];
  if (!mesh) {
    mesh = std::make_shared<JoinedMesh>();
    size_t vertices = 0, indices = 0;
    for (const Piece& piece : pieces) {
      vertices += piece.model->levels[detail].vertices.size();
      indices += piece.model->levels[detail].indices.size();
    }
    mesh->vertices.reserve(vertices);  // to grow bit by bit takes longer than all else here
    // Room for all indices, not just the solid ones, because MakeLevel appends the filmy ones to
    // this list.
    mesh->solid.reserve(indices);
  }
  while (mesh->solidEnds.size() < pieces.size()) {
    // Tested only between pieces, so the last one may go over. With 100 left and pieces of 80, 50
    // and 70 vertices, the first two are added and the third waits for another call. The min below
    // stops the unsigned count from wrapping round.
    if (verticesLeft == 0) return;
    const Piece& next = pieces[mesh->solidEnds.size()];
    mesh->Add(next, detail, *finishes);
    verticesLeft -= std::min(verticesLeft, next.model->levels[detail].vertices.size());
  }
  levels[detail] = MakeLevel(*mesh);
  mesh.reset();
}

CardTriangles CardShape::Triangles(Detail detail, size_t firstPieces) {
  // No limit, so that Join finishes the level in this call, including one that was begun earlier.
  size_t all = std::numeric_limits<size_t>::max();
  Join(detail, all);
  const std::optional<Level>& level = levels[detail];
  // firstPieces must be from 1 to the number of pieces. If two pieces have 30 and 60 solid indices
  // and 6 and 12 filmy ones, the ends are 30, 90 and 6, 18. The first piece alone is then 30 from
  // 0 and 6 from 90.
  return {level->array,
          {0, level->solidEnds[firstPieces - 1]},
          {level->solidEnds.back(), level->filmyEnds[firstPieces - 1]}};
}
