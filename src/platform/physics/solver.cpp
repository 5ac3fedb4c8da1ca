#include "physics/solver.h"

#include <BulletCollision/BroadphaseCollision/btDbvtBroadphase.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btDefaultCollisionConfiguration.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>

#include "physics/rigid_body.h"
#include "physics/solver_body.h"
#include "physics/solver_joints.h"
#include "physics/solver_shapes.h"
#include "physics/solver_space.h"
#include "physics/touches.h"

namespace {

struct BodyFilter : btOverlapFilterCallback {
  static const SolverBody& Of(const btBroadphaseProxy* proxy) {
    return SolverBody::Of(*static_cast<const btCollisionObject*>(proxy->m_clientObject));
  }
  bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
    return Of(a).MayMeet(Of(b));
  }
};

bool MayChildrenMeet(const btCollisionShape* a, const btCollisionShape* b) {
  const auto* one = static_cast<const Collider*>(a->getUserPointer());
  const auto* other = static_cast<const Collider*>(b->getUserPointer());
  return !one || !other ||
         MayMeet(*one, *other);  // a whole compound has no collider: its children are asked next
}

// A triangle is known by the child shape that it came from.
int ChildNumber(const btCollisionObjectWrapper* wrapper) {
  while (!wrapper->getCollisionShape()->getUserPointer()) wrapper = wrapper->m_parent;
  return wrapper->getCollisionShape()->getUserIndex();
}

float Mixed(float a, float b, SurfaceMix mix) {
  switch (mix) {
    case SurfaceMix::Minimum:
      return std::min(a, b);
    case SurfaceMix::Multiply:
      return a * b;
    case SurfaceMix::Maximum:
      return std::max(a, b);
    default:
      return (a + b) / 2;
  }
}

// Triangles push only towards their fronts, and those of the ground have no edges for a sliding body to catch
// on. Who has just passed another's rim is hardly behind it: where two floors meet, that would be a wall.
void FaceFront(btManifoldPoint& point, const btCollisionObjectWrapper& side, const GroupedCollider& member,
               bool isB) {
  if (member.placed.form.IsConvex()) return;
  btVector3 front;
  static_cast<const btTriangleShape*>(side.getCollisionShape())->calcNormal(front);
  const btVector3 normalOnB = side.getWorldTransform().getBasis() * (isB ? front : -front);
  constexpr float Behind = -0.5f;
  if (!member.shape->IsGround() && normalOnB.dot(point.m_normalWorldOnB) > Behind) return;
  point.m_normalWorldOnB = normalOnB;
  point.m_distance1 = (point.m_positionWorldOnA - point.m_positionWorldOnB).dot(normalOnB);
}

void MixSurfaces(btManifoldPoint& point, const btCollisionObject& a, const btCollisionObject& b) {
  const Collider& one = *SolverBody::Of(a).Child(point.m_partId0).collider;
  const Collider& other = *SolverBody::Of(b).Child(point.m_partId1).collider;
  point.m_combinedFriction =
      Mixed(one.friction, other.friction, std::max(one.frictionMix, other.frictionMix));
  point.m_combinedRestitution = Mixed(one.bounce, other.bounce, std::max(one.bounceMix, other.bounceMix));
}

bool ContactAdded(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                  const btCollisionObjectWrapper* b, int, int) {
  const btCollisionObject &one = *a->getCollisionObject(), &other = *b->getCollisionObject();
  point.m_partId0 = ChildNumber(a);
  point.m_partId1 = ChildNumber(b);
  MixSurfaces(point, one, other);
  FaceFront(point, *a, SolverBody::Of(one).Child(point.m_partId0), false);
  FaceFront(point, *b, SolverBody::Of(other).Child(point.m_partId1), true);
  return true;
}

// Bodies at rest can keep a contact for minutes, and legs that stood firm must slip as soon as they walk.
bool ContactKept(btManifoldPoint& point, void* a, void* b) {
  MixSurfaces(point, *static_cast<const btCollisionObject*>(a), *static_cast<const btCollisionObject*>(b));
  return true;
}

// Solves each heap of touching bodies as thoroughly as they ask for.
class HeapSolver : public btSequentialImpulseConstraintSolver {
  int solverIterations = 0;

  btScalar solveGroup(btCollisionObject** bodies, int bodyCount, btPersistentManifold** contacts,
                      int contactCount, btTypedConstraint** joints, int jointCount,
                      const btContactSolverInfo& usual, btIDebugDraw* drawer,
                      btDispatcher* dispatcher) override {
    btContactSolverInfo info = usual;
    info.m_numIterations = solverIterations = 1;
    for (const btCollisionObject* object : std::span(bodies, bodyCount))
      if (const RigidBody* body = SolverBody::Of(*object).Body()) {
        info.m_numIterations = std::max(info.m_numIterations, body->solverVelocityIterations);
        solverIterations = std::max(solverIterations, body->solverIterations);
      }
    return btSequentialImpulseConstraintSolver::solveGroup(bodies, bodyCount, contacts, contactCount, joints,
                                                           jointCount, info, drawer, dispatcher);
  }

  void solveGroupCacheFriendlySplitImpulseIterations(btCollisionObject** bodies, int bodyCount,
                                                     btPersistentManifold** contacts, int contactCount,
                                                     btTypedConstraint** joints, int jointCount,
                                                     const btContactSolverInfo& usual,
                                                     btIDebugDraw* drawer) override {
    btContactSolverInfo info = usual;
    info.m_numIterations = solverIterations;
    btSequentialImpulseConstraintSolver::solveGroupCacheFriendlySplitImpulseIterations(
        bodies, bodyCount, contacts, contactCount, joints, jointCount, info, drawer);
  }
};

struct Parts {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  HeapSolver solver;
  BodyFilter filter;
};

class BareDynamics : Parts, public btDiscreteDynamicsWorld {
 public:
  using btDiscreteDynamicsWorld::operator new;
  using btDiscreteDynamicsWorld::operator delete;

  BareDynamics() : btDiscreteDynamicsWorld(&dispatcher, &broadphase, &solver, &configuration) {
    setGravity({0, 0, 0});
    setForceUpdateAllAabbs(false);
    gDeactivationTime = 0.5f;  // seconds of rest before sleep; what lies on the ground is costly while awake
    getPairCache()->setOverlapFilterCallback(&filter);
    getSolverInfo().m_restitutionVelocityThreshold = 1;  // or one step's gravity keeps a resting ball hopping
    getSolverInfo().m_minimumSolverBatchSize = 1;  // heaps that don't touch are none of each other's business
    getSolverInfo().m_splitImpulsePenetrationThreshold = 0;  // getting out of an overlap adds no speed
    // Bodies are compounds, most of them huge scenery: a
    // threshold by size would keep stale contacts for metres.
    dispatcher.setDispatcherFlags(0);
    TeachSolverShapes(dispatcher);
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = MayChildrenMeet;
    gContactAddedCallback = ContactAdded;
    gContactProcessedCallback = ContactKept;
  }

 private:
  void saveKinematicState(btScalar) override {}  // kinematic bodies bring their own velocities
};

Vector3 VelocityAt(const Collider& collider, Vector3 point) {
  return collider.Body() ? collider.Body()->VelocityAt(point) : Vector3{};
}

// Each manifold is of one pair of child shapes.
void Report(const btPersistentManifold& manifold) {
  constexpr float Touching = 0.01f;
  TouchingPair pair;
  for (int i = 0; i < manifold.getNumContacts(); i++) {
    const btManifoldPoint& point = manifold.getContactPoint(i);
    if (point.getDistance() > Touching && point.getAppliedImpulse() <= 0) continue;
    pair.a = SolverBody::Of(*manifold.getBody0()).Child(point.m_partId0).collider;
    pair.b = SolverBody::Of(*manifold.getBody1()).Child(point.m_partId1).collider;
    pair.points[pair.pointCount++] = {FromSolver(point.getPositionWorldOnB()),
                                      FromSolver(point.m_normalWorldOnB)};
    pair.impulse += point.getAppliedImpulse();
    pair.depth = std::max(pair.depth, -point.getDistance());
  }
  if (pair.pointCount == 0) return;
  const Vector3 first = pair.points[0].point;
  pair.relativeVelocity = VelocityAt(*pair.b.Get(), first) - VelocityAt(*pair.a.Get(), first);
  Touches::Add(pair);
}

}  // namespace

btDiscreteDynamicsWorld& Solver::Dynamics() {
  static BareDynamics& dynamics = *new BareDynamics;  // never freed: bodies may end after it
  return dynamics;
}

void Solver::Step(float seconds) {
  if (ColliderGroups::TakeNewsOfFixed())
    for (const auto& group : ColliderGroups::Fixed()) group->inSolver->BeforeStep();
  for (const auto& group : ColliderGroups::Moving()) group->inSolver->BeforeStep();
  SolverJoints::BeforeStep();
  Dynamics().stepSimulation(seconds, 0);

  // While the bodies still have the velocities with which they met.
  btDispatcher& dispatcher = *Dynamics().getDispatcher();
  for (int i = 0; i < dispatcher.getNumManifolds(); i++) Report(*dispatcher.getManifoldByIndexInternal(i));
  for (const auto& group : ColliderGroups::Moving()) group->inSolver->AfterStep();
}
