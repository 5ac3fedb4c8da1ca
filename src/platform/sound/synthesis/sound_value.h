// A number in a recipe. "900>200@0.08" falls from 900 to 200 in 0.08 s, "80~120" is drawn anew for each
// variant,
// "*wave(5,0.2)" swings, "*wander(2,0.3)" drifts, and "2n" is twice the note being played.
#pragma once
#include "sound/synthesis/signal.h"

class SoundValue {
 public:
  explicit SoundValue(std::string_view text = "0");
  bool Moves() const { return points.size() > 1 || wave.depth != 0 || wander.depth != 0; }
  float Draw(SignalFrame& frame) const {
    return points.front().Draw(frame);
  }  // its start, for what cannot move
  SignalCourse Trace(SignalFrame& frame) const;

 private:
  struct Point {
    float low = 0, high = 0, time = 0;
    bool isOfNote = false;
    float Draw(SignalFrame& frame) const {
      return frame.random.Real(low, high) * (isOfNote ? frame.note : 1);
    }
  };
  struct Swing {
    float rate = 0, depth = 0;
  };
  std::vector<Point> points;
  Swing wave, wander;

  Signal ThroughPoints(SignalFrame& frame, int span) const;
  void AddWave(Signal& course, const SignalFrame& frame) const;
  void AddWander(Signal& course, SignalFrame& frame) const;
};
