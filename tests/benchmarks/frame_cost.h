// What drawing costs where several threads share it. Software GL shapes and sorts triangles on the game's own
// thread and fills pixels on the others, so a frame takes at least the own thread's time.
#pragma once
#include <functional>
#include <string>

struct FrameCost {
  double wall = 0, ownThread = 0,
         allThreads = 0;  // milliseconds; only an idle machine gives a true wall time

  static FrameCost Now();  // since some moment long ago
  static FrameCost Of(const std::function<void()>& work);
  static FrameCost LeastOf(int runs, const std::function<void()>& work);
  FrameCost Since(const FrameCost& before) const;
  FrameCost Least(const FrameCost& other) const;
  std::string Told() const;
};

// Before the first display opens: software GL takes all cores as in the game, unless LP_NUM_THREADS is set.
void DrawOnAllCores();

// Draws the same picture so many times. It waits after
// each pass, so their sum takes longer than a frame does.
void PrintPasses(int runs);
