// On the object of a body: the places that its shape names, its colliders, and what holds its wheels. That is
// an arm for each, which stretches to the hub; or a leg or an axle, which the wheel goes with.
#pragma once
#include "base/space.h"
#include "objects/component.h"

struct ExtraHitBox;
struct Movement;
class BoxCollider;
class Collider;
class Player;
class Visual;

class VehicleBodyReferences : public Component {
  MEMBERS(VehicleBodyReferences);
  FIELD(float, visualSteerMultiplier) = 1;                // of the axle
  FIELD(float, wheelRotationYOffset) = 0;                 // of what legs point at, above the hubs
  FIELD(std::vector<float>, wheelRotationInsideOffsets);  // the same, towards the hull
  FIELD(bool, flipBackWheels) = false;                    // turned round, with their outsides in
  Ref<SceneObject> bodyCenter;                            // its scale is the body's size
  Ref<SceneObject> turboTrailPos, engine, antennaHalo;
  std::vector<Ref<SceneObject>> wheelLegs;           // left and right, from the front; +x points to the hub
  std::vector<Ref<SceneObject>> wheelRotations;      // legs, in the same order; +z points to the hub
  std::vector<Ref<SceneObject>> fakeWheelPositions;  // below what carries the wheel
  Ref<SceneObject> middleAxle;                       // of the front wheels
  bool carriesWheels = false;
  Box hullBox;                     // where shots hit the hull
  Ref<BoxCollider> worldCollider;  // on the layer "WheelCollider": meets the ground and walls
  Ref<Collider> bumper;            // on "OnlyBotCollision": meets other robots

  SceneObject* Node(std::string_view anchor) const;  // none where the shape has no such anchor
  void RefreshColliders(bool isLegs, const Player& player);
  // Arms and mudguards are shown only with a movement part that hangs on them, and the hull's flanks give
  // way to tracks and legs.
  void SuitMovement(const Movement& movement, bool isAlienBody);
  bool showsFlanks = true;
  void AddHitBoxes(const std::vector<ExtraHitBox>& boxes);
  void ShowPieces(std::string_view anchorStart, bool shown);
  Visual* Piece(std::string_view anchor) const;  // the part of the shape that hangs there, if any

 private:
  Ref<Visual> hull;
  std::string arms;  // the shape that is shown

  void Created() override;
  void AddWheelCarriers();
  void AddColliders();
  BoxCollider& AddSolid(const Box& box, std::string_view layer);
};
