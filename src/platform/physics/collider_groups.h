// Inside of physics: the running colliders, gathered into what moves as one, and the search among them.
#pragma once
#include "objects/layers.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/collider_form.h"

class SolverBody;

// A collider as it was last read.
struct GroupedCollider {
  Collider* collider = nullptr;
  PlacedForm placed;  // within the group's root
  int layer = 0;
  bool isSolid = false, wasRead = false;
  CollisionShape::Shared shape;  // the collider may let go of it at any time
  Box bounds;                    // within the root as well
};

// All colliders of a body, or a single one that has no body.
struct ColliderGroup {
  ColliderGroup(SceneObject& root, RigidBody* body, bool isFixed);
  ~ColliderGroup();

  SceneObject& root;
  RigidBody* const body;
  const bool isFixed;
  std::vector<GroupedCollider> members;
  std::unique_ptr<SolverBody> inSolver;

  Pose pose;                       // of the root; a body knows better
  PlacedForm fixedForm;            // in the world, of the one member of what is fixed
  float radius = 0;                // of a ball round the root that holds all members
  LayerMask layers = 0;            // of its members
  Vector3 centre, inertiaPerMass;  // within the root, as all that follows
  // A ball that lies well inside the largest member that scenery stops.
  struct Core {
    const Collider* collider = nullptr;
    Vector3 middle;
    float radius = 0;
  } core;
  bool isReshaped = true, isRearranged = false;  // since the solver last looked

  void Read();

 private:
  size_t readings = 0;
  bool IsDue(const GroupedCollider& member) const;
  void Measure();
};

class ColliderGroups {
 public:
  static void Enter(Collider& collider);  // again where it may belong elsewhere now
  static void Leave(Collider& collider);
  static ColliderGroup& Open(RigidBody& body);
  static void Close(ColliderGroup& group);

  // Colliders find their groups only here, since the bodies above them may be enabled after them.
  static void Settle();
  static void ReadFixedAgain();
  using List = std::vector<std::unique_ptr<ColliderGroup>>;
  static const List& Moving();
  static const List& Fixed();
  static bool TakeNewsOfFixed();  // whether any came, went or changed since the last call

  // Visits the wanted colliders that may come within `thickness` of the ray, as they stand right now. A visit
  // may shorten the length. Hand in std::ref of large lambdas: then nothing is allocated.
  using Visit = std::function<void(Collider&, const PlacedForm&)>;
  static void Along(const Ray& ray, float thickness, const float& length, const CastFilter& filter,
                    const Visit& visit);
  // The same for a box, at the end of a step: it relies on what the step has read.
  using Wanted = std::function<bool(const Collider&)>;
  static void In(const Box& region, const Wanted& wanted, const Visit& visit);
};

// Whether layers and ignored pairs let the two touch.
bool MayMeet(const Collider& a, const Collider& b);
