/*
 * Brings the tuning objects up to date from the local store and from the backend.
 * DownloadAllScriptables first applies what was saved, then meets the backend, sends it all names
 * and gives the answer to ApplyReply, which pairs records with objects by position. A record is a
 * time, a separator and JSON. What was applied from such a reply is saved under keys that belong
 * to the backend, ready for the next start. DownloadFromServer asks for a single object by name.
 * Announce tells the rest of the game once values have changed.
 */
#include "tuning/tuning_download.h"

#include "backend/backend_protocol.h"
#include "backend/known_backend.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/store.h"
#include "catalogue/player_customizables.h"
#include "core/singleton.h"
#include "network/server_addresses.h"
#include "network/web/web.h"
#include "objects/component_entry.h"
#include "tuning/tuning_object.h"

// Downloads belong to no scene, and go on when one is left.
class NetworkCallRunner : public Component {
  MEMBERS(NetworkCallRunner);
};
COMPONENT(NetworkCallRunner);

namespace {
// The key depends on the backend known at the moment, so work it out at each use: it can change
// once Meet has answered.
std::string JsonKey(const TuningObject& object) {
  return KnownBackend::Key("V2scriptable_json_" + object.name);
}
std::string TimeKey(const TuningObject& object) {
  return KnownBackend::Key("V2scriptable_time_" + object.name);
}

void Announce() {
  // Customizables are refreshed before the event, so its listeners find them up to date.
  PlayerCustomizables::Refresh();
  TuningDownload::valuesChanged.Raise();
}

struct Received {
  std::int64_t time;
  std::string json;
};

// Splits at the first separator, so a later one stays part of the JSON. Spaces around the time are
// ignored. An empty record gives nothing without a warning; text without a readable time or a
// separator is logged.
std::optional<Received> ReceivedIn(std::string_view record, const TuningObject& object) {
  const size_t end = record.find(Separator::TuningTime);
  const std::optional<std::int64_t> time = NumberIn<std::int64_t>(Trimmed(record.substr(0, end)));
  if (time && end != record.npos)
    return Received{*time, std::string(record.substr(end + Separator::TuningTime.size()))};
  if (!Trimmed(record).empty()) Log::Warning("tuning ", object.name, " is skipped: it has no time");
  return std::nullopt;
}

std::int64_t SavedScriptableTime(const TuningObject& object) {
  return PlainStore().Read<std::int64_t>(TimeKey(object), 0);
}

// An empty result means there is nothing to apply. The saved time must be strictly later: for an
// object of time 500, a record of 500 is passed over and one of 501 is returned.
std::string GetSavedJsonScriptable(const TuningObject& object) {
  const bool isNewer = SavedScriptableTime(object) > object.timeLastUpdated;
  return isNewer ? PlainStore().Read(JsonKey(object), "") : "";
}

void SaveScriptable(const TuningObject& object, const Received& record) {
  PlainStore().Write(JsonKey(object), record.json);
  PlainStore().Write(TimeKey(object), record.time);
}

void ClearSavedJsonScriptable(const TuningObject& object) {
  // The time goes first: without it the record reads as time 0, even if the JSON were left behind.
  PlainStore().Remove(TimeKey(object));
  PlainStore().Remove(JsonKey(object));
}

// An older game kept the records of all backends in one place. The next reply sorts out what is foreign.
void TakeOlderRecord(const TuningObject& object) {
  const std::string json = "V2scriptable_json_" + object.name, time = "V2scriptable_time_" + object.name;
  // If the backend's key equals the old one, the record is already in place, and moving it would
  // end in removing it.
  if (!PlainStore().Has(time) || time == TimeKey(object)) return;
  SaveScriptable(object, {PlainStore().Read<std::int64_t>(time, 0), PlainStore().Read(json, "")});
  PlainStore().Remove(time);
  PlainStore().Remove(json);
}

// A time to come would keep out all that the operator changes until then.
bool IsBelievable(std::int64_t time) {
  // A day of leeway allows for clocks that differ. With the clock at 1,000,000 seconds, 1,086,399
  // is accepted and 1,086,400 is not.
  constexpr std::int64_t Day = 24 * 3600;
  return time < static_cast<std::int64_t>(Clock::Utc()) + Day;
}

// A false result means the record was refused, for its time or by the object itself. Callers save,
// clear or announce by it.
bool Apply(TuningObject& object, const Received& record) {
  if (!IsBelievable(record.time)) {
    Log::Warning("tuning ", object.name, " is skipped: it is from the future");
    return false;
  }
  if (!object.Apply(record.json)) return false;
  object.timeLastUpdated = std::min(object.timeLastUpdated, record.time);
  return true;
}

bool ApplySaved(TuningObject& object) {
  // Must come before the reading below, which looks under the backend's key alone.
  TakeOlderRecord(object);
  const Received saved{SavedScriptableTime(object), GetSavedJsonScriptable(object)};
  if (saved.json.empty()) return false;
  Log::Info("FOUND SAVED ", object.name, " WITH TIME: ", saved.time);
  if (Apply(object, saved)) return true;
  // A record that was refused is dropped, or it would be tried again at the next start.
  ClearSavedJsonScriptable(object);
  return false;
}

bool ApplyReceived(TuningObject& object, std::string_view record) {
  const std::optional<Received> received = ReceivedIn(record, object);
  // An equal time is let through, so the backend can send the same record again. Saving comes
  // after applying, which keeps refused JSON out of the store.
  if (!received || received->time < object.timeLastUpdated || !Apply(object, *received)) return false;
  SaveScriptable(object, *received);
  return true;
}

constexpr size_t Quoted = 60;

// The backend sends nothing for what its operator has never changed: that is as it was shipped. A reply that
// is cut doesn't say so.
void ApplyReply(const std::string& reply) {
  constexpr size_t Shortest = 3;
  Log::Info("DOWNLOADED SCRIPTABLE: ", reply.substr(0, Quoted));
  if (reply.size() < Shortest) return;
  std::vector<TuningObject>& objects = TuningObject::All();
  const std::vector<std::string> records = Split(reply, Separator::TuningRecord);
  // An empty record means "as shipped" only if the counts match. With 20 objects and 12 records
  // the filled ones are still applied, but the empty ones change nothing.
  const bool isWhole = records.size() == objects.size();
  int changed = 0;
  for (size_t i = 0; i < std::min(records.size(), objects.size()); i++) {
    if (!records[i].empty()) {
      changed += ApplyReceived(objects[i], records[i]);
    } else if (isWhole) {
      changed += objects[i].Restore();
      // The saved copy has to go too, or the next start would bring the old values back.
      ClearSavedJsonScriptable(objects[i]);
    }
  }
  Log::Info("Downloaded a total of ", records.size(), " scriptables");
  // Raised once for the whole reply, however many objects changed.
  if (changed > 0) Announce();
}

void ApplyAllSaved() {
  int applied = 0;
  for (TuningObject& object : TuningObject::All()) applied += ApplySaved(object);
  if (applied > 0) Announce();
}

// On failure the callback isn't run, so the objects keep the values they have.
void Ask(std::string names, std::function<void(const std::string& reply)> then) {
  Web::Post(Singleton<NetworkCallRunner>(),
            Text(BackendAddress(), BackendFolder, "download_scriptableV2.php"),
            {{"scriptableName", std::move(names)}}, [then](const WebAnswer& answer) {
              if (answer.Failed()) return Log::Warning("no tuning from the backend: ", answer.error);
              then(answer.body);
            });
}
}  // namespace

void TuningDownload::DownloadAllScriptables() {
  Log::Info("download all scriptables");
  // Done before any request, so saved tuning works even if the backend can't be reached.
  ApplyAllSaved();
  // The key of an empty name serves as a mark of the backend; it is captured now to be compared
  // once the answer is in.
  KnownBackend::Meet([known = KnownBackend::Key("")](const WebAnswer& answer) {
    if (answer.Failed()) return Log::Warning("no tuning from the backend: ", answer.error);
    if (KnownBackend::Key("") != known) {  // another than last time at this address
      // Restores everything first, since an object without a record for the new backend would
      // otherwise keep the values of the former one.
      for (TuningObject& object : TuningObject::All()) object.Restore();
      ApplyAllSaved();
    }
    std::string names;
    // The order of the names matters: ApplyReply takes record i to belong to object i.
    for (const TuningObject& object : TuningObject::All()) names += Text(object.name, Separator::TuningName);
    Log::Info("sending www downloadall ", names.substr(0, Quoted));
    Ask(names, ApplyReply);
  });
}

void TuningDownload::DownloadFromServer(const std::string& name, float delay) {
  TuningObject* object = TuningObject::Named(name);
  if (!object) return Log::WarnOnce("there is no tuning of the name ", name.substr(0, 60));
  Log::Info("UPDATE SCRIPTABLE FOUND: ", object->name);
  // The pointer is held through the delay and the request, so the object must stay where it is
  // until the reply.
  Singleton<NetworkCallRunner>().After(delay, [object] {
    Ask(object->name, [object](const std::string& reply) {
      const std::optional<Received> received = ReceivedIn(reply, *object);
      if (received && Apply(*object, *received)) Announce();
    });
  });
}
