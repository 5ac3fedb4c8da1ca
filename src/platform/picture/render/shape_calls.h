// Batching and instancing: gathers what is to be drawn into few calls: copies that look alike share one, and
// so do the bones of a shape.
#pragma once
#include "picture/render/gpu_cache.h"
#include "picture/render/lamps.h"
#include "picture/render/poses.h"

class ShapeCalls {
 public:
  struct Look {
    CardTriangles triangles;
    bool isMirrored = false;
    unsigned variant = 0;
    LampChoice lamps;
    CoatUniforms uniforms{};
    bool operator==(const Look&) const = default;
  };
  struct Call : Look {
    float away;  // of the nearest copy
    size_t firstPose, poseCount, copies;
  };

  void Clear();
  void AddCopy(const Look& look, const mat4& pose, float away);
  void AddBones(const Look& look, std::span<const CardPose> bones, float away);
  void Finish();

  const std::vector<Call>& All() const { return calls; }
  void Draw(const Call& call, CardTriangles::Stretch stretch) const;  // with the program in use
  void DrawSolids() const;                                            // for programs that need only poses

 private:
  struct Copy : Look {
    float away;
    CardPose pose;
  };
  std::vector<Copy> copies;
  std::vector<Call> calls;
  std::vector<CardPose> poses;
};
