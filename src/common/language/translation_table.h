// One language's texts, from lines of "english text==its translation".
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

class TranslationTable {
 public:
  explicit TranslationTable(std::string_view file = "");
  bool IsEmpty() const { return texts.empty(); }

  // In capitals, or with a capital first, where the source is.
  std::optional<std::string> Find(const std::string& source) const;

 private:
  std::unordered_map<std::string, std::string> texts;
};
