/*
 * Finds the pieces of one leg on a shape and bends them so that its sole meets a wanted pose. Of
 * keeps the pose at rest, and Reach starts from that each time, then either bends the knee or, on
 * a straight leg, slides the shin like a piston.
 */
#include "running_gear/leg.h"

#include "base/easing.h"
#include "base/text.h"
#include "motion/legs.h"
#include "picture/visual.h"
#include "running_gear/gear_animator.h"
#include "wrecks/ragdoll.h"

namespace {
constexpr float PistonIn = 0.45f, PistonOut = 0.35f;

SceneObject* NextPiece(const SceneObject& piece) {
  for (const auto& child : piece.Children())
    if (child->Find<Visual>()) return child.get();
  return nullptr;
}
}  // namespace

std::optional<Leg> Leg::Of(Visual& shape, int number) {
  const std::vector<Visual*> thighs = PiecesOn(shape, Text("hip_", number));
  // Callers may count upwards until this comes back empty.
  if (thighs.empty()) return std::nullopt;
  Leg leg;
  leg.thigh = thighs[0]->Object();
  leg.shin = NextPiece(*leg.thigh);
  leg.foot = NextPiece(*leg.shin);
  leg.sole = (leg.foot ? leg.foot : leg.shin)->Find<Visual>()->Node("sole");
  leg.thighAtRest = leg.thigh->local;
  leg.shinAtRest = leg.shin->local;
  return leg;
}

Vector3 Leg::SolePosition() const {
  return sole->Position();
}

void Leg::AddRagdollParts(int number) const {
  thigh->Add<RagdollPart>([&](RagdollPart& part) { part.partName = Text("thigh_", number); });
  shin->Add<RagdollPart>([&](RagdollPart& part) { part.partName = Text("shin_", number); });
}

void Leg::HingeToes(SceneObject& root) const {
  SceneObject* toes = foot ? NextPiece(*foot) : nullptr;
  if (!toes) return;
  HingeLimit& hinge = toes->Add<HingeLimit>();
  foot->Add<RotateLastBone>([&](RotateLastBone& bone) {
    bone.root = root;
    bone.limits.push_back({hinge, Right});
  });
}

// A leg that is straight at rest has no side to bend to.
bool Leg::IsPiston() const {
  return foot && Angle(shinAtRest.position, foot->local.position) < 1;
}

void Leg::Reach(const Pose& wanted) {
  thigh->local.rotation = thighAtRest.rotation;
  shin->local = shinAtRest;
  if (!foot) return ReachWithLeg(*thigh, *shin, *sole, wanted.position, Up);
  // Steps back from the sole to the ankle, in the wanted pose and at the foot's size in the world.
  const Vector3 ankle = wanted * (sole->local.position * -foot->WorldScale().y);
  IsPiston() ? Slide(ankle) : ReachWithLeg(*thigh, *shin, *foot, ankle, Up);
  // Has to come last, as it undoes whatever turn the thigh and shin have just taken.
  foot->local.rotation = Inverse(shin->WorldRotation()) * wanted.rotation;
}

void Leg::Slide(Vector3 ankle) {
  const Vector3 up = thigh->local.position - thigh->Parent()->ToLocal(ankle);
  thigh->local.rotation = Along(OnPlane(Forward, Unit(up)), up);
  const float stretch = Length(up) - Length(shinAtRest.position + foot->local.position);
  // A leg 2 long at rest whose ankle is wanted 2.2 away pushes its shin out by 0.2. Wanted at 2.6
  // it stops at 0.35, and the foot falls short.
  shin->local.position.y -= Clamp(stretch, -PistonIn, PistonOut);
}
