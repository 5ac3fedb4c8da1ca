// Inside of physics: our forms as Bullet's shapes.
#pragma once
#include "physics/collider_form.h"

class btCollisionShape;

std::unique_ptr<btCollisionShape> MakeSolverShape(const ColliderForm& form);
bool FormsOverlap(const PlacedForm& a, const PlacedForm& b);  // never where neither is convex
