/*
 * Reads whole files, replaces them by way of a second file that is renamed, and lists folders;
 * failure comes back as a value.
 */
#include "base/files.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "base/digest.h"
#include "base/text.h"

namespace fs = std::filesystem;

std::optional<std::string> ReadFile(const std::string& path) {
  const std::ifstream file(path, std::ios::binary);
  if (!file) return std::nullopt;
  std::ostringstream text;
  text << file.rdbuf();
  return std::move(text).str();
}

bool WriteFile(const std::string& path, const std::vector<std::string_view>& parts) {
  const std::string unfinished = path + "." + NewId();
  std::ofstream file(unfinished, std::ios::binary);
  for (const std::string_view part : parts) file << part;
  // Closing flushes what is still buffered, so only after it does the stream tell whether all was
  // written.
  file.close();
  std::error_code error;
  if (file) fs::rename(unfinished, path, error);
  if (file && !error) return true;
  // In errno callers find the reason.
  const int reason = error ? error.value() : errno;
  // Removing may change errno, so the reason is taken before and put back after.
  fs::remove(unfinished, error);
  errno = reason;
  return false;
}

std::vector<std::string> FilesBelow(const std::string& folder) {
  std::vector<std::string> files;
  std::error_code error;
  constexpr auto Readable = fs::directory_options::skip_permission_denied;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, Readable, error))
    if (entry.is_regular_file()) files.push_back(entry.path());
  // The order of a directory walk is unspecified.
  std::ranges::sort(files);
  return files;
}
