#include "physics/solver_shapes.h"

#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btConvexConcaveCollisionAlgorithm.h>
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <LinearMath/btAabbUtil2.h>

#include "physics/solver_space.h"

namespace {

// Where a box and a triangle beside it come closest, as the box sees it.
struct Gap {
  btVector3 onTriangle, towardsBox;
  float width;
};

// Below 0 where a corner of the box is behind the triangle. None where edges meet.
std::optional<Gap> GapBetween(const btVector3& half, const btVector3 (&triangle)[3]) {
  for (int axis = 0; axis < 3; axis++)
    for (const float side : {-1.f, 1.f}) {
      const btVector3 corner =
          *std::ranges::min_element(triangle, {}, [&](const btVector3& one) { return side * one[axis]; });
      const float width = side * corner[axis] - half[axis];
      const int u = (axis + 1) % 3, v = (axis + 2) % 3;
      if (width <= 0 || std::fabs(corner[u]) > half[u] || std::fabs(corner[v]) > half[v]) continue;
      btVector3 towardsBox(0, 0, 0);
      towardsBox[axis] = -side;
      return Gap{corner, towardsBox, width};
    }

  const auto& [a, b, c] = triangle;
  const btVector3 front = (b - a).cross(c - a).normalized();
  const btVector3 towardsBox = front.dot(a) > 0 ? -front : front;
  const btVector3 corner(std::copysign(half.x(), -towardsBox.x()), std::copysign(half.y(), -towardsBox.y()),
                         std::copysign(half.z(), -towardsBox.z()));
  const float width = towardsBox.dot(corner - a);
  const btVector3 foot = corner - towardsBox * width;
  const auto isInside = [&](const btVector3& from, const btVector3& to) {
    return (to - from).cross(foot - from).dot(front) >= 0;
  };
  if (!isInside(a, b) || !isInside(b, c) || !isInside(c, a)) return std::nullopt;
  return Gap{foot, towardsBox, width};
}

// Lends a shared shape's triangles to the solver, so that they are kept only once.
class LentTriangles : public btConcaveShape {
 public:
  static constexpr int Kind =
      FAST_CONCAVE_MESH_PROXYTYPE;  // that of custom shapes is taken by distance fields
  explicit LentTriangles(const ColliderForm& form) : form(form), bounds(form.Bounds()) { m_shapeType = Kind; }

  // While this is set, triangles that it stays clear of are held back.
  struct Visitor {
    const btConvexShape& shape;
    btTransform pose;     // as the triangles see it
    btVector3 low, high;  // of its bounds, as it sees them itself
    const btCollisionObjectWrapper& triangles;
    btManifoldResult& result;
  };
  mutable const Visitor* visitor = nullptr;

 private:
  const float clear = gContactBreakingThreshold + 0.005f;  // beyond the distance at which contacts begin
  ColliderForm form;
  Box bounds;
  btVector3 noScaling{1, 1, 1};

  void processAllTriangles(btTriangleCallback* callback, const btVector3& low,
                           const btVector3& high) const override {
    form.TrianglesIn(
        {FromSolver(low), FromSolver(high)}, [this, callback](const CollisionTriangle& triangle) {
          btVector3 corners[] = {ToSolver(triangle.a), ToSolver(triangle.b), ToSolver(triangle.c)};
          if (visitor && (IsBeside(corners) || IsBelow(triangle) || IsApart(triangle) || Touch(corners)))
            return;
          callback->processTriangle(corners, 0, 0);
        });
  }
  // Rough ground has planes that cut the hull while the triangle itself lies elsewhere.
  bool IsBeside(const btVector3 (&corners)[3]) const {
    const btVector3 room(clear, clear, clear);
    const btVector3 seen[] = {visitor->pose.invXform(corners[0]), visitor->pose.invXform(corners[1]),
                              visitor->pose.invXform(corners[2])};
    return !TestTriangleAgainstAabb2(seen, visitor->low - room, visitor->high + room);
  }
  bool IsBelow(const CollisionTriangle& triangle) const {
    const btVector3 front = ToSolver(triangle.Normal());
    const btVector3 lowest =
        visitor->pose * visitor->shape.localGetSupportingVertex(-front * visitor->pose.getBasis());
    return front.dot(lowest - ToSolver(triangle.a)) > clear;
  }
  // Round shapes have corners of their bounds over triangles that they stay away from.
  bool IsApart(const CollisionTriangle& triangle) const {
    const Vector3 middle = FromSolver(visitor->pose.getOrigin()), nearest = triangle.Nearest(middle);
    const btVector3 away = ToSolver(Unit(middle - nearest));
    const btVector3 closest =
        visitor->pose * visitor->shape.localGetSupportingVertex(-away * visitor->pose.getBasis());
    return away.dot(closest - ToSolver(nearest)) > clear;
  }
  // Once a corner has sunk, Bullet's own search finds it in one step and loses it in the next, and the wreck
  // hops about.
  bool IsInGround(const btVector3& corner) const {
    const std::optional<float> height =
        form.shape->HeightAt(corner.x() / form.scale.x, corner.z() / form.scale.z);
    return height && corner.y() < *height * form.scale.y;
  }
  // Wrecks and their pieces are boxes, and mostly a corner touches a face. Bullet's own search would find the
  // same point at many times the price.
  bool Touch(const btVector3 (&corners)[3]) const {
    if (visitor->shape.getShapeType() != BOX_SHAPE_PROXYTYPE) return false;
    const auto& box = static_cast<const btBoxShape&>(visitor->shape);
    const btVector3 seen[] = {visitor->pose.invXform(corners[0]), visitor->pose.invXform(corners[1]),
                              visitor->pose.invXform(corners[2])};
    const std::optional<Gap> gap = GapBetween(box.getHalfExtentsWithoutMargin(), seen);
    if (!gap) return false;
    const btVector3 corner = gap->onTriangle + gap->towardsBox * gap->width;
    if (gap->width <= 0 && !IsInGround(visitor->pose * corner)) return false;

    const btCollisionObjectWrapper& whole = visitor->triangles;
    const btTriangleShape shape(corners[0], corners[1], corners[2]);
    const btCollisionObjectWrapper triangle(&whole, &shape, whole.getCollisionObject(),
                                            whole.getWorldTransform(), 0, 0);
    btManifoldResult& result = visitor->result;
    const btCollisionObjectWrapper *first = result.getBody0Wrap(), *second = result.getBody1Wrap();
    result.getBody0Internal() == whole.getCollisionObject() ? result.setBody0Wrap(&triangle)
                                                            : result.setBody1Wrap(&triangle);
    const btTransform pose = whole.getWorldTransform() * visitor->pose;
    result.addContactPoint(pose.getBasis() * gap->towardsBox, pose * gap->onTriangle,
                           gap->width - box.getMargin());
    result.setBody0Wrap(first);
    result.setBody1Wrap(second);
    return true;
  }
  void getAabb(const btTransform& transform, btVector3& low, btVector3& high) const override {
    constexpr float Margin = 0.04f;
    btTransformAabb(ToSolver(bounds.low), ToSolver(bounds.high), Margin, transform, low, high);
  }
  void setLocalScaling(const btVector3&) override {}
  const btVector3& getLocalScaling() const override { return noScaling; }
  void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
  const char* getName() const override { return "LentTriangles"; }
};

// A hull that drives on a slope has many triangles in its bounds and touches none. Bullet would search each
// for its nearest point; its corners and its plane tell as much.
class AgainstTriangles : public btConvexConcaveCollisionAlgorithm {
 public:
  using btConvexConcaveCollisionAlgorithm::btConvexConcaveCollisionAlgorithm;

  struct Maker : btCollisionAlgorithmCreateFunc {
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper* a,
                                                   const btCollisionObjectWrapper* b) override {
      void* room = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(AgainstTriangles));
      return new (room) AgainstTriangles(info, a, b, b->getCollisionShape()->isConvex());
    }
  };

 private:
  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                        const btDispatcherInfo& info, btManifoldResult* result) override {
    const auto [convex, concave] = a->getCollisionShape()->isConvex() ? std::pair(a, b) : std::pair(b, a);
    const auto& triangles = *static_cast<const LentTriangles*>(concave->getCollisionShape());
    const auto& visiting = *static_cast<const btConvexShape*>(convex->getCollisionShape());
    btVector3 low, high;
    visiting.getAabb(btTransform::getIdentity(), low, high);
    const LentTriangles::Visitor visitor{
        visiting, concave->getWorldTransform().inverseTimes(convex->getWorldTransform()), low, high, *concave,
        *result};
    triangles.visitor = &visitor;
    btConvexConcaveCollisionAlgorithm::processCollision(a, b, info, result);
    triangles.visitor = nullptr;
  }
};

// Enough of a shape to tell whether it overlaps another, and made without allocating.
class Outline : public btConvexInternalShape {
 public:
  explicit Outline(const ColliderForm& form) : form(form) { m_shapeType = CUSTOM_CONVEX_SHAPE_TYPE; }

 private:
  const ColliderForm& form;

  btVector3 localGetSupportingVertexWithoutMargin(const btVector3& direction) const override {
    return ToSolver(form.Farthest(FromSolver(direction)));
  }
  void batchedUnitVectorGetSupportingVertexWithoutMargin(const btVector3* directions, btVector3* farthest,
                                                         int count) const override {
    for (int i = 0; i < count; i++) farthest[i] = localGetSupportingVertexWithoutMargin(directions[i]);
  }
  void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
  const char* getName() const override { return "Outline"; }
};

std::unique_ptr<btCollisionShape> MakeRound(Vector3 half, float radius) {
  if (half.x > 0) return std::make_unique<btCapsuleShapeX>(radius, 2 * half.x);
  if (half.y > 0) return std::make_unique<btCapsuleShape>(radius, 2 * half.y);
  if (half.z > 0) return std::make_unique<btCapsuleShapeZ>(radius, 2 * half.z);
  return std::make_unique<btSphereShape>(radius);
}

std::unique_ptr<btCollisionShape> MakeHull(const ColliderForm& form) {
  constexpr float Margin = 0.01f;  // lies outside the corners: the usual 4 cm would show as a gap
  auto hull = std::make_unique<btConvexHullShape>();
  for (const Vector3 corner : form.shape->HullCorners())
    hull->addPoint(ToSolver(Scale(corner, form.scale)), false);
  hull->setMargin(Margin);
  hull->recalcLocalAabb();
  return hull;
}

// The second one's pose is seen from the first.
bool ConvexOverlap(const btConvexShape& a, const btConvexShape& b, const btTransform& poseOfB) {
  btGjkEpaSolver2::sResults results;
  return !btGjkEpaSolver2::Distance(&a, btTransform::getIdentity(), &b, poseOfB, {1, 0, 0}, results) &&
         results.status == btGjkEpaSolver2::sResults::Penetrating;
}

}  // namespace

std::unique_ptr<btCollisionShape> MakeSolverShape(const ColliderForm& form) {
  if (form.kind == ColliderForm::Block) return std::make_unique<btBoxShape>(ToSolver(form.half));
  if (form.kind == ColliderForm::Round) return MakeRound(form.half, form.radius);
  return form.IsConvex() ? MakeHull(form) : std::make_unique<LentTriangles>(form);
}

void TeachSolverShapes(btCollisionDispatcher& dispatcher) {
  static AgainstTriangles::Maker maker;
  for (int convex = 0; btBroadphaseProxy::isConvex(convex); convex++) {
    dispatcher.registerCollisionCreateFunc(convex, LentTriangles::Kind, &maker);
    dispatcher.registerCollisionCreateFunc(LentTriangles::Kind, convex, &maker);
  }
}

bool FormsOverlap(const PlacedForm& a, const PlacedForm& b) {
  if (!b.form.IsConvex()) return a.form.IsConvex() && FormsOverlap(b, a);
  const Pose between = Inverse(a.pose) * b.pose;
  const btTransform poseOfB = ToSolver(between);
  const Outline outline(b.form);
  if (a.form.IsConvex())
    return a.form.Holds(between * b.form.Bounds().Middle()) ||
           ConvexOverlap(Outline(a.form), outline, poseOfB);
  bool overlaps = false;
  const auto test = [&](const CollisionTriangle& triangle) {
    overlaps = overlaps || ConvexOverlap(btTriangleShape(ToSolver(triangle.a), ToSolver(triangle.b),
                                                         ToSolver(triangle.c)),
                                         outline, poseOfB);
  };
  a.form.TrianglesIn(Moved(b.form.Bounds(), between), std::ref(test));
  return overlaps;
}
