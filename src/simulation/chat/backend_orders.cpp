// Orders to fetch something from the backend.
#include "backend/account/account_requests.h"
#include "base/clock.h"
#include "base/log.h"
#include "chat/player_chat.h"
#include "environment/scene_object_updater.h"
#include "network/rooms/room_messages.h"
#include "objects/per_game.h"
#include "tuning/tuning_download.h"

namespace {
struct LastOrders {
  float punishment = LongAgo, serverData = LongAgo;
};

// A room's rights count the calls on each robot, and nobody may make this game flood the backend through all.
bool IsDue(float LastOrders::*order, float leastInterval) {
  float& last = PerGame<LastOrders>().*order;
  if (Clock::Since(last) < leastInterval) return false;
  last = Clock::Now();
  return true;
}
}  // namespace

// Any member may be a moderator.
void PlayerChat::RpcRefreshPunishment() {
  if (View().IsMine() && IsDue(&LastOrders::punishment, 2)) AccountRequests::RefreshPunishment();
}

void PlayerChat::RpcUpdateServerData() {
  if (!IsDue(&LastOrders::serverData, 10)) return;
  if (SceneObjectUpdater::Instance) SceneObjectUpdater::Instance->DownloadAndUpdateScene();
  TuningDownload::DownloadAllScriptables();
}

void PlayerChat::RpcDownloadScriptable(std::string scriptableName) {
  Log::Info("UPDATE SCRIPTABLE: ", Quoted(scriptableName));
  TuningDownload::DownloadFromServer(scriptableName);
}
