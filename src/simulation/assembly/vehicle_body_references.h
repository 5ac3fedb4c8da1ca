// On the object of a body: the places that its shape names, its colliders, and the arms that hold its wheels.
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
  Ref<SceneObject> bodyCenter;  // its scale is the body's size
  Ref<SceneObject> turboTrailPos, engine, antennaHalo;
  std::vector<Ref<SceneObject>> wheelLegs;  // left and right, from the front; +x points to the hub
  Ref<BoxCollider> worldCollider;           // on the layer "WheelCollider": meets the ground and walls
  Ref<Collider> bumper;                     // on "OnlyBotCollision": meets other robots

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
  Box hullBox;
  std::string arms;  // the shape that is shown

  void Created() override;
  void AddColliders();
  BoxCollider& AddSolid(const Box& box, std::string_view layer);
};
