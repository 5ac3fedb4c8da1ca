// Orders to fetch something from the backend.
#include "backend/account/account_requests.h"
#include "base/clock.h"
#include "base/log.h"
#include "chat/player_chat.h"
#include "environment/scene_object_updater.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_messages.h"
#include "objects/per_game.h"
#include "tuning/tuning_download.h"

namespace {
struct LastOrders {
  float punishment = LongAgo, serverData = LongAgo;
};

constexpr float LeastPunishmentInterval = 2, LeastServerDataInterval = 10;

// A room's rights count the calls on each robot, and nobody may make this game flood the backend through all.
bool IsDue(float LastOrders::*order, float leastInterval) {
  return Clock::Since(PerGame<LastOrders>().*order) >= leastInterval;
}

bool Take(float LastOrders::*order, float leastInterval) {
  if (!IsDue(order, leastInterval)) return false;
  PerGame<LastOrders>().*order = Clock::Now();
  return true;
}
}  // namespace

// Any member may be a moderator.
void PlayerChat::RpcRefreshPunishment() {
  if (View().IsMine() && Take(&LastOrders::punishment, LeastPunishmentInterval))
    AccountRequests::RefreshPunishment();
}

bool PlayerChat::MayOrderServerData() {
  return IsDue(&LastOrders::serverData, LeastServerDataInterval);
}

// What has been added to the map is solid for all others, so it is for a newcomer, too.
void PlayerChat::FirstFrame() {
  const SceneObjectUpdater* updater = SceneObjectUpdater::Instance;
  if (updater && updater->wasOrdered && RoomClient::IsMaster() && !View().IsRunHere())
    CallOwner<&PlayerChat::RpcUpdateServerData>();
}

void PlayerChat::RpcUpdateServerData() {
  if (!Take(&LastOrders::serverData, LeastServerDataInterval)) return;
  if (SceneObjectUpdater::Instance) SceneObjectUpdater::Instance->DownloadAndUpdateScene();
  TuningDownload::DownloadAllScriptables();
}

void PlayerChat::RpcDownloadScriptable(std::string scriptableName) {
  Log::Info("UPDATE SCRIPTABLE: ", Quoted(scriptableName));
  TuningDownload::DownloadFromServer(scriptableName);
}
