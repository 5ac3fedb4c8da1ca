#include "physics/collider_form.h"

#include "base/easing.h"

Vector3 Absolute(Vector3 a) {
  return {std::fabs(a.x), std::fabs(a.y), std::fabs(a.z)};
}

Box Moved(const Box& box, const Pose& pose) {
  const Vector3 size = box.Size();
  return Box::Around(pose * box.Middle(), Absolute(pose.rotation * Right) * size.x +
                                              Absolute(pose.rotation * Up) * size.y +
                                              Absolute(pose.rotation * Forward) * size.z);
}

static Vector3 Reciprocal(Vector3 a) {
  return {1 / a.x, 1 / a.y, 1 / a.z};
}

static Box Scaled(const Box& box, Vector3 scale) {
  return Box::Around(Scale(box.Middle(), scale), Absolute(Scale(box.Size(), scale)));
}

static CollisionTriangle Scaled(const CollisionTriangle& triangle, Vector3 scale) {
  CollisionTriangle scaled{Scale(triangle.a, scale), Scale(triangle.b, scale), Scale(triangle.c, scale)};
  if (scale.x * scale.y * scale.z < 0) std::swap(scaled.b, scaled.c);  // a mirror turns the front inwards
  return scaled;
}

static Vector3 Clamped(Vector3 point, Vector3 half) {
  return {Clamp(point.x, -half.x, half.x), Clamp(point.y, -half.y, half.y), Clamp(point.z, -half.z, half.z)};
}

template <class Visit>
static void TrianglesAlong(const ColliderForm& form, const Ray& ray, float thickness, const float& length,
                           Visit&& visit) {
  const Vector3 unscale = Reciprocal(form.scale);
  const ThickRay unscaled({Scale(ray.start, unscale), Scale(ray.direction, unscale)},
                          Absolute(unscale) * thickness);
  form.shape->TrianglesAlong(unscaled, length,
                             [&](const CollisionTriangle& triangle) { visit(Scaled(triangle, form.scale)); });
}

// The distance to something convex falls ever more slowly along a line, so going by its present slope never
// overshoots. The surface lies `skin` outside of what `nearest` gives.
template <class NearestTo>
static std::optional<SurfaceHit> Approach(const Ray& ray, float thickness, float length, float skin,
                                          NearestTo&& nearest) {
  constexpr int MostRounds = 24;
  constexpr float Touching = 2e-4f;
  float distance = 0;
  for (int round = 0; round < MostRounds && distance <= length; round++) {
    const Vector3 at = ray.At(distance), core = nearest(at), normal = Unit(at - core);
    const float gap = Distance(at, core) - skin - thickness, closing = -Dot(normal, ray.direction);
    if (round == 0 && (gap <= 0 || closing <= 0)) break;
    if (gap < Touching + distance * 1e-6f) return SurfaceHit{core + normal * skin, normal, distance};
    if (closing <= 1e-6f) break;
    distance += gap / closing;
  }
  return std::nullopt;
}

static std::optional<SurfaceHit> RayAtBlock(Vector3 half, const Ray& ray, float length) {
  float enters = -INFINITY, leaves = INFINITY;
  Vector3 normal;
  for (const auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
    const float start = ray.start.*axis, direction = ray.direction.*axis;
    if (direction == 0) {
      if (std::fabs(start) > half.*axis) return std::nullopt;
      continue;
    }
    const float side = std::copysign(half.*axis, direction), near = (-side - start) / direction;
    leaves = std::min(leaves, (side - start) / direction);
    if (near <= enters) continue;
    enters = near;
    normal = {};
    normal.*axis = direction > 0 ? -1 : 1;
  }
  if (enters < 0 || enters > std::min(leaves, length)) return std::nullopt;
  return SurfaceHit{ray.At(enters), normal, enters};
}

static std::optional<SurfaceHit> RayAtTriangles(const ColliderForm& form, const Ray& ray, float length,
                                                bool backsToo) {
  std::optional<SurfaceHit> nearest;
  TrianglesAlong(form, ray, 0, length, [&](const CollisionTriangle& triangle) {
    const std::optional<float> distance = triangle.Crossing(ray);
    if (!distance || *distance > length) return;
    const Vector3 normal = triangle.Normal();
    if (!backsToo && Dot(normal, ray.direction) >= 0) return;
    length = *distance;
    nearest = {ray.At(length), normal, length};
  });
  return nearest;
}

static std::optional<SurfaceHit> SphereAtTriangles(const ColliderForm& form, const Ray& ray, float radius,
                                                   float length) {
  std::optional<SurfaceHit> nearest;
  TrianglesAlong(form, ray, radius, length, [&](const CollisionTriangle& triangle) {
    if (Dot(triangle.Normal(), ray.direction) >= 0) return;
    const auto hit = Approach(ray, radius, length, 0, [&](Vector3 point) { return triangle.Nearest(point); });
    if (!hit) return;
    length = hit->distance;
    nearest = hit;
  });
  return nearest;
}

Box ColliderForm::Bounds() const {
  if (kind == Shaped) return Scaled(shape->Bounds(), scale);
  return Grown({-half, half}, {radius, radius, radius});
}

bool ColliderForm::Holds(Vector3 point) const {
  if (kind != Shaped) return Distance(point, Clamped(point, half)) <= radius;
  if (!Bounds().Holds(point)) return false;
  const auto above = RayAtTriangles(*this, {point, Up}, Bounds().Size().y, true);
  return above && above->normal.y > 0;
}

Vector3 ColliderForm::Farthest(Vector3 direction) const {
  if (kind != Shaped) {
    const Vector3 corner{std::copysign(half.x, direction.x), std::copysign(half.y, direction.y),
                         std::copysign(half.z, direction.z)};
    return corner + Unit(direction) * radius;
  }
  const Vector3 unscaled = Scale(direction, scale);
  return Scale(
      std::ranges::max(shape->HullCorners(), {}, [&](Vector3 corner) { return Dot(corner, unscaled); }),
      scale);
}

std::optional<Vector3> ColliderForm::Nearest(Vector3 point, float within) const {
  if (IsConvex() && Holds(point)) return point;
  std::optional<Vector3> nearest;
  const auto consider = [&](Vector3 candidate) {
    if (Distance(candidate, point) > within) return;
    within = Distance(candidate, point);
    nearest = candidate;
  };
  if (kind == Shaped) {
    TrianglesAlong(*this, {point, Up}, within, 0,
                   [&](const CollisionTriangle& triangle) { consider(triangle.Nearest(point)); });
  } else {
    const Vector3 core = Clamped(point, half);
    consider(core + Unit(point - core) * radius);
  }
  return nearest;
}

std::optional<SurfaceHit> ColliderForm::Cast(const Ray& ray, float thickness, float length) const {
  if (kind == Block && thickness == 0) return RayAtBlock(half, ray, length);
  if (kind != Shaped)
    return Approach(ray, thickness, length, radius, [this](Vector3 point) { return Clamped(point, half); });
  if (thickness == 0) return RayAtTriangles(*this, ray, length, false);
  if (IsConvex() && Nearest(ray.start, thickness)) return std::nullopt;
  return SphereAtTriangles(*this, ray, thickness, length);
}

void ColliderForm::TrianglesIn(const Box& region, const TriangleVisit& visit) const {
  shape->TrianglesIn(Scaled(region, Reciprocal(scale)),
                     [&](const CollisionTriangle& triangle) { visit(Scaled(triangle, scale)); });
}

Box PlacedForm::Bounds() const {
  return Moved(form.Bounds(), pose);
}

std::optional<Vector3> PlacedForm::Nearest(Vector3 point, float within) const {
  const auto nearest = form.Nearest(Inverse(pose.rotation) * (point - pose.position), within);
  return nearest ? std::optional(pose * *nearest) : std::nullopt;
}

std::optional<SurfaceHit> PlacedForm::Cast(const Ray& ray, float thickness, float length) const {
  const Rotation back = Inverse(pose.rotation);
  const auto hit = form.Cast({back * (ray.start - pose.position), back * ray.direction}, thickness, length);
  if (!hit) return std::nullopt;
  return SurfaceHit{pose * hit->point, pose.rotation * hit->normal, hit->distance};
}
