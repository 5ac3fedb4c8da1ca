// Listens to a test's game: while it lives, sounds are mixed into memory instead of loudspeakers.
#pragma once
#include <vector>

class EmptyGame;
class SoundDevice;

struct Recording {
  std::vector<float> left, right;
  float Loudness() const;                // LUFS, of the whole
  float Balance() const;                 // dB by which the right is louder than the left
  float Frequency() const;               // Hz, where it is one tone
  float LevelAt(float frequency) const;  // the height of that tone on the left
};

class Recorder {
 public:
  explicit Recorder(EmptyGame& game);
  ~Recorder();
  Recorder(const Recorder&) = delete;
  Recording Record(float seconds);  // runs the game meanwhile

 private:
  EmptyGame& game;
  SoundDevice* device;
};
