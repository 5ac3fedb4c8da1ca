// Where a robot is for the camera.
#include "camera/aim_ray.h"
#include "core/frame_context.h"
#include "robot/player.h"

// Angles are taken to the robot's middle, so centerPosition must be up to date. Half the field of
// view counts to either side.
void Player::UpdateAngleFromCameraEtc() {
  const FrameContext& frame = FrameContext::Current();
  const Vector3 way = centerPosition - frame.cameraPose.position;
  distanceFromCamera = Length(way);
  angleFromCamera = Angle(CrosshairRay().direction, way);
  inCameraFOVView = angleFromCamera < frame.fieldOfView / 2;
}
