// Works out how much sky each corner of a shape sees, by rays that start there, and shows the result beside
// it as a copy in shades of grey. Rays meet what is on the layer RaycastAO.
#pragma once
#include "objects/component.h"
#include "objects/template.h"

class Mesh;

class AOVertexBaker : public Component {
  MEMBERS(AOVertexBaker);
  // Each is done in the next frame, once.
  FIELD(bool, Execute) = false;
  FIELD(bool, GenerateFlippedMeshNormals) = false;  // so that rays from within closed shapes hit, too

  FIELD(float, AOFalloffDistance) = 2;  // as long as the rays are; what is hit there darkens nothing
  FIELD(float, AOIntensity) = 1;
  FIELD(float, jitterAmount) = 0.03f;
  FIELD(int, raycastCount) = 64;  // for each corner

  std::vector<Color> savedColors;  // of the last mesh
  Asset<Mesh> newMeshWithAO;
  std::vector<Ref<SceneObject>> newGOs, flippeds;

  void Cleanup();

 private:
  void Update() override;
  void Flip();
  void Bake();
  bool BakeOne(const SceneObject& object, const Mesh& source);
  float OcclusionAt(Vector3 place, Vector3 normal, int& stuckRays) const;
  std::optional<float> DistanceOfHit(Vector3 place, Vector3 normal, Vector3 way) const;
};

// Of all that is seen of the robot on show in the garage; baking follows when their Execute is set.
class GarageBake {
 public:
  static void BakeAO();
  static std::vector<AOVertexBaker*> Bakers();
};
