/*
 * Builds colliders and bodies for physics tests, each on a new object that PlaceObject adds to the
 * active scene. Blocks, the floor and height fields are fixed, while crates and carts get a
 * RigidBody.
 */
#include "support/physics_yard.h"

#include "physics/wheel.h"

static SceneObject& PlaceObject(const Pose& pose) {
  SceneObject& object = Scenes::Active().Add("thing");
  object.local = pose;
  return object;
}

BoxCollider& PlaceBlock(const Pose& pose, Vector3 size) {
  BoxCollider& block = PlaceObject(pose).Add<BoxCollider>();
  block.size = size;
  block.isFixed = true;
  return block;
}

BoxCollider& PlaceFloor() {
  return PlaceBlock({{0, -1, 0}, {}}, {600, 2, 600});
}

ShapeCollider& PlaceHeights(int side, const std::function<float(float, float)>& height) {
  const float half = side / 2.f;
  std::vector<float> heights;
  // A row of cells needs one more point than it has cells: a side of 4 gives 5 x 5 heights, asked
  // for from -2 to 2, with x running fastest.
  for (int z = 0; z <= side; z++)
    for (int x = 0; x <= side; x++) heights.push_back(height(x - half, z - half));
  ShapeCollider& ground = PlaceObject({{-half, 0, -half}, {}}).Add<ShapeCollider>();
  ground.shape = CollisionShape::FromHeights(std::move(heights), side + 1, 1);
  ground.isFixed = true;
  return ground;
}

static std::vector<Vector3> CubeCorners() {
  std::vector<Vector3> corners;
  // The bits of i choose the side on each axis: 5 is 101 in binary, so x is 0.5, y is -0.5 and z
  // is 0.5.
  for (int i = 0; i < 8; i++) corners.push_back({(i & 1) - 0.5f, (i >> 1 & 1) - 0.5f, (i >> 2) - 0.5f});
  return corners;
}

CollisionShape::Shared CubeMesh() {
  // Two triangles for each side of the cube, by the order of CubeCorners; the first two make the
  // side at z = -0.5. Another order of the corners would tear the mesh.
  const std::uint32_t triangles[] = {0, 2, 3, 0, 3, 1, 4, 7, 6, 4, 5, 7, 0, 4, 6, 0, 6, 2,
                                     1, 3, 7, 1, 7, 5, 2, 6, 7, 2, 7, 3, 0, 1, 5, 0, 5, 4};
  return CollisionShape::FromTriangles(CubeCorners(), triangles);
}

CollisionShape::Shared CubeHull() {
  return CollisionShape::HullOf(CubeCorners());
}

RigidBody& PlaceCrate(Vector3 position, Vector3 size) {
  SceneObject& crate = PlaceObject({position, {}});
  crate.Add<BoxCollider>().size = size;
  return crate.Add<RigidBody>();
}

RigidBody& PlaceCart(const Pose& pose) {
  SceneObject& cart = PlaceObject(pose);
  BoxCollider& hull = cart.Add<BoxCollider>();
  // The box reaches from 0.5 to 1.3 m above the cart's origin, which leaves room for the wheels to
  // carry it.
  hull.middle = {0, 0.9f, 0};
  hull.size = {1.8f, 0.8f, 3.2f};
  hull.friction = 0.15f;
  hull.frictionMix = SurfaceMix::Minimum;
  for (const float x : {-0.95f, 0.95f})
    for (const float z : {1.35f, -1.35f}) {
      SceneObject& wheel = cart.AddChild("wheel");
      wheel.local.position = {x, 0.65f, z};
      wheel.Add<SprungWheel>();
    }
  RigidBody& body = cart.Add<RigidBody>();
  body.mass = 1500;
  body.SetCentreOfMass(Vector3{0, 0.55f, 0});
  body.SetInertia(Vector3{1200, 1900, 1200});
  return body;
}
