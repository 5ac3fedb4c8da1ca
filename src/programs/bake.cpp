// bake CONTENT PACK CACHE: makes the game's pack from the folder of authored files.
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <filesystem>

#include "base/bake.h"

// Any change of code runs the bake again; few of them change the pack, and it is large.
static bool IsUpToDate(const char* file, const std::string& digest) {
  const std::optional<Pack> old = Pack::Load(file);
  if (!old || old->Find("digest") != digest) return false;
  std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now());
  return true;
}

// A bake that was stopped leaves what it had written, which may be half a gigabyte.
static void DropUnfinished(const std::filesystem::path& pack) {
  for (const auto& entry : std::filesystem::directory_iterator(absolute(pack).parent_path()))
    if (entry.path().stem() == pack.filename()) std::filesystem::remove(entry);
}

static std::string Today() {
  const std::time_t now = std::time(nullptr);
  char text[16] = "";
  if (const std::tm* day = std::gmtime(&now)) std::strftime(text, sizeof text, "%Y-%m-%d", day);
  return text;
}

int main(int count, char** arguments) {
  if (count != 4) {
    std::fprintf(stderr, "usage: bake CONTENT PACK CACHE\n");
    return 2;
  }
  DropUnfinished(arguments[2]);
  Baked baked = BakeFolder(arguments[1], arguments[3]);
  for (const BakeError& error : baked.errors)
    std::fprintf(stderr, "%s:%d: error: %s\n", error.file.c_str(), error.line, error.text.c_str());
  if (!baked.errors.empty()) return 1;
  baked.pack.Add("digest", baked.digest);
  baked.pack.Add("app_build_time.txt", Today());
  if (IsUpToDate(arguments[2], baked.digest) || baked.pack.Save(arguments[2])) return 0;
  std::fprintf(stderr, "can't write %s: %s\n", arguments[2], std::strerror(errno));
  return 1;
}
