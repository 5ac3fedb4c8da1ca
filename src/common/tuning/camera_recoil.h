// How the view jolts after a shot or a blast, by the seconds since.
#pragma once
#include <string_view>

#include "base/curve.h"
#include "tuning/updatable_scriptable.h"

struct CameraRecoil : UpdatableScriptable {
  MEMBERS(CameraRecoil, UpdatableScriptable);

  // Turning, in degrees
  FIELD(CurveRange, eulerX);
  FIELD(CurveRange, eulerY);
  FIELD(CurveRange, eulerZ);
  FIELD(float, eulerTimeMultiplier) = 1;  // above 1000 it doesn't turn
  FIELD(float, eulerDelay) = 0;
  FIELD(bool, randomFlipEulerZ) = false;
  FIELD(bool, randomizeValues) = false;
  FIELD(float, randomTimeAdd) = 0;

  // Moving, in metres
  FIELD(CurveRange, posX);
  FIELD(CurveRange, posY);
  FIELD(CurveRange, posZ);
  FIELD(float, posTimeMultiplier) = 1;  // above 1000 it doesn't move
  FIELD(float, posDelay) = 0;

  FIELD(float, duration) = 3;
  FIELD(float, minMagnitudeToShow) = 0.01f;

  // A shot draws the same chances in every frame, since they follow from the frame in which it fell.
  Vector3 GetEulerAnglesAtTimeSinceShot(float time, bool delay, int frameStarted) const;
  Vector3 GetPositionAtTimeSinceShot(float time, bool delay) const;

  // By its file in content/tuning/recoil/; none for an empty or unknown name.
  static const CameraRecoil* Named(std::string_view name);
};
