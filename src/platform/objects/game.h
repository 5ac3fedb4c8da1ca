// The running game: one frame after the other, in the order that game.cpp lists.
#pragma once
#include "base/event.h"
#include "objects/start_options.h"

class Game {
 public:
  // Says why in the log where it can't start.
  static bool Open(const StartOptions& options);
  static const StartOptions& Options() { return options; }
  static void RunFrame(float seconds);
  static bool IsFrameDrawn();  // offscreen, most are not
  static void Run();           // until Quit, or until the options' time is over
  static void Quit() { isOver = true; }
  static void Close();

  static inline int targetFrameRate = 60;  // 0 runs as fast as the display lets it
  static inline Event<> opening;   // content and stores are there; after a Quit, nothing more is opened
  static inline Event<> opened;    // so is the display; the first scene follows
  static inline Event<> quitting;  // before anything is destroyed

 private:
  static inline StartOptions options;
  static inline bool isOver = false;
  static void GoOffscreen();
  static void KeepPictures();
};
