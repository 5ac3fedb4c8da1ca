#include "tuning/tuning_download.h"

#include "backend/backend_protocol.h"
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
std::string JsonKey(const TuningObject& object) {
  return "V2scriptable_json_" + object.name;
}
std::string TimeKey(const TuningObject& object) {
  return "V2scriptable_time_" + object.name;
}

void Announce() {
  PlayerCustomizables::Refresh();
  TuningDownload::valuesChanged.Raise();
}

struct Received {
  std::int64_t time;
  std::string json;
};

std::optional<Received> ReceivedIn(std::string_view record, const TuningObject& object) {
  const size_t end = record.find(Separator::TuningTime);
  const std::optional<std::int64_t> time = NumberIn<std::int64_t>(Trimmed(record.substr(0, end)));
  if (time && end != record.npos)
    return Received{*time, std::string(record.substr(end + Separator::TuningTime.size()))};
  if (!Trimmed(record).empty()) Log::Warning("tuning ", object.name, " is skipped: it has no time");
  return std::nullopt;
}

bool ApplyCached(TuningObject& object) {
  Store& store = PlainStore();
  if (!store.Has(TimeKey(object)) || store.Read<std::int64_t>(TimeKey(object), 0) <= object.timeLastUpdated)
    return false;
  if (object.Apply(store.Read(JsonKey(object), ""))) return true;
  store.Remove(TimeKey(object));
  store.Remove(JsonKey(object));
  return false;
}

bool ApplyReceived(TuningObject& object, std::string_view record) {
  const std::optional<Received> received = ReceivedIn(record, object);
  if (!received || received->time < object.timeLastUpdated || !object.Apply(received->json)) return false;
  PlainStore().Write(JsonKey(object), received->json);
  PlainStore().Write(TimeKey(object), received->time);
  return true;
}

void ApplyReply(const std::string& reply) {
  std::vector<TuningObject>& objects = TuningObject::All();
  const std::vector<std::string> records = Split(reply, Separator::TuningRecord);
  int taken = 0;
  for (size_t i = 0; i < std::min(records.size(), objects.size()); i++)
    taken += ApplyReceived(objects[i], records[i]);
  if (taken == 0) return;
  Log::Info("tuning: took ", taken, " records from the backend");
  Announce();
}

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
  std::string names;
  bool hasChanged = false;
  for (TuningObject& object : TuningObject::All()) {
    names += Text(object.name, Separator::TuningName);
    hasChanged |= ApplyCached(object);
  }
  if (hasChanged) Announce();
  Ask(names, ApplyReply);
}

void TuningDownload::DownloadFromServer(const std::string& name, float delay) {
  TuningObject* object = TuningObject::Named(name);
  if (!object) return Log::WarnOnce("there is no tuning of the name ", name.substr(0, 60));
  Singleton<NetworkCallRunner>().After(delay, [object] {
    Ask(object->name, [object](const std::string& reply) {
      const std::optional<Received> received = ReceivedIn(reply, *object);
      if (received && object->Apply(received->json)) Announce();
    });
  });
}
