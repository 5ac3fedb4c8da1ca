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
struct PunishmentCheck {
  float timeOfLast = -100;
};
}  // namespace

// Any member may be a moderator, but none may make this game flood the backend.
void PlayerChat::RpcRefreshPunishment() {
  constexpr float LeastInterval = 2;
  float& timeOfLast = PerGame<PunishmentCheck>().timeOfLast;
  if (!View().IsMine() || Clock::Now() - timeOfLast < LeastInterval) return;
  timeOfLast = Clock::Now();
  AccountRequests::RefreshPunishment();
}

void PlayerChat::RpcUpdateServerData() {
  if (SceneObjectUpdater::Instance) SceneObjectUpdater::Instance->DownloadAndUpdateScene();
  TuningDownload::DownloadAllScriptables();
}

void PlayerChat::RpcDownloadScriptable(std::string scriptableName) {
  Log::Info("UPDATE SCRIPTABLE: ", Quoted(scriptableName));
  TuningDownload::DownloadFromServer(scriptableName);
}
