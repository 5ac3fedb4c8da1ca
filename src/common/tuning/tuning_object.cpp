/*
 * Swaps the values of live tuning records for texts from the backend, all or nothing. Apply parses
 * a text, drops the members that only a build may set, and hands the rest to CopyProperties, which
 * fills a copy and writes it to the live record if FirstFault finds nothing. Both share one
 * JsonNotes, so a fault noted before the copy still stops it. Restore goes the same way with an
 * empty object, which leaves the shipped values.
 */
#include "tuning/tuning_object.h"

#include <algorithm>

#include "base/log.h"
#include "base/unknown_names.h"
#include "objects/per_game.h"

namespace {
// Which part a record is, and the shapes, pictures and
// sounds that this build has, are not the backend's to say.
constexpr std::string_view ShippedOnly[] = {"customizationType",
                                            "customizationID",
                                            "like",
                                            "timeLastUpdated",
                                            "icon",
                                            "sprite",
                                            "objectPrefab",
                                            "customObjectPrefabs",
                                            "destroyedObjectPrefab",
                                            "spawnGameObject",
                                            "camoObjects",
                                            "camoTexture",
                                            "trailRendererMaterial",
                                            "recoilPatternPrefab",
                                            "recoilScriptable",
                                            "turboRecoil",
                                            "explosionScriptable",
                                            "mapInfoDC",
                                            "mainGameFont",
                                            "adsLUTCubesForTeams",
                                            "muzzleSmokeTrailMaterialsForTeams",
                                            "engineLoop",
                                            "audioToPlayWhenReady",
                                            "chargeUpSound",
                                            "firstShotInBurstSound",
                                            "shootSound",
                                            "switchSound",
                                            "reloadSound",
                                            "rotateSound",
                                            "spawnSound",
                                            "gotKillSound",
                                            "deathSound",
                                            "adsInSoundsForTeam",
                                            "adsOutSoundsForTeam",
                                            "adsZoomSoundsForTeam"};

// Case counts here, unlike in MemberToSync. Apply asks this of top-level keys alone, so a nested
// member of the same name is let through.
bool IsShippedOnly(std::string_view key) {
  return key.starts_with("TypeOf") || std::ranges::count(ShippedOnly, key) > 0;
}

// Nothing in the game is near it, and much of it would hang or lose its precision there.
bool HasHugeNumber(const Json& value) {
  // Holds for nested values too, and whatever the sign: 1000000 passes, -1000001 doesn't.
  constexpr double Huge = 1e6;
  return std::abs(value.AsNumber()) > Huge || std::ranges::any_of(value, HasHugeNumber);
}

// Null when no member is named or the name fits none; Apply then takes the whole record. Otherwise
// the result points into record, which has to outlive it.
const Json* MemberToSync(const Json& record) {
  const std::string wanted = Lower(record["parameterNameToSync"].AsText());
  if (wanted.empty()) return nullptr;
  const Json* found =
      std::ranges::find_if(record, [&](const Json& one) { return Lower(one.Key()) == wanted; });
  return found == record.end() ? nullptr : found;
}

// Entries write through references to live records, which must therefore last as long as this
// list.
struct TuningObjects {
  std::vector<TuningObject> all;
  TuningObjects() {
    ListSettingsForTuning(all);
    ListCatalogueForTuning(all);
  }
};
}  // namespace

std::vector<TuningObject>& TuningObject::All() {
  return PerGame<TuningObjects>().all;
}

TuningObject* TuningObject::Named(std::string_view name) {
  const auto found = std::ranges::find(All(), name, &TuningObject::name);
  return found == All().end() ? nullptr : &*found;
}

// A newer backend knows fields and names that this game doesn't; that spoils nothing.
const JsonNotes::Note* TuningObject::FirstFault(const JsonNotes& notes) {
  for (const JsonNotes::Note& note : notes.All())
    if (note.text != UnknownField && !note.text.ends_with(UnknownEnumerator)) return &note;
  return nullptr;
}

bool TuningObject::Apply(std::string_view text) {
  constexpr size_t LongestRecord = 64 << 10;  // several times the longest that is shipped
  if (text.size() > LongestRecord) {
    Log::Warning("tuning ", name, " is skipped: it is too long");
    return false;
  }
  const Json record = Json::Parse(text).value_or(Json());
  const Json& values = valuesKey.empty() ? record : record[valuesKey];
  if (!values.IsObject()) {
    Log::Warning("tuning ", name, " is skipped: it is no whole record");
    return false;
  }
  const Json* only = valuesKey.empty() ? MemberToSync(record) : nullptr;
  Json wanted = Json::Object();
  for (const Json& value : values)
    if (!IsShippedOnly(value.Key()) && (!only || only == &value)) wanted.Set(value.Key(), value);

  JsonNotes notes;
  // Has to come before the copy, since CopyProperties sees the note and then leaves the live
  // record alone. Testing wanted rather than record spares timeLastUpdated the limit.
  if (HasHugeNumber(wanted)) notes.Add("has a number beyond all bounds");
  // Say a ships as 1 and b as 2, and a is now tuned to 5. A text with b = 3 gives a = 1, b = 3; if
  // it also names b as the member to sync, a stays 5.
  CopyProperties(wanted, only != nullptr, notes);
  // CopyProperties judged by the same notes, so on this way out the live record, its age and
  // isTuned are as they were.
  if (const JsonNotes::Note* fault = FirstFault(notes)) {
    Log::Warning("tuning ", name, " is skipped: ", fault->place, " ", fault->text);
    return false;
  }
  for (const JsonNotes::Note& unknown : notes.All())
    Log::Info("tuning ", name, ": ", unknown.place, " ", unknown.text);
  // Comes from the outer record even where the values stand under valuesKey. IsShippedOnly kept it
  // out of the copied values.
  timeLastUpdated = record["timeLastUpdated"].AsWhole();
  return isTuned = true;
}

bool TuningObject::Restore() {
  // Clearing the mark here makes a second call return false without copying.
  if (!std::exchange(isTuned, false)) return false;
  JsonNotes none;
  CopyProperties(Json::Object(), false, none);
  timeLastUpdated = shippedTime;
  return true;
}
