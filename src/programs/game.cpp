/*
 * Reads the command line, then opens, runs and closes the game; exits with 2 for unusable options,
 * 0 for help or a run without logged errors, else 1.
 */
#include <cstdio>

#include "base/log.h"
#include "objects/game.h"

int main(int count, char** arguments) {
  std::string error;
  const std::optional<StartOptions> options = ReadStartOptions({arguments + 1, arguments + count}, error);
  if (!options || options->wantsHelp) {
    std::fprintf(options ? stdout : stderr, "%s%s%s", error.c_str(), options ? "" : "\n",
                 StartHelp().c_str());
    return options ? 0 : 2;
  }
  const bool isOpen = Game::Open(*options);
  if (isOpen) Game::Run();
  Game::Close();
  return isOpen && Log::errors == 0 ? 0 : 1;
}
