// Inside of physics: our forms as Bullet's shapes.
#pragma once
#include "physics/collider_form.h"

class btCollisionDispatcher;
class btCollisionShape;

std::unique_ptr<btCollisionShape> MakeSolverShape(const ColliderForm& form);
void TeachSolverShapes(btCollisionDispatcher& dispatcher);    // how they meet
bool FormsOverlap(const PlacedForm& a, const PlacedForm& b);  // never where neither is convex
