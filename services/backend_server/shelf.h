// What the backend serves: the game's pack, and over it the operator's files in DATA/content/, which are
// named as in the game's own content folder. They are read at each use, so a change needs no restart.
#pragma once
#include <optional>
#include <string>

#include "base/content.h"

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
    Content::Read(name, rules);
    if (!TimeOfChange(name)) return rules;
    JsonNotes notes;  // a value that is mistyped leaves the shipped one
    ReadJson(Record(name).value_or(Json::Object()), rules, notes);
    Complain(name, notes);
    return rules;
  }

  // For the start: takes the operator's prices for this server's own, and says in the log what is wrong with
  // any of the files. Gives their number.
  size_t TakeFiles() const;

  // Letters, digits, dashes and inner dots: what a name from outside must be before it is part of a path.
  static bool IsPlainName(std::string_view name);

 private:
  std::string folder;
  std::optional<std::string> OwnFile(const std::string& name) const;
  void Complain(const std::string& record, const JsonNotes& notes) const;
};

// JSON with every one of these signs escaped, so that no text in it can pass for a separator.
std::string DumpWithout(std::string_view signs, const Json& json);
