// What every game is told alike: versions, the start-up record, tuning.
#include "backend/backend_rules.h"
#include "backend_server/startup_record.h"
#include "base/text.h"
#include "catalogue/part_types.h"

static std::string LatestVersion(Request& request) {
  const auto house = request.shelf.Read<HouseRules>("backend/House");
  return Text(Join(house.acceptedVersions, ","), ",", house.updateAddress);
}

static std::string GetStartupRecord(Request& request) {
  const StartupRecord record = StartupRecordFor(request);
  std::vector<std::string> fields;
  MemberAccess::Walk<StartupRecord>([&](const auto& member) {
    const auto& value = record.*member.pointer;
    if constexpr (std::is_same_v<decltype(value), const bool&>)
      fields.push_back(value ? "1" : "0");
    else
      fields.push_back(Replaced(Text(value), Separator::StartupField, " "));
  });
  return Join(fields, Separator::StartupField);
}

// The game has the shipped values itself, so it is sent
// only what the operator has changed, or has changed back.
static bool IsNews(Request& request, const std::string& name) {
  Database& database = request.storage.database;
  if (request.shelf.TimeOfChange("tuning/" + name))
    database.Run("INSERT OR IGNORE INTO changedTuning VALUES (?)", {name});
  return !database.Run("SELECT 1 FROM changedTuning WHERE name = ?", {name}).empty();
}

// What a record leaves out, the game takes as shipped. A part's values stand under the name of its kind.
static Json Unchanged() {
  Json record = Json::Object();
  for (const CustomizationType kind : Enumerators<CustomizationType>())
    record.Set(Lower(NameOf(kind)), Json::Object());
  return record;
}

static std::string TuningRecord(const Request& request, const std::string& name) {
  const std::string path = "tuning/" + name;
  if (!Shelf::IsPlainName(name)) return "";
  const Json record = request.shelf.Record(path).value_or(Unchanged());
  const std::int64_t time = request.shelf.TimeOfChange(path).value_or(record["timeLastUpdated"].AsWhole());
  // Games pass over what is from the future, as a file is that was written while the clock was ahead.
  return Text(std::min(time, request.now), Separator::TuningTime, DumpWithout("#@", record));
}

static std::string DownloadTuning(Request& request) {
  const std::string asked = request.form.Text("scriptableName", 16 << 10);
  if (!asked.ends_with(Separator::TuningName)) return TuningRecord(request, asked);
  std::vector<std::string> names = Split(asked, Separator::TuningName), records;
  names.pop_back();
  std::set<std::string> sent;  // or a short request could ask for a huge reply
  for (const std::string& name : names) {
    const bool isDue = Shelf::IsPlainName(name) && IsNews(request, name) && sent.insert(name).second;
    records.push_back(isDue ? TuningRecord(request, name) : "");
  }
  return Join(records, Separator::TuningRecord);
}

static std::string GetControlSettings(Request& request) {
  return request.shelf.Record("tuning/ControlSettings").value_or(Json::Object()).Dump();
}

// What the operator adds to a map, in backend/scene_objects/MAP.json. While that
// can't be read, the answer is empty, and games keep what they have.
static std::string GetSceneObjects(Request& request) {
  const std::string map = request.form.Text("map", 100), name = "backend/scene_objects/" + map;
  if (!Shelf::IsPlainName(map) || !request.shelf.TimeOfChange(name)) return R"({"objects":[]})";
  const std::optional<Json> objects = request.shelf.Record(name);
  return objects ? objects->Dump() : "";
}

static const bool settingsAreEntered = Endpoint::Enter({
    {"latest-version.php", LatestVersion},
    {"privacy-policy.php", GetStartupRecord},
    {"download_scriptableV2.php", DownloadTuning},
    {"get_control_settings.php", GetControlSettings},
    {"get_scene_objects.php", GetSceneObjects},
});
