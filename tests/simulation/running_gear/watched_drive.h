// A test drive that a camera follows, since running gear that nobody sees or hears does nothing.
#pragma once
#include "objects/scene.h"
#include "picture/camera.h"
#include "sound/listener.h"
#include "sound/sound_source.h"
#include "support/test_drive.h"

class WatchedDrive : public TestDrive {
 public:
  WatchedDrive() {
    camera.Add<Camera>();
    camera.Add<Listener>();
    beforeFrame = [this, measure = beforeFrame] {
      measure();
      if (robot) camera.local = {robot->Object().Position() + eye, Along(-eye)};
    };
  }

  // None while the robot does not play it.
  SoundSource* Playing(const std::string& sound) const {
    for (SoundSource* source : robot->Object().AllBelow<SoundSource>())
      if (source->sound == Sound::Named(sound) && source->IsPlaying()) return source;
    return nullptr;
  }

  Vector3 eye{0, 3, -8};
  SceneObject& camera = Scenes::Active().Add("Camera");
};
