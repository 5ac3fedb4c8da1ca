// What is authored, by name: Content::Read("tuning/RobotTemplate", record).
#pragma once
#include "base/json.h"
#include "base/pack.h"

class Content {
 public:
  static bool Open(const std::string& packPath);
  static void Use(Pack newPack);
  static int Edition() { return edition; }  // changes with the pack, for whoever keeps something read from it
  static const Pack& All() { return pack; }

  // Says whether there is such a record. What is odd in it was refused when the pack was made, or is logged.
  template <class T>
  static bool Read(const std::string& name, T& record) {
    const std::optional<Json> json = Find(name);
    if (!json) return false;
    JsonNotes notes;
    ReadJson(*json, record, notes);
    Report(name, notes);
    return true;
  }
  static std::optional<Json> Find(const std::string& name);

 private:
  static void Report(const std::string& name, const JsonNotes& notes);
  static inline Pack pack;
  static inline int edition = 0;
};

// For the bake: how the records of a folder are checked. Entered beside the record's class:
//   static const bool templatesAreKnown = ContentKind::Enter<RobotTemplate>("tuning/robots");
struct ContentKind {
  std::string folder;
  void (*check)(const Json&, JsonNotes&);

  static std::vector<ContentKind>& All() {
    static std::vector<ContentKind> all;
    return all;
  }
  static bool Enter(std::string folder, void (*check)(const Json&, JsonNotes&)) {
    All().push_back({std::move(folder), check});
    return true;
  }
  template <class T>
  static bool Enter(std::string folder) {
    return Enter(std::move(folder), [](const Json& json, JsonNotes& notes) {
      T record;
      ReadJson(json, record, notes);
    });
  }
};
