// One wheel's place on a robot: its spring, its hit box, and the pieces of the shape that follow it. Pads,
// skids and the ends of tracks are wheels too.
#pragma once
#include "objects/component.h"

struct CustomPlacement;
class Player;
class SprungWheel;
class Visual;
class WheelSkid;

class Wheel : public Component {
  MEMBERS(Wheel);
  int index = 0;
  Ref<SprungWheel> collider;  // on the same object, which stands where the spring is fully compressed
  Ref<SceneObject> visual;    // the hub: sprung and steered
  Ref<SceneObject> edge;      // below it, and spins
  Ref<WheelSkid> skid;

  // On a new child of the shape, at its anchor for this wheel; none without one.
  static Wheel* Mount(Visual& shape, int index, Player& player);
  void Fit(const CustomPlacement& placement);  // again whenever the body changes

  Player& Robot() const;
  bool IsFront() const { return index < 2; }
  bool IsRear() const { return index / 2 == 1; }
  float Side() const { return index % 2 ? 1.f : -1.f; }  // 1 on the right
  float Radius() const;
  Vector3 Hub() const;           // as the shape sees it
  Vector3 ContactPoint() const;  // in the world, under the hub as it is seen
  bool HasGround() const;
  bool IsShotOff() const;                // never tracks and pads
  float Speed() const { return speed; }  // of its tread, in metres a second

  // What is seen. The way is how far the ground has passed under it, forwards; none in the air.
  void Roll(std::optional<float> way, float seconds);
  void Show(float steerAngle, float seconds);

 private:
  // Something that turns about the robot's length to join hub and hull.
  struct Arm {
    Ref<SceneObject> object;
    Pose rest;
    Vector3 toHull;  // from the hub at rest
  };
  Ref<Player> player;
  Vector3 restPlace;  // of the hub
  Ref<SceneObject> hitBox;
  std::vector<Arm> arms;
  float extension = 0, spinAngle = 0, speed = 0;
  Ref<SceneObject> joined;  // the part of the body that carries it
  float folded = 0;         // as that is in flight, from 0 to 1

  void PhysicsStep() override;
  void TakePieces(Visual& shape);
  float RestExtension() const;
  float WantedExtension() const;
  bool IsPlacedInSteps() const;  // its hit box, or else in frames
  void FitHitBox();
  void PlaceHitBox();
  void SwingArms();

  // carried_wheel.cpp
  void JoinCarrier(SceneObject& carrier);
  void GoWithCarrier(float steerAngle, float seconds);
};
