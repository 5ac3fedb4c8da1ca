// What the crosshair points at, and how the physics of the robots near it stand. "/aim" in the chat shows it
// for the player's own view; "/taim" hovers over one robot after the other, and logs each frame in which a
// cast misses the robot that it looks at.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"
#include "objects/update_order.h"

class Image;
class Label;
class Player;

class AimingDescription : public Component {
  MEMBERS(AimingDescription);
  static constexpr int order = UpdateOrder::Hud;
  static inline Ref<AimingDescription> Instance;  // none until it is first shown in a scene
  static inline float switchViewTime = 0.3f;
  FIELD(Ref<Image>, img);
  FIELD(Ref<Label>, desc);
  FIELD(Ref<Label>, playerDesc);

  static void ToggleShow();
  static void ToggleShowAutoViewer(float seconds);

 private:
  struct PlayerWithAngle {
    Player* player;
    float angle;
  };
  bool autoViewer = false;
  float timeLastSwitchedViews = -1000;
  Ref<Player> currentViewingPlayer;

  void Created() override;
  void PhysicsStep() override;
  void LateUpdate() override;
  void HoverOverRobot(Pose& camera);
  bool IsViewing() const;
  void DescribeHit(const Ray& sight);
  std::vector<PlayerWithAngle> ByAngle(const Pose& camera);
};
