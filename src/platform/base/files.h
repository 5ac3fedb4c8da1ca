#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

std::optional<std::string> ReadFile(const std::string& path);
// Whole or not at all: a run that is cut off leaves the old file as it was.
bool WriteFile(const std::string& path, const std::vector<std::string_view>& parts);
std::vector<std::string> FilesBelow(const std::string& folder);  // sorted; none where there is no such folder
