// What walked, as limbs that are tied to the hull and to each other.
#pragma once
#include "base/space.h"

class SceneObject;

// The shape of all legs becomes a set of limbs, which bend about that axis of theirs.
void PrepareWreckedLegs(SceneObject& set, Vector3 axis);
