#include "physics/solver_joints.h"

#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>

#include "base/easing.h"
#include "physics/joint.h"
#include "physics/rigid_body.h"
#include "physics/solver.h"
#include "physics/solver_body.h"
#include "physics/solver_space.h"

namespace {

// All that a constraint is made from.
struct Terms {
  SolverBody *own = nullptr, *other = nullptr;
  Vector3 anchor, otherAnchor, axis;
  float lowest = 0, highest = 0, swing = 0;
  bool operator==(const Terms&) const = default;
};

struct Tie {
  Joint* joint;
  Terms terms;
  Pose ownFrame, otherFrame;  // from each body's origin
  std::unique_ptr<btGeneric6DofSpring2Constraint> constraint;
};
std::vector<Tie>& ties = *new std::vector<Tie>;  // never freed, like the solver that points into it

Terms TermsOf(const Joint& joint) {
  const RigidBody* body = joint.Object().Find<RigidBody>();
  SolverBody* own = body ? SolverBody::Of(*body) : nullptr;
  SolverBody* other = joint.other ? SolverBody::Of(*joint.other.Get()) : nullptr;
  if (!own || own == other || (joint.other.WasSet() && !other)) return {};
  return {own, other, joint.anchor, joint.otherAnchor, joint.axis, joint.lowest, joint.highest, joint.swing};
}

void Loosen(Tie& tie) {
  if (tie.constraint) Solver::Dynamics().removeConstraint(tie.constraint.get());
  tie.constraint.reset();
  for (SolverBody* freed : {tie.terms.own, tie.terms.other})
    if (freed) freed->Wake();
  tie.terms = {};
}

void PlaceFrames(Tie& tie) {
  Joint& joint = *tie.joint;
  const SceneObject* other = joint.other ? &joint.other->Object() : nullptr;
  tie.ownFrame = {Scale(joint.anchor, joint.Object().WorldScale()), Along(joint.axis) * About(Up, -90)};
  const Pose inWorld = joint.Object().World() * tie.ownFrame;
  if (joint.findsOtherAnchor) joint.otherAnchor = other ? other->ToLocal(inWorld.position) : inWorld.position;
  tie.otherFrame = other ? Pose{Scale(joint.otherAnchor, other->WorldScale()),
                                Inverse(other->WorldRotation()) * inWorld.rotation}
                         : Pose{joint.otherAnchor, inWorld.rotation};
}

void Fasten(Tie& tie) {
  constexpr float WidestSwing = 80;  // at a right angle the solver's angles lose their meaning
  PlaceFrames(tie);
  const Terms& terms = tie.terms = TermsOf(*tie.joint);
  btRigidBody& other = terms.other ? terms.other->Rigid() : btTypedConstraint::getFixedBody();
  tie.constraint = std::make_unique<btGeneric6DofSpring2Constraint>(
      terms.own->Rigid(), other, btTransform::getIdentity(), btTransform::getIdentity());
  const float swing = Clamp(terms.swing, 0, WidestSwing);
  tie.constraint->setAngularLowerLimit(ToSolver(Vector3{terms.lowest, -swing, -swing} / DegreesPerRadian));
  tie.constraint->setAngularUpperLimit(ToSolver(Vector3{terms.highest, swing, swing} / DegreesPerRadian));
  Solver::Dynamics().addConstraint(tie.constraint.get(), true);
}

btTransform FromCentre(const Pose& frame, const SolverBody* body) {
  return ToSolver(Pose{frame.position - (body ? body->Centre() : Vector3{}), frame.rotation});
}

}  // namespace

void SolverJoints::Enter(Joint& joint) {
  ties.push_back({&joint});
}

void SolverJoints::Leave(Joint& joint) {
  const auto tie = std::ranges::find(ties, &joint, &Tie::joint);
  Loosen(*tie);
  ties.erase(tie);
}

void SolverJoints::Untie(const SolverBody& body) {
  for (Tie& tie : ties)
    if (tie.terms.own == &body || tie.terms.other == &body) Loosen(tie);
}

void SolverJoints::BeforeStep() {
  for (Tie& tie : ties) {
    if (const Terms wanted = TermsOf(*tie.joint); wanted != tie.terms) {
      Loosen(tie);
      if (wanted.own) Fasten(tie);
    }
    if (tie.constraint)
      tie.constraint->setFrames(FromCentre(tie.ownFrame, tie.terms.own),
                                FromCentre(tie.otherFrame, tie.terms.other));
  }
}
