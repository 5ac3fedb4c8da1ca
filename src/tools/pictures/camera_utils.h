// Pictures of what a camera sees, without the interface, and of textures.
#pragma once
#include <string>

#include "picture/snapshot.h"

class Camera;
class Texture;

class CameraUtils {
 public:
  static std::string screenshotFolder();  // --screenshots FOLDER, or beside the settings
  // Also goes into a PNG file there. What the second camera sees lies over it.
  static Snapshot TakeScreenshot(Camera& camera, int width, int height, Camera* additionalCamera = nullptr);
  static bool SaveTextureToFile(const Texture& texture, const std::string& file);  // and shows it
};
