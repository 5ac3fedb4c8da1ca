/*
 * Gives the mixer a loopback device and collects what it renders, one block of sound for each
 * frame of the game. The mixer owns the device, and the Recorder only keeps a pointer to it for
 * Record.
 */
#include "support/recorder.h"

#include <complex>

#include "sound/mixer.h"
#include "sound/sound_device.h"
#include "sound/synthesis/loudness.h"
#include "support/test_game.h"

float Recording::Loudness() const {
  return LoudnessOf({left, right}, true);
}
float Recording::Balance() const {
  return LoudnessOf({right}, true) - LoudnessOf({left}, true);
}

float Recording::Frequency() const {
  int rises = 0;
  // A tone rises through zero once in each period, so 880 rises in two seconds make 440 Hz.
  for (size_t t = 1; t < left.size(); t++) rises += left[t - 1] < 0 && left[t] >= 0;
  return static_cast<float>(rises) * SampleRate / left.size();
}

float Recording::LevelAt(float frequency) const {
  std::complex<double> sum;
  for (size_t t = 0; t < left.size(); t++)
    sum += std::polar(1.0, FullTurn * frequency * t / SampleRate) * double(left[t]);
  return static_cast<float>(2 * std::abs(sum) / left.size());
}

Recorder::Recorder(EmptyGame& heardGame) : game(heardGame) {
  std::unique_ptr<SoundDevice> opened = SoundDevice::OpenLoopback();
  if (!opened) throw std::runtime_error("there is no loopback device");
  device = opened.get();
  Mixer::Open(std::move(opened));
}

Recorder::~Recorder() {
  Mixer::Open(nullptr);
}

Recording Recorder::Record(float seconds) {
  Recording recording;
  std::vector<float> frame(2 * std::lround(game.frameTime * SampleRate));
  const auto keepFrame = [&] {
    device->Render(frame);
    for (size_t i = 0; i < frame.size(); i++) (i % 2 ? recording.right : recording.left).push_back(frame[i]);
    return false;
  };
  game.RunUntil(keepFrame, seconds);
  return recording;
}
