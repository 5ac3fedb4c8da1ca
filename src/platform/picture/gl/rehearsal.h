// Drivers finish a program at its first draw in each state, which takes the software renderer up to a quarter
// of a second. A rehearsal has that done for many draws at once, and at a time of our choice.
#pragma once
#include <functional>
#include <string>
#include <utility>

class Rehearsal {
 public:
  // What `draw` draws is only noted, and the driver then gets ready for all of it. So it must draw nothing
  // that is to be kept. Bind pictures and target anew afterwards.
  static void Of(const std::function<void()>& draw);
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
