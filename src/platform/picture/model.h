// A baked shape: Assets::Find<Model>("weapon_minigun").
// Three levels of detail, anchors, and pieces that move.
#pragma once
#include <span>
#include <string>
#include <vector>

#include "objects/template.h"
#include "picture/mesh.h"
#include "picture/placement.h"
#include "picture/shapes/mesh_vertex.h"

// Lies in the pack. cross(b - a, c - a) points out of the shape.
struct ModelMesh {
  std::span<const MeshVertex> vertices;
  std::span<const std::uint32_t> indices;
};

struct ModelAnchor {
  std::string name;
  std::string under;  // the anchor with which it vanishes and moves, if any
  Placement place;    // in the model, with all pieces at rest
  int piece = -1;     // that carries it
};

// A model of its own with its joint at the origin. It may have pieces in turn.
struct ModelPiece {
  std::string model;
  std::string anchor;  // on which it hangs, if any
  Placement place;     // in the model, at rest
  int parent = -1;     // the earlier piece that carries it
};

// Corners and three indices a triangle, for colliders and paths.
struct ModelSkin {
  std::vector<Vector3> corners;
  std::vector<std::uint32_t> indices;
};

class Model {
 public:
  static Asset<Model> Load(const std::string& name);
  static std::vector<std::string> Names();  // of all that recipes define
  static Asset<Model> Combined(const Model& one, std::span<const Placement> copies);  // has no name

  // Where limbs bring the same name several times, the last one.
  const ModelAnchor* Anchor(std::string_view anchorName) const;
  ModelSkin Skin(Detail detail = MiddleDetail) const;  // without marks
  Asset<Mesh> AsMesh() const;  // from close by, without marks: for a material instead of a coat

  std::string name;
  ModelMesh levels[DetailCount];       // of the whole, with its pieces at rest
  std::string fixedPart;               // the model without what moves: this one where nothing does
  std::vector<std::string> materials;  // see Finishes
  std::vector<ModelAnchor> anchors;
  std::vector<ModelPiece> pieces;
  std::string ground;  // which GroundKind it is to wheels and shots
  std::string mount;   // of an addon that does not sit in its slot: "front", "around" or "turret"
  Box bounds;
  bool touchesGround = true;  // throws a dark spot below itself
  bool isWreck = false;
};
