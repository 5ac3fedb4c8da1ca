// Flat marks that stay: scorches, holes, tyre tracks. They
// move with their object, so each robot part may have its own.
#pragma once
#include "objects/component.h"

class EffectQuads;
struct EffectFacts;

// Across a track, where a wheel touched.
struct TrackEdge {
  Vector3 left, right;
  Color color;
  float way;  // along the track, in tiles of its sprite
};

// All places are given in the world.
class Decals : public Component {
  MEMBERS(Decals);
  FIELD(int, capacity) = 128;  // the oldest fade and give way
  FIELD(std::string, trackSprite) = "tread";

  // A square that looks like the effect's flat particles. Large ones follow the ground that they lie on.
  void Add(const EffectFacts& effect, Vector3 place, float width, Vector3 normal);
  void Add(Vector3 place, float width, int item, Vector3 normal);  // the effect with this `item`
  void AddTrack(const TrackEdge& from, const TrackEdge& to);
  void RemoveOldest();
  void Clear();
  OPERATION(Clear)
  void AddQuads(EffectQuads& quads) const;  // for drawing

 private:
  struct Mark {
    const EffectFacts* effect;  // none for a piece of a track
    Vector3 middle, x, y;
    TrackEdge from, to;
  };
  std::vector<Mark> marks;
  size_t oldest = 0;  // once it is full

  void Keep(const Mark& mark);
  void AddSquare(const Mark& mark, float strength, EffectQuads& quads) const;
  void AddPiece(const Mark& mark, float strength, float sprite, EffectQuads& quads) const;
  void Enabled() override;
  void Disabled() override;
};
