// One file that holds all baked content under names such as "templates/Player". Loading maps it into memory;
// every entry begins at a multiple of 16 bytes.
#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Pack {
 public:
  void Add(std::string name, std::string bytes);
  void Add(const Pack& other);
  bool Save(const std::string& path) const;
  static std::optional<Pack> Load(const std::string& path);  // none where it is missing or damaged

  std::optional<std::string_view> Find(std::string_view name) const;
  std::vector<std::string_view> NamesIn(std::string_view folder) const;
  // What was read of a file no longer counts as memory in
  // use. All stays valid, and comes back when it is read.
  void ReleasePages() const;

 private:
  std::map<std::string, std::string_view, std::less<>> entries;
  std::vector<std::shared_ptr<const void>> held;  // what the entries point into
  std::vector<std::string_view> mappedFiles;
};
