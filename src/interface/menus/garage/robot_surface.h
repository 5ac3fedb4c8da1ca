// What of a robot lies under the pointer. Its colliders are boxes
// that stand off the hull, so the shapes themselves are asked.
#pragma once
#include <optional>

#include "base/space.h"

class CustomizedPart;
class Player;

struct SurfacePoint {
  CustomizedPart* slot;
  Vector3 point, normal;
};

std::optional<SurfacePoint> SurfaceOn(const Player& robot, const Ray& ray);

// Ornaments stand on their base, so their top points away from the surface, and their face to the front.
Rotation StandingOn(Vector3 normal, const Player& robot);
