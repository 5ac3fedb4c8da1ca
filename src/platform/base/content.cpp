/*
 * Holds the one pack that is open and parses a record anew at each Find, so callers get their own
 * copy.
 */
#include "base/content.h"

#include "base/log.h"

bool Content::Open(const std::string& packPath) {
  std::optional<Pack> opened = Pack::Load(packPath);
  // A pack that fails to load leaves the former one and its edition in place.
  if (!opened) return false;
  Use(std::move(*opened));
  return true;
}

void Content::Use(Pack newPack) {
  pack = std::move(newPack);
  edition++;
}

std::optional<Json> Content::Find(const std::string& name) {
  const std::optional<std::string_view> bytes = pack.Find(name);
  return bytes ? Json::Parse(*bytes) : std::nullopt;
}

void Content::Report(const std::string& name, const JsonNotes& notes) {
  for (const JsonNotes::Note& note : notes.All())
    Log::Error("content ", name, ": ", note.place, " ", note.text);
}
