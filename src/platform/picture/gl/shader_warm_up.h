// Shader warm-up. Drivers finish a program at its first draw in each state, which takes the software renderer
// up to a quarter of a second. A warm-up has that done for many draws at once, and at a time of our choice.
#pragma once
#include <functional>
#include <string>
#include <utility>

// The driver gets ready by drawing. So after each of these, bind pictures and target anew.
class ShaderWarmUp {
 public:
  // What `draw` draws is only noted, so it must draw nothing that is to be kept. The driver gets ready for
  // it while the game goes on.
  static void Begin(const std::function<void()>& draw);
  static void Continue();    // once a frame; it never waits
  static void Finish();      // waits for all that was begun
  static void FinishSoon();  // the same, but leaves what isn't drawn at once to the next frames, one to each
  static bool IsRunning();

  static bool TakesDraw();  // asked before every draw, which is left out if so
};

// Lists the programs that are drawn or rehearsed in a state for the first time in its life. For tests and
// benchmarks, since it slows every draw.
struct FirstDraws {
  FirstDraws();
  ~FirstDraws();
  std::string Take() { return std::exchange(programs, ""); }
  std::string programs;
};
