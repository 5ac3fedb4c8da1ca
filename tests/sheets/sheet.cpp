#include "sheets/sheet.h"

#include <cstdlib>
#include <filesystem>

#include "base/text.h"
#include "support/test_game.h"

std::string SheetFile(std::string_view name) {
  const char* wanted = std::getenv("PICTURES");
  const std::string folder = wanted ? wanted : BuiltPath("pictures");
  std::filesystem::create_directories(folder);
  return Text(folder, "/", name);
}
