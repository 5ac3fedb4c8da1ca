// What content puts on an object to make it sound without code of its own.
#pragma once
#include "effects/distant_sound.h"
#include "objects/component.h"
#include "objects/update_order.h"
#include "physics/contact.h"

class Particles;
class SoundSource;

class PlaySoundOnEnable : public Component, public DistantSound {
  MEMBERS(PlaySoundOnEnable, DistantSound);
  FIELD(SoundSettings, settings);

 private:
  void Enabled() override;
};

// Through the SoundPlayer of its object. Where there are Particles beside it, it also sounds when they land.
class PlaySoundOnCollision : public Component, public ContactListener {
  MEMBERS(PlaySoundOnCollision);
  FIELD(Asset<Sound>, sound);
  FIELD(int, maxSoundsPerEnable) = 0;  // 0: any number
  FIELD(bool, isTrigger) = false;      // it also sounds when something enters

  void TryPlaySound();

 private:
  Ref<Particles> particles;
  int soundsSinceEnable = 0;

  void Enabled() override { soundsSinceEnable = 0; }
  void FirstFrame() override;
  void Update() override;
  void TouchBegan(const Contact&) override { TryPlaySound(); }
  void TriggerEntered(Collider&, Collider&) override;
};

// A sound that fills a box around its object, and is heard from the box's nearest point.
class AudioCube : public Component {
  MEMBERS(AudioCube);
  static constexpr int order = UpdateOrder::Effects;  // after the camera
  FIELD(Vector3, size){1, 1, 1};
  FIELD(Ref<SceneObject>, audioSourceChild);

 private:
  void LateUpdate() override;
};

// Keeps the SoundSource beside it playing while its place is shown: a hall of the garage, or else the map.
class AmbientLoop : public Component {
  MEMBERS(AmbientLoop);
  FIELD(bool, isHangarHuman) = false;
  FIELD(bool, isHangarAlien) = false;

 private:
  Ref<SoundSource> audioSource;

  bool IsWanted() const;
  void Created() override;
  void Update() override;
};

// The air that rushes past the own robot in a long jump or fall. It brings its own source.
class WindSound : public Component {
  MEMBERS(WindSound);
  static float VolumeAt(float speed);

 private:
  Ref<SoundSource> audio;

  void Created() override;
  void Update() override;
};
