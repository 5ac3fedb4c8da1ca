/*
 * Gives its owner a newly named folder among the system's temporary files, and deletes it with all
 * its contents afterwards.
 */
#pragma once
#include <filesystem>
#include <string>

#include "base/digest.h"
#include "base/text.h"

class TemporaryFolder {
 public:
  TemporaryFolder() { std::filesystem::create_directories(path); }
  ~TemporaryFolder() { std::filesystem::remove_all(path); }
  TemporaryFolder(const TemporaryFolder&) = delete;
  const std::string path = std::filesystem::temp_directory_path() / NewId();
};
