// One play of a sound, within sound/. Its time runs whether or
// not it has a voice, and whether or not there is a device.
#pragma once
#include "objects/scene.h"
#include "sound/hearing.h"
#include "sound/sound_source.h"

struct Playback {
  Asset<Sound> sound;
  int variant = 0;
  SoundGroup group = SoundGroup::World;
  Ref<SoundSource> source;  // while there is one, settings and place follow it
  SoundSettings settings;
  Vector3 place;
  Ref<Scene> scene;  // without a source: where it sounds, and with which it ends
  float volumeFactor = 1, delay = 0, time = 0;
  bool isLooped = false, isOneShot = false, isPaused = false;
  bool isNew = true;  // the time of the frame in which it begins, maybe a long one, has passed before it
  bool isOver = false, hasRunOut = false;  // over, and that by itself

  Tracked movement;
  Heard heard;
  std::optional<int> voice;

  static std::vector<Playback>& All();
  static Playback& Begin(const Asset<Sound>& sound, const SoundSettings& settings);
  bool IsOf(const SoundSource& one) const { return source == &one && !isOver; }
  bool IsSounding() const { return !isOver && !isPaused && delay <= 0; }
  void Advance(float seconds);
};
