#include "backend_server/shelf.h"

#include <sys/stat.h>

#include "base/content.h"
#include "base/files.h"
#include "base/log.h"

Shelf::Shelf(const std::string& dataFolder) : folder(dataFolder.empty() ? "" : dataFolder + "/content/") {}

bool Shelf::IsPlainName(std::string_view name) {
  const auto isPlain = [](unsigned char letter) {
    return std::isalnum(letter) || letter == '_' || letter == '-' || letter == '.';
  };
  return !name.empty() && !name.starts_with('.') && std::ranges::all_of(name, isPlain);
}

std::optional<std::string> Shelf::OwnFile(const std::string& name) const {
  return folder.empty() ? std::nullopt : ReadFile(folder + name);
}

std::optional<std::string> Shelf::File(const std::string& name) const {
  if (std::optional<std::string> own = OwnFile(name)) return own;
  const std::optional<std::string_view> packed = Content::All().Find(name);
  return packed ? std::optional(std::string(*packed)) : std::nullopt;
}

static Json Merged(Json shipped, const Json& changes) {
  if (!shipped.IsObject() || !changes.IsObject()) return changes;
  for (const Json& change : changes) shipped.Set(change.Key(), Merged(shipped[change.Key()], change));
  return shipped;
}

std::optional<Json> Shelf::Record(const std::string& name) const {
  std::optional<Json> shipped = Content::Find(name);
  const std::optional<std::string> own = OwnFile(name + ".json");
  if (!own) return shipped;
  int line = 1;
  if (const std::optional<Json> changes = Json::Parse(*own, &line))
    return Merged(std::move(shipped).value_or(Json()), *changes);
  Log::WarnOnce(folder, name, ".json is no JSON from line ", line, " on, and is passed over");
  return shipped;
}

std::optional<std::int64_t> Shelf::TimeOfChange(const std::string& recordName) const {
  struct stat file;
  if (folder.empty() || stat((folder + recordName + ".json").c_str(), &file) != 0) return std::nullopt;
  return file.st_mtime;
}

std::string DumpWithout(std::string_view signs, const Json& json) {
  std::string text = json.Dump();
  for (const char sign : signs) {
    char escaped[8];
    std::snprintf(escaped, sizeof escaped, "\\u%04x", sign);
    text = Replaced(text, std::string(1, sign), escaped);
  }
  return text;
}
