#include "physics/world.h"

#include "physics/collider_groups.h"
#include "physics/rigid_body.h"
#include "physics/solver.h"
#include "physics/touches.h"
#include "physics/wheel.h"

// Parents stand before their children, since showing a parent moves the child's object too.
static std::vector<RigidBody*> bodies;
static bool areBodiesSorted = true;

static int DepthOf(const RigidBody* body) {
  int depth = 0;
  for (const SceneObject* above = body->Object().Parent(); above; above = above->Parent()) depth++;
  return depth;
}

void World::Enter(RigidBody& body) {
  Leave(body);
  bodies.push_back(&body);
  areBodiesSorted = false;
}

void World::Leave(RigidBody& body) {
  std::erase(bodies, &body);
}

void World::TakeUpChanges() {
  ColliderGroups::ReadFixedAgain();
}

void World::Reset() {
  gravity = UsualGravity;
  stepsByItself = true;
}

void World::ShowBodies(float stepShare) {
  if (!std::exchange(areBodiesSorted, true)) std::ranges::stable_sort(bodies, {}, DepthOf);
  for (RigidBody* body : bodies) body->TakeUpObject();
  for (RigidBody* body : bodies) body->Show(stepsByItself ? stepShare : 1);
}

void World::Step(float seconds) {
  if (!(seconds > 0)) return;
  ShowBodies(1);
  ColliderGroups::Settle();
  for (const auto& group : ColliderGroups::Moving()) group->Read();
  for (RigidBody* body : bodies) body->wheels.clear();
  SprungWheel::JoinBodies();

  for (RigidBody* body : bodies) body->BeginStep(seconds);
  for (RigidBody* body : bodies)
    if (!body->isKinematic) body->Show(1);  // its wheels hang from where it was turned to
  for (RigidBody* body : bodies) SprungWheel::Carry(*body, seconds);
  Solver::Step(seconds);
  for (RigidBody* body : bodies) body->Sweep(seconds);
  for (RigidBody* body : bodies) body->Show(1);

  Touches::FindTriggered();
  Touches::Subscribe();
}
