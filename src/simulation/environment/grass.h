// Grass, and whatever else stands on the ground in numbers: where its tufts grow, and which of them an eye
// needs. How much of the map is worked out at a time is up to TerrainGrass and TerrainGrassOpt.
#pragma once
#include <vector>

#include "objects/component.h"
#include "picture/coat.h"
#include "picture/landscape.h"
#include "picture/model.h"

struct GrassDetail {
  MEMBERS(GrassDetail);
  FIELD(bool, enabled) = true;
  FIELD(Asset<Model>, mesh);
  FIELD(Coat, material);
  FIELD(GroundCover, textureToPaintOnto) = GroundCover::Open;  // it grows where that lies
  FIELD(float, minMixForDetail) = 0.5f;                        // and is no less than this share
  FIELD(float, maxDetailsPerChunk) = 10;
  FIELD(Vector3, minSize){1, 1, 1};
  FIELD(Vector3, maxSize){1, 1, 1};
  FIELD(float, insetIntoTerrain) = 0;  // metres above the ground
  FIELD(Vector3, preRotation);         // degrees

  // Far off there are few tufts, which may be larger instead.
  FIELD(Vector3, lodSizeMultiplier){1, 1, 1};
  FIELD(float, lodDistanceCutoff) = 0.5f;  // where far begins, as a share of the reach
  FIELD(float, minDistanceFromCamera) = 0;
  FIELD(float, distanceOverride) = -1;  // its own reach, if not below 0
};

// Stands beside the Ground.
class Grass : public Component {
  MEMBERS(Grass);
  FIELD(std::vector<GrassDetail>, terrainDetails);
  FIELD(int, chunksWidth) = 10;
  FIELD(int, chunksHeight) = 10;
  FIELD(float, detailDistance) = 50;

 protected:
  struct Cell {
    int x, y;
    bool operator==(const Cell&) const = default;
  };
  struct Tufts {
    std::vector<Placement> all, few;  // for near and far
  };
  using Chunk = std::vector<Tufts>;  // by detail

  void Created() override;
  bool Holds(Cell cell) const {
    return cell.x >= 0 && cell.y >= 0 && cell.x < chunksWidth && cell.y < chunksHeight;
  }
  Cell CellOf(Vector3 place) const;
  Chunk Grow(Cell cell) const;
  virtual const Chunk* Find(Cell cell) const = 0;  // none where nothing is worked out
  virtual int ChunksAtOnce() const = 0;
  static Pose Eye();  // also where a map is only looked at
  void Draw(float reach);

 private:
  Asset<Landscape> map;
  std::vector<Cell> around;  // steps to the chunks in reach, the nearest first
  float aroundReach = -1;
  std::vector<Placement> grasses;

  void TellSize() const;
  void LookAround(float reach);
  std::vector<Placement> Grow(Cell cell, const GrassDetail& detail, bool isFar) const;
  void Collect(Cell middle, size_t detail, bool isFar, float reach);
};
