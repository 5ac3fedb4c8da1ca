// Shapes on the graphics card, alone or several in one mesh.
#pragma once
#include <optional>

#include "picture/finishes.h"
#include "picture/gl/objects.h"
#include "picture/model.h"

// What one call can draw.
struct CardTriangles {
  struct Stretch {  // of indices
    size_t first = 0, count = 0;
    bool operator==(const Stretch&) const = default;
  };
  GLuint array = 0;
  Stretch solid, filmy;  // the second is of materials that one sees through
  bool operator==(const CardTriangles&) const = default;
};

// Each piece follows a bone of its own, numbered as the pieces are. A level is made when it is first drawn,
// or bit by bit before that.
class CardShape {
 public:
  struct Piece {
    const Model* model;
    bool isMirrored = false;  // by its bone, which would turn it inside out
    bool operator==(const Piece&) const = default;
  };

  CardShape(std::vector<Piece> pieces, const Finishes& finishes);
  const std::vector<Piece>& Pieces() const { return pieces; }
  bool IsTurf() const { return isTurf; }
  bool Has(Detail detail) const { return levels[detail].has_value(); }
  // That level if it is there, else another that is.
  std::optional<Detail> ReadyInstead(Detail wanted) const;
  // Goes on with a level, piece by piece, for as long as there are vertices left.
  void Join(Detail detail, size_t& verticesLeft);
  CardTriangles Triangles(Detail detail, size_t firstPieces = 1);

 private:
  struct Level {
    GlBuffer vertices, indices;
    GlVertexArray array;
    std::vector<size_t> solidEnds, filmyEnds;  // indices up to and with each piece
  };
  struct JoinedMesh;
  std::vector<Piece> pieces;
  const Finishes* finishes;
  bool isTurf;
  std::optional<Level> levels[DetailCount];
  std::shared_ptr<JoinedMesh> unfinished[DetailCount];

  static Level MakeLevel(JoinedMesh& mesh);
};
