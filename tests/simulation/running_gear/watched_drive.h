// A test drive that can be watched from afar, since running gear that nobody sees or hears does nothing.
#pragma once
#include "camera/camera_manager.h"
#include "core/screen_state.h"
#include "objects/scene.h"
#include "sound/sound_source.h"
#include "support/test_drive.h"

class WatchedDrive : public TestDrive {
 public:
  WatchedDrive() {
    CameraManager::SetMenuViewpoint(viewpoint);
    beforeFrame = [this, measure = beforeFrame] {
      measure();
      ScreenState::Current().mainMenuVisible = eye.has_value();
      if (robot && eye) viewpoint.local = {robot->Object().Position() + *eye, Along(-*eye)};
    };
  }

  // None while the robot does not play it.
  SoundSource* Playing(const std::string& sound) const {
    for (SoundSource* source : robot->Object().AllBelow<SoundSource>())
      if (source->sound == Sound::Named(sound) && source->IsPlaying()) return source;
    return nullptr;
  }

  std::optional<Vector3> eye;  // from the robot; the camera follows as in a match until it is set
  SceneObject& viewpoint = Scenes::Active().Add("Viewpoint");
};
