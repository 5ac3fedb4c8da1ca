// Swings the garage's camera round the chosen part while its panel is dragged.
#pragma once
#include "widgets/pointer.h"

class Camera;

class CameraPan : public PointerListener {
  MEMBERS(CameraPan);
  static constexpr float Nearest = 2, Farthest = 14;  // the halls are clear that far from the stand

  FIELD(Ref<Camera>, camera);
  FIELD(Vector3, defaultAngles);
  FIELD(Vector3, rearAngles);

  Vector3 lookAngles;
  float lookDistance = 10;
  bool isDragged = false;
  Event<Vector2> tapped;  // at a pixel

  // What the player has zoomed to holds for as long as target and distance stay the same.
  void LookAt(SceneObject& target, float distance);
  void LookFromBehind(bool isWanted);  // swings round only when that changes
  void Zoom(float distance);

  Dragging Drags() const override { return Dragging::AtOnce; }
  void Dragged(const PointerMove& move) override;
  void Released(const PointerMove& move) override;
  bool Scrolled(float notches) override;

 private:
  Ref<SceneObject> targetTransform;
  float givenDistance = 0;
  bool isCut = true, isBehind = false;
  Rotation lookAnglesLerped;
  float lookDistanceLerped = 0, currentDistSpeed = 0;
  Vector3 lookAtWorldPosLerped, currentCamSpeed;

  void Enabled() override;
  void Update() override;
};
