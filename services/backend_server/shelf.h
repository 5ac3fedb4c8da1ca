// What the backend serves: the game's pack, and over it the operator's files in DATA/content/, which are
// named as in the game's own content folder. They are read at each use, so a change needs no restart.
#pragma once
#include <optional>
#include <string>

#include "base/json.h"

class Shelf {
 public:
  explicit Shelf(const std::string& dataFolder);

  // "languages/germanTranslation.txt": the operator's file, or else the pack's.
  std::optional<std::string> File(const std::string& name) const;
  // "tuning/GunSettings": the pack's record, with those keys replaced that the operator's has.
  std::optional<Json> Record(const std::string& name) const;
  std::optional<std::int64_t> TimeOfChange(const std::string& recordName) const;  // none where there is none

  template <class Rules>
  Rules Read(const std::string& name) const {
    Rules rules;
    JsonNotes ignored;
    if (const std::optional<Json> json = Record(name)) ReadJson(*json, rules, ignored);
    return rules;
  }

  // Letters, digits, dashes and inner dots: what a name from outside must be before it is part of a path.
  static bool IsPlainName(std::string_view name);

 private:
  std::string folder;
  std::optional<std::string> OwnFile(const std::string& name) const;
};

// JSON with every one of these signs escaped, so that no text in it can pass for a separator.
std::string DumpWithout(std::string_view signs, const Json& json);
