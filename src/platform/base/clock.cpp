/*
 * Moves game time on once a frame, then lets physics catch up in equal steps while BeginStep says
 * true.
 */
#include "base/clock.h"

#include <algorithm>
#include <chrono>
#include <cmath>

double Clock::Utc() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

double Clock::SinceUtc(std::int64_t time, double now) {
  const double since = now - static_cast<double>(time);
  return since < 0 ? INFINITY : since;
}

void Clock::SetStepTime(float seconds) {
  // A step of zero would keep BeginStep true forever and divide by zero in StepShare.
  stepTime = std::max(seconds, 0.001f);
}

void Clock::BeginFrame(float seconds) {
  constexpr float LongestFrame = 0.1f;
  frameTime = std::clamp(seconds, 0.f, LongestFrame) * std::max(timeScale, 0.f);
  now += frameTime;
  unscaledFrameTime = seconds;
  unscaled += seconds;
  frameNumber++;
}

bool Clock::BeginStep() {
  // With now at 0.05 and steps of 0.018, two are due; 0.014 remains, a StepShare of about 0.78.
  inStep = stepped + stepTime <= now;
  if (inStep) stepped += stepTime;
  return inStep;
}

float Clock::StepShare() {
  return std::clamp(static_cast<float>((now - stepped) / stepTime), 0.f, 1.f);
}

void Clock::Reset() {
  now = unscaled = stepped = 0;
  frameTime = unscaledFrameTime = 0;
  stepTime = 0.018f;
  frameNumber = 0;
  inStep = false;
  timeScale = 1;
}
