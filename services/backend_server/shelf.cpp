/*
 * Gives out the game's files and records with the operator's own from the data folder laid over
 * them. File works on whole files, and Record merges JSON through Merged. TakeFiles goes through
 * the folder once, puts tuning into effect and logs whatever would have none. Own files are read
 * anew at each call, and a bad one is logged and passed over, or only the part of it that breaks a
 * rule.
 */
#include "backend_server/shelf.h"

#include <sys/stat.h>
#include <unistd.h>

#include "base/files.h"
#include "base/log.h"
#include "tuning/tuning_object.h"

constexpr std::string_view RulesFolder = "backend/", Languages = "languages/", Tuning = "tuning/",
                           ForAllParts = "tuning/GlobalConfig", HitBoxes = "tuning/PlayerPartStats",
                           Unreadable = ", which is passed over: whose is it?";

Shelf::Shelf(const std::string& dataFolder) : folder(dataFolder.empty() ? "" : dataFolder + "/content/") {}

// No slash can occur and no dot can come first, so a plain name can neither leave its folder, as
// ".." would, nor mean a hidden file.
bool Shelf::IsPlainName(std::string_view name) {
  const auto isPlain = [](unsigned char letter) {
    return std::isalnum(letter) || letter == '_' || letter == '-' || letter == '.';
  };
  return !name.empty() && !name.starts_with('.') && std::ranges::all_of(name, isPlain);
}

std::optional<std::string> Shelf::OwnFile(const std::string& name) const {
  if (folder.empty()) return std::nullopt;
  std::optional<std::string> file = ReadFile(folder + name);
  // A missing file is the usual case and stays silent; only a regular file that exists but can't
  // be read is worth a warning.
  if (struct stat found; !file && stat((folder + name).c_str(), &found) == 0 && S_ISREG(found.st_mode))
    Log::WarnOnce("can't read ", folder, name, Unreadable);
  return file;
}

std::optional<std::string> Shelf::File(const std::string& name) const {
  const std::optional<std::string> own = OwnFile(name);
  const std::optional<std::string_view> packed = Content::All().Find(name);
  // Games take the first line for a text, and show in English what has none.
  if (own && packed && name.starts_with(Languages)) return Text(*own, "\n", *packed);
  if (own) return own;
  return packed ? std::optional(std::string(*packed)) : std::nullopt;
}

// The map, mode, quality or hit box that a row of a table is for; empty where the place in the list tells.
static std::string_view SubjectOf(const Json& row) {
  for (const char* key : {"sceneName", "gamemode", "graphicsSetting", "partType"})
    if (row[key].IsText()) return row[key].AsText();
  return "";
}

// What the backend pays, charges and waits for is never below zero, or players would pay for a slip.
static Json Merged(Json shipped, const Json& changes, bool isRule, JsonNotes& notes) {
  if (isRule && shipped.IsNumber() && shipped.AsNumber() >= 0 && changes.AsNumber() < 0) {
    notes.Add("can't be below 0");
    return shipped;
  }
  if (isRule && shipped.IsList() && !std::ranges::all_of(changes, &Json::IsText)) {
    notes.Add("wants texts in quotes");  // an empty one instead would lock out all games, if it is a version
    return shipped;
  }
  // Rows that name their subject are matched by it and not by their place, so a file may hold just
  // the one map that changes. The first shipped row decides whether a list is of this kind.
  if (const std::string_view example = SubjectOf(shipped[0]); changes.IsList() && !example.empty()) {
    std::vector<Json> rows(shipped.begin(), shipped.end());
    for (const Json& change : changes) {
      const auto row = std::ranges::find(rows, SubjectOf(change), SubjectOf);
      if (row != rows.end())
        *row = Merged(std::move(*row), change, isRule, notes);
      else
        notes.Add(Text("has no row for \"", SubjectOf(change), "\", as it has for \"", example, "\""));
    }
    return Json::List(std::move(rows));
  }
  // Single values and lists without subjects are replaced as a whole, so such a list has to be
  // given complete.
  if (!shipped.IsObject() || !changes.IsObject()) return changes;
  for (const Json& change : changes) {
    const JsonNotes::Within key(notes, change.Key());
    // Keys that the file leaves out keep their value: {"cost": 500, "damage": 40} with {"cost":
    // 300} over it gives a cost of 300 and a damage of 40.
    shipped.Set(change.Key(), Merged(shipped[change.Key()], change, isRule, notes));
  }
  return shipped;
}

std::optional<Json> Shelf::Record(const std::string& name) const {
  std::optional<Json> shipped = Content::Find(name);
  // This record is put together from the catalogue, so that an own file has something to be merged
  // with. The pack has to contain that entry, since the result is used without a check.
  if (name == HitBoxes) {
    shipped = Json::Object();
    shipped->Set("partInfos", *Content::Find("catalogue/part_damage"));
  }
  const std::optional<std::string> own = OwnFile(name + ".json");
  // From here there is an own file. If it parses, the merged record is given; if not, the shipped
  // one, just as without a file.
  if (!own) return shipped;
  int line = 1;
  if (const std::optional<Json> changes = Json::Parse(*own, &line)) {
    JsonNotes notes;
    // The stricter checks in Merged hold for the backend's rules and the settings for all parts;
    // other tuning may go below zero.
    const bool isRule = name.starts_with(RulesFolder) || name == ForAllParts;
    Json merged = Merged(std::move(shipped).value_or(Json()), *changes, isRule, notes);
    Complain(name, notes);
    return merged;
  }
  Log::WarnOnce(folder, name, ".json is no JSON from line ", line, " on, and is passed over");
  return shipped;
}

void Shelf::Complain(const std::string& record, const JsonNotes& notes) const {
  for (const JsonNotes::Note& note : notes.All())
    Log::WarnOnce(folder, record, ".json: ", note.place, " ", note.text);
}

size_t Shelf::TakeFiles() const {
  constexpr std::string_view Ending = ".json", AddedToMaps = "backend/scene_objects/",
                             ChangesNothing = " changes nothing: no game asks for anything of that name";
  // The empty name stands for the folder itself. Only a lack of rights is reported, since any of
  // these folders may be missing.
  for (const char* part : {"", "backend", "tuning", "languages"})
    if (!folder.empty() && access((folder + part).c_str(), R_OK | X_OK) != 0 && errno == EACCES)
      Log::WarnOnce("can't read ", folder, part, Unreadable);
  const std::vector<std::string> files = folder.empty() ? std::vector<std::string>() : FilesBelow(folder);
  for (const std::string& path : files) {
    const std::string file = path.substr(folder.size());
    const std::optional<std::string> text = OwnFile(file);
    // OwnFile has already logged why it can't be read.
    if (!text) continue;
    if (!file.ends_with(Ending)) {
      // Any file in backend/ passes, but a language file only if the game has one of that name,
      // since otherwise no text would come from it.
      const bool isAskedFor =
          file.starts_with(RulesFolder) || (file.starts_with(Languages) && Content::All().Find(file));
      if (!isAskedFor) Log::WarnOnce(path, ChangesNothing);
      const bool isTable = isAskedFor && file.starts_with(Languages);
      for (const std::string& line : FilledParts(isTable ? *text : "", "\n"))
        if (!Trimmed(line).empty() && line.find("==") == line.npos)
          Log::WarnOnce(path, " wants == in the line \"", Trimmed(line), "\"");
      continue;
    }
    const std::string name = file.substr(0, file.size() - Ending.size());
    // Also logs what is wrong with the JSON or can't be merged, so the branches below only check
    // the result.
    const std::optional<Json> record = Record(name);
    const auto kind = std::ranges::find(ContentKind::All(), name, &ContentKind::folder);
    if (TuningObject* tuning =
            name.starts_with(Tuning) ? TuningObject::Named(name.substr(Tuning.size())) : nullptr) {
      // Takes the merged record and not the bare file, so that values the file leaves out are set
      // too.
      tuning->Apply(record.value_or(Json::Object()).Dump());
    } else if (kind != ContentKind::All().end() && (name.starts_with(RulesFolder) || name == ForAllParts)) {
      JsonNotes notes;
      kind->check(record.value_or(Json::Object()), notes);
      Complain(name, notes);
    } else if (!name.starts_with(AddedToMaps) ||
               !Content::Find(Text("scenes/", name.substr(AddedToMaps.size())))) {
      Log::WarnOnce(path, ChangesNothing);
    }
  }
  // Counts all files that were found, also those that were passed over.
  return files.size();
}

// Gives the time in seconds since 1970, or nothing when the record has no own file.
std::optional<std::int64_t> Shelf::TimeOfChange(const std::string& recordName) const {
  struct stat file;
  if (folder.empty() || stat((folder + recordName + ".json").c_str(), &file) != 0) return std::nullopt;
  return file.st_mtime;
}

std::string DumpWithout(std::string_view signs, const Json& json) {
  std::string text = json.Dump();
  for (const char sign : signs) {
    // An escape takes six characters and the closing zero, so 8 bytes are enough.
    char escaped[8];
    std::snprintf(escaped, sizeof escaped, "\\u%04x", sign);
    text = Replaced(text, std::string(1, sign), escaped);
  }
  return text;
}
