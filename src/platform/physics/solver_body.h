// Inside of physics: a group of colliders as the solver has it. Its frame lies at the centre of mass.
#pragma once
#include "physics/collider_groups.h"

class btCollisionObject;
class btCollisionShape;
class btCompoundShape;
class btRigidBody;

class SolverBody {
 public:
  explicit SolverBody(ColliderGroup& group);
  ~SolverBody();
  static SolverBody& Of(const btCollisionObject& object);
  static SolverBody* Of(const RigidBody& body);  // none while it is switched off

  void Wake();
  void BeforeStep();
  void AfterStep();

  const RigidBody* Body() const { return group.body; }
  btRigidBody& Rigid() const { return *rigid; }
  Vector3 Centre() const { return centre; }
  bool MayMeet(const SolverBody& other) const {
    return (isDynamic || other.isDynamic) && (layers & other.layersMet);
  }
  // A child shape has its number as its user index.
  const GroupedCollider& Child(int number) const { return children[number].member; }

 private:
  struct ChildShape {
    GroupedCollider member;
    std::unique_ptr<btCollisionShape> shape;
  };
  ColliderGroup& group;
  std::vector<ChildShape> children;
  std::unique_ptr<btCompoundShape> compound;
  std::unique_ptr<btRigidBody> rigid;
  Pose pose;
  Vector3 centre;
  LayerMask layers = 0, layersMet = 0;
  bool isDynamic = false, isDetecting = true;

  void LeaveWorld();
  void Rebuild();
  void Rearrange();
  void TakeMotion(RigidBody& body);
  void WakeNeighbours();
};
