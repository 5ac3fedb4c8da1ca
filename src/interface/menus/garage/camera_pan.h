// Swings the garage's camera round the chosen part while its panel is dragged.
#pragma once
#include "physics/layer_rules.h"
#include "widgets/pointer.h"

class Camera;

class CameraPan : public PointerListener {
  MEMBERS(CameraPan);
  static constexpr float Nearest = 2, Farthest = 14;

  FIELD(Ref<Camera>, camera);
  FIELD(Ref<Panel>, anchorPos);  // in the middle of what the panels leave free; what is looked at shows there
  FIELD(LayerSet, raycastMaskForViewBounds);  // the camera stops before what is on these
  FIELD(Vector3, defaultAngles);
  FIELD(Vector3, rearAngles);

  Vector3 lookAngles;
  float lookDistance = 10;
  Event<> dragged, letGo;                  // the view; any number of steps, then the end
  Event<Vector2> tapped;                   // at a pixel
  std::function<bool(Vector2)> takesHold;  // whether what lies at a pixel is pulled there instead of the view
  Event<Vector2> pulled;                   // to a pixel
  bool IsPulled() const { return isPulling && wasDragged; }

  // What the player has zoomed to holds for as long as target and distance stay the same.
  void LookAt(SceneObject& target, float distance, Vector3 localPos = {});
  void LookFromBehind(bool isWanted);  // swings round only when that changes
  void Zoom(float distance);
  static Vector2 DegreesOf(const PointerMove& move);  // by which a drag turns what is looked at
  Vector2 MiddleOfView() const;                       // the pixel where the marker is, or soon will be

  Dragging Drags() const override { return Dragging::AtOnce; }
  void DragBegan(const PointerMove& move) override { isPulling = takesHold && takesHold(move.start); }
  void Dragged(const PointerMove& move) override;
  void Released(const PointerMove& move) override;
  bool Scrolled(float notches) override;

 private:
  Ref<SceneObject> targetTransform;
  Vector3 targetLocalPos;
  float givenDistance = 0;
  bool isCut = true, isBehind = false;
  Rotation lookAnglesLerped;
  float lookDistanceLerped = 0, currentDistSpeed = 0;
  Vector3 lookAtWorldPosLerped, currentCamSpeed;
  Vector3 middle, middleSpeed;  // in shares of the screen
  bool wasDragged = false, isPulling = false;

  void Enabled() override;
  void Update() override;
  Pose StandFor(Rotation way, float distance) const;
  float DistanceBeforeWall() const;
};
