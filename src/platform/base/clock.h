// Time in seconds. Game time stands still while a frame
// runs, and may be slowed, stopped, or stepped by tests.
#pragma once
#include <cstdint>

constexpr float LongAgo = -100;  // for the time of what has not happened yet

class Clock {
 public:
  static float Now() { return static_cast<float>(now); }
  static float Since(float time) { return Now() - time; }
  static float FrameTime() { return frameTime; }  // 0 while time stands still
  static float StepTime() { return stepTime; }
  static std::int64_t FrameNumber() { return frameNumber; }
  static bool InStep() { return inStep; }
  static double Unscaled() { return unscaled; }  // as the player's watch runs
  static float UnscaledFrameTime() { return unscaledFrameTime; }
  // How far this frame lies between the last physics step and the next one, from 0 to 1.
  static float StepShare();
  static double Utc();  // since 1970
  // How long ago that was. A time to come was noted while the clock was wrong, and counts as long ago.
  static double SinceUtc(std::int64_t time, double now = Utc());

  static inline float timeScale = 1;
  static void SetStepTime(float seconds);

  // For the frame loop: begins a frame that took this long. A slow frame counts for at most 0.1 s.
  static void BeginFrame(float seconds);
  // For the frame loop: true for each physics step that is due.
  static bool BeginStep();
  static void Reset();

 private:
  static inline double now = 0, unscaled = 0, stepped = 0;
  static inline float frameTime = 0, unscaledFrameTime = 0, stepTime = 0.018f;
  static inline std::int64_t frameNumber = 0;
  static inline bool inStep = false;
};
