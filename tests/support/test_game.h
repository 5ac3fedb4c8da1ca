// The game for the length of one test: headless, stepped by the test, and gone without a trace afterwards.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "base/pack.h"

// With no content but what the test puts there.
class EmptyGame {
 public:
  EmptyGame();
  ~EmptyGame();
  EmptyGame(const EmptyGame&) = delete;

  // Content as files would have it: Put("templates/Door", R"({...})").
  void Put(std::string name, std::string_view text);
  void Load(std::string_view scene);
  void Run(float seconds);
  bool RunUntil(const std::function<bool()>& condition, float mostSeconds);  // says whether it came to hold
  // Runs frames until every web request, and each that follows
  // from it, is answered. Takes one frame of game time.
  void AwaitAnswers();

  float frameTime = 1 / 60.f;
  std::function<void()> beforeFrame;

 protected:
  Pack pack;
};

// With all of the game's content.
class TestGame : public EmptyGame {
 public:
  TestGame();
};

// A file or folder beside the game's program, and one in the repository.
std::string BuiltPath(std::string_view name);
std::string SourcePath(std::string_view name);

// Called by what depends on how busy the machine is. Where ctest runs a test whose file lacks the line
// "// LABELS real_time", it throws.
void CheckIsLabelled();
