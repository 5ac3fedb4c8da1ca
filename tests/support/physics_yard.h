// Things to try physics on, placed in the active scene.
#pragma once
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "physics/rigid_body.h"

BoxCollider& PlaceBlock(const Pose& pose, Vector3 size);  // fixed
BoxCollider& PlaceFloor();                                // its top at height 0
// A square of this side around the origin, in cells of a metre.
ShapeCollider& PlaceHeights(int side, const std::function<float(float x, float z)>& height);
CollisionShape::Shared CubeMesh();  // of side 1 around the origin
CollisionShape::Shared CubeHull();
RigidBody& PlaceCrate(Vector3 position, Vector3 size = {1, 1, 1});
RigidBody& PlaceCart(const Pose& pose);  // 1500 kg on four wheels, its origin on the ground between them
