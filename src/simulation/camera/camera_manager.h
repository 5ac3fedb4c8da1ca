// What many need to know of the view, whichever camera shows it. Where it stands is in FrameContext.
#pragma once
#include "base/space.h"
#include "objects/layers.h"

class Camera;
class SceneObject;

class CameraManager {
 public:
  static Camera* MainCamera();  // the one on the screen; none in a scene without any

  static float Default_Game_FOV();  // the player's choice, for a screen of 16:9
  static float AdjustedFOVForScreen(float regularFOV);

  // While ScreenState says that their screen shows, the game camera stands where these objects do.
  static void SetMenuViewpoint(SceneObject& viewpoint);
  static void SetGarageViewpoint(SceneObject& viewpoint);
  static SceneObject* ScreenViewpoint();  // none while neither shows

  static LayerMask GeometryRaycastMask();    // all that blocks sight
  static LayerMask OnlyPlayerRaycastMask();  // the parts of robots
  static LayerMask PlayerRaycastMask();      // both

  // Degrees from the crosshair to the nearest living teammate; 1000 without any.
  static float NametagSmallestCameraAngle();

  // For the game camera, in each frame.
  static void UpdateCursorMode();
  static void UpdateCachedPosRot();
};
