#include <malloc.h>

#include <cstdio>

#include "base/log.h"
#include "objects/game.h"

// The software renderer takes and frees memory for every draw. Handing it back to the kernel each time makes
// frames three times slower.
static void KeepFreedMemory() {
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TOP_PAD, 64 << 20);
}

int main(int count, char** arguments) {
  KeepFreedMemory();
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
