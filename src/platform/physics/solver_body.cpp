#include "physics/solver_body.h"

#include <BulletCollision/CollisionShapes/btCompoundShape.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include "physics/layer_rules.h"
#include "physics/rigid_body.h"
#include "physics/solver.h"
#include "physics/solver_joints.h"
#include "physics/solver_shapes.h"
#include "physics/solver_space.h"

SolverBody::SolverBody(ColliderGroup& group)
    : group(group), rigid(std::make_unique<btRigidBody>(0, nullptr, nullptr)) {
  constexpr float RestingSpeed = 0.1f, RestingSpin = 0.15f;
  rigid->setUserPointer(this);
  rigid->setFlags(0);  // no gyroscopic forces: they make vehicles wobble
  rigid->setSleepingThresholds(RestingSpeed, RestingSpin);
}

SolverBody::~SolverBody() {
  SolverJoints::Untie(*this);
  LeaveWorld();
}

SolverBody& SolverBody::Of(const btCollisionObject& object) {
  return *static_cast<SolverBody*>(object.getUserPointer());
}

SolverBody* SolverBody::Of(const RigidBody& body) {
  return body.group ? body.group->inSolver.get() : nullptr;
}

void SolverBody::Wake() {
  if (group.body && rigid->isInWorld()) group.body->Wake();
}

// What slept on it would hang in the air.
void SolverBody::WakeNeighbours() {
  struct Waker : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
      RigidBody* body = Of(*static_cast<const btCollisionObject*>(proxy->m_clientObject)).group.body;
      if (body && body != own && body->IsAsleep()) body->Wake();
      return true;
    }
    const RigidBody* own;
  } waker;
  waker.own = group.body;
  const btBroadphaseProxy& proxy = *rigid->getBroadphaseHandle();
  Solver::Dynamics().getBroadphase()->aabbTest(proxy.m_aabbMin, proxy.m_aabbMax, waker);
}

void SolverBody::LeaveWorld() {
  if (!rigid->isInWorld()) return;
  WakeNeighbours();
  Solver::Dynamics().removeRigidBody(rigid.get());
}

// Leaving the world and coming back drops the contacts that belonged to the old shapes and layers.
void SolverBody::Rebuild() {
  LeaveWorld();
  compound = std::make_unique<btCompoundShape>();
  children.clear();
  layers = layersMet = 0;
  for (const GroupedCollider& member : group.members) {
    if (!member.isSolid || !isDetecting || !HasLayer(AllLayers, member.layer)) continue;
    btCollisionShape& shape =
        *children.emplace_back(ChildShape{member, MakeSolverShape(member.placed.form)}).shape;
    shape.setUserIndex(static_cast<int>(children.size()) - 1);
    shape.setUserPointer(member.collider);
    compound->addChildShape(ToSolver(Pose{-centre, {}} * member.placed.pose), &shape);
    layers |= 1u << member.layer;
    layersMet |= LayersMetBy(member.layer);
  }
  rigid->setCollisionShape(compound.get());
  rigid->setMassProps(isDynamic ? 1 : 0, isDynamic ? btVector3(1, 1, 1) : btVector3(0, 0, 0));
  rigid->updateInertiaTensor();
  const int kind = isDynamic       ? 0
                   : group.isFixed ? btCollisionObject::CF_STATIC_OBJECT
                                   : btCollisionObject::CF_KINEMATIC_OBJECT;
  rigid->setCollisionFlags(kind | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
  Solver::Dynamics().addRigidBody(rigid.get());
}

void SolverBody::Rearrange() {
  if (!isDetecting) return;
  int number = 0;
  for (const GroupedCollider& member : group.members)
    if (member.isSolid && HasLayer(AllLayers, member.layer))
      compound->updateChildTransform(number++, ToSolver(Pose{-centre, {}} * member.placed.pose), false);
  compound->recalculateLocalAabb();
}

void SolverBody::BeforeStep() {
  RigidBody* body = group.body;
  const Pose newPose = body ? body->exact : group.pose;
  const Vector3 newCentre = body ? body->CentreOfMass() : Vector3{};
  const bool willBeDynamic = body && !body->isKinematic, willDetect = !body || body->detectsCollisions;
  const bool isReshaped =
      std::exchange(group.isReshaped, false) || willBeDynamic != isDynamic || willDetect != isDetecting;
  const bool isRearranged = std::exchange(group.isRearranged, false) || newCentre != centre;
  const bool isMoved = newPose != pose || newCentre != centre;
  if (isReshaped || isRearranged) Wake();
  pose = newPose;
  centre = newCentre;
  isDynamic = willBeDynamic;
  isDetecting = willDetect;

  if (isMoved) rigid->setCenterOfMassTransform(ToSolver(pose * Pose{centre, {}}));
  if (isReshaped)
    Rebuild();
  else if (isRearranged)
    Rearrange();
  if (group.isFixed) {
    if (isMoved || isRearranged) Solver::Dynamics().updateSingleAabb(rigid.get());
    return;
  }
  if (body) TakeMotion(*body);
  if (isDynamic) return;
  const bool stirs = isMoved || isRearranged || (body && body->wasMoved);
  rigid->forceActivationState(stirs ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
  if (stirs) WakeNeighbours();
}

void SolverBody::TakeMotion(RigidBody& body) {
  rigid->setLinearVelocity(ToSolver(body.velocity));
  rigid->setAngularVelocity(ToSolver(body.spin));
  if (!isDynamic) return;
  rigid->setLinearFactor(body.freezesPosition ? btVector3(0, 0, 0) : btVector3(1, 1, 1));
  rigid->setMassProps(body.Mass(), ToSolver(body.freezesRotation ? Vector3{} : body.Inertia()));
  rigid->updateInertiaTensor();
  if (std::exchange(body.wasWoken, false))
    rigid->activate(true);
  else if (body.isAsleep)
    rigid->forceActivationState(ISLAND_SLEEPING);
}

void SolverBody::AfterStep() {
  RigidBody* body = group.body;
  if (!body) return;
  if (!isDynamic) {
    body->exact = {std::exchange(body->move, {}).value_or(pose.position),
                   std::exchange(body->turn, {}).value_or(pose.rotation)};
    return;
  }
  if (body->wasWoken && !rigid->isActive())
    return;  // by a neighbour, after its turn: the solver left it alone
  body->isAsleep = !rigid->isActive();
  body->velocity = FromSolver(rigid->getLinearVelocity());
  body->spin = body->Limited(FromSolver(rigid->getAngularVelocity()));
  if (!body->isAsleep) body->exact = pose = FromSolver(rigid->getWorldTransform()) * Pose{-centre, {}};
}
