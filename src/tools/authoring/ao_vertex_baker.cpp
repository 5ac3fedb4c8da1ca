/*
 * Shades copies of the shapes below its object by how enclosed their corners are. Update clears
 * each switch as it acts on it: Bake makes the grey copies by casting rays against the RaycastAO
 * layer, and Flip adds inside-out colliders to that layer. Bake runs before Flip, so with both
 * switches set in one frame the rays miss the new colliders. Both kinds of copy stand free in the
 * scene and are tracked in newGOs and flippeds, through which Cleanup destroys them.
 */
#include "authoring/ao_vertex_baker.h"

#include "base/log.h"
#include "base/random.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "picture/visual.h"

COMPONENT(AOVertexBaker);

namespace {
constexpr const char* BakedLayer = "RaycastAO";

Asset<Mesh> SeenOf(const SceneObject& object) {
  if (const MeshVisual* visual = object.Find<MeshVisual>()) return visual->mesh;
  const Visual* visual = object.Find<Visual>();
  return visual && visual->shape ? visual->shape->AsMesh() : nullptr;
}

// World values can serve as local ones because the copy has no parent.
SceneObject& PlaceLike(const SceneObject& object, const std::string& name) {
  SceneObject& copy = Scenes::Active().Add(name);
  copy.local = object.World();
  copy.localScale = object.WorldScale();
  return copy;
}

void DestroyAll(std::vector<Ref<SceneObject>>& objects) {
  for (SceneObject* object : objects)
    if (object) object->Destroy();
  objects.clear();
}
}  // namespace

void AOVertexBaker::Cleanup() {
  DestroyAll(flippeds);
  DestroyAll(newGOs);
}

void AOVertexBaker::Update() {
  if (std::exchange(Execute, false)) Bake();
  if (std::exchange(GenerateFlippedMeshNormals, false)) Flip();
}

void AOVertexBaker::Flip() {
  Object().Walk(Which::Active, [this](SceneObject& object) {
    const Asset<Mesh> mesh = SeenOf(object);
    if (!mesh) return false;
    std::vector<Vector3> corners;
    for (const Mesh::Corner& corner : mesh->corners) corners.push_back(corner.position);
    std::vector<std::uint32_t> insideOut = mesh->triangles;
    // Swapping the first and last corner turns the triangle's winding round: 0, 1, 2 becomes 2, 1,
    // 0.
    for (size_t i = 0; i + 2 < insideOut.size(); i += 3) std::swap(insideOut[i], insideOut[i + 2]);
    SceneObject& copy = PlaceLike(object, "FlippedMeshNormals-" + object.name);
    copy.layer = Layers::Number(BakedLayer);
    copy.Add<ShapeCollider>().shape = CollisionShape::FromTriangles(corners, insideOut);
    flippeds.push_back(copy);
    return false;
  });
}

void AOVertexBaker::Bake() {
  constexpr float Aside = 3;
  DestroyAll(newGOs);
  Object().Walk(Which::Active, [this](SceneObject& object) {
    const Asset<Mesh> source = SeenOf(object);
    return source && !BakeOne(object, *source);
  });
  // The copies move aside only once all are baked, since their rays start from the copy's own
  // corners and must do so where the original stands.
  for (SceneObject* copy : newGOs) copy->local.position.x -= Aside;
}

bool AOVertexBaker::BakeOne(const SceneObject& object, const Mesh& source) {
  SceneObject& copy = PlaceLike(object, object.name + "_ao");
  copy.layer = object.layer;  // the garage's camera sees little else
  // Listed before the check below, so that a copy which can't be baked is still cleared away
  // later.
  newGOs.push_back(copy);
  if (!object.Find<ShapeCollider>()) {
    Log::Error(
        "ERROR : cannot correctly generate AO as a mesh object does not have a mesh collider component "
        "attached");
    return false;
  }
  const auto baked = std::make_shared<Mesh>(source);
  int stuckRays = 0;
  savedColors.clear();
  for (Mesh::Corner& corner : baked->corners) {
    const float occlusion =
        OcclusionAt(copy.ToWorld(corner.position), copy.WorldRotation() * corner.normal, stuckRays);
    // The fourth power keeps light shading faint: an occlusion of 0.5 still leaves 0.94 of the
    // light, 0.9 leaves 0.34.
    const float light = 1 - std::pow(occlusion, 4.f);
    savedColors.push_back(corner.color = {light, light, light, 1});
  }
  baked->Changed();
  newMeshWithAO = baked;
  copy.Add<MeshVisual>([&](MeshVisual& visual) {
    visual.mesh = baked;
    visual.material = Assets::Find<Material>("BakedAO");
  });
  Log::Info("HIGH LOOP COUNT COUNT: ", stuckRays);
  return true;
}

// Averages over random directions, in which a near hit weighs more. With a falloff of 2, a hit at
// 0.5 adds 0.75; 16 such hits among 64 rays give 0.19 at an intensity of 1. A falloff near zero
// returns early, which also avoids dividing by it.
float AOVertexBaker::OcclusionAt(Vector3 place, Vector3 normal, int& stuckRays) const {
  constexpr int MostRetries = 50;
  constexpr float LeastLength = 1e-5f, LeastFalloff = 1e-4f;
  const int rays = std::max(raycastCount, 1);
  if (AOFalloffDistance <= LeastFalloff) return 0;
  float sum = 0;
  for (int ray = 0; ray < rays; ray++) {
    const Vector3 inSphere = Chance().InSphere();
    if (Length(inSphere) <= LeastLength) continue;
    std::optional<float> distance;
    int casts = 0;
    // A hit closer than the jitter is tried again from another random start, up to 51 casts in
    // all. A ray that stays stuck adds no darkness but still counts in the average.
    do distance = DistanceOfHit(place, normal, Unit(inSphere));
    while (distance && *distance < jitterAmount && casts++ < MostRetries);
    if (distance && *distance < jitterAmount)
      stuckRays++;
    else if (distance)
      sum += 1 - *distance / AOFalloffDistance;
  }
  return std::min(sum / float(rays) * AOIntensity, 1.f);
}

std::optional<float> AOVertexBaker::DistanceOfHit(Vector3 place, Vector3 normal, Vector3 way) const {
  constexpr float Lift = 0.01f;
  static const LayerMask layers = Layers::Mask({BakedLayer});
  const Vector3 start = place + normal * Lift + Chance().InSphere() * jitterAmount;
  const std::optional<Hit> hit = CastRay({start, way}, AOFalloffDistance, {.layers = layers});
  return hit ? std::optional(hit->distance) : std::nullopt;
}
