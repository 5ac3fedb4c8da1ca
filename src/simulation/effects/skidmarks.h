// What kind of ground something has met, and the marks that wheels leave on it. The kinds are the `ground`
// lines of the effect recipes.
#pragma once
#include "picture/decals.h"
#include "picture/effect_facts.h"
#include "sound/sound.h"

class Collider;

// One wheel's mark, while it goes on. It holds its own end,
// so it never joins another's once old marks give way.
struct SkidChain {
  std::optional<TrackEdge> last;
};

struct SkidPoint {
  Vector3 position, normal;
  Color color;  // its alpha is the mark's strength
  float width;
};

class Skidmarks {
 public:
  static constexpr float LeastStep = 0.35f;

  // Dirt where nothing is known. A collider's object may name its kind in its tag.
  static const GroundKind& GetGroundTypeFromHit(Vector3 point, const Collider& collider);
  static const GroundKind& GetGroundTypeFromName(std::string_view name);
  // For an effect's groundTint: none on terrain, whose own dust the effect knows better.
  static std::optional<Color> DustOfThing(Vector3 point, const Collider* collider);
  static bool IsTerrain(const Collider& collider);         // the only thing that takes marks
  static Asset<Sound> GetAudio(const GroundKind& ground);  // of rolling over it

  // Into the active scene. Says whether a piece was laid: none is for a chain's first point or a short step.
  static bool AddSkidMark(SkidChain& chain, const SkidPoint& point, float leastStep = LeastStep);
};
