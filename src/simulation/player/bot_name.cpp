#include "player/bot_name.h"

#include "backend/account/account_manager.h"
#include "catalogue/body.h"
#include "network/rooms/room_client.h"

std::string OwnBotName(const Body& body) {
  // The name in rooms bears the clan's tag, too.
  const std::string& account = AccountManager::Username();
  return body.LocalSavedBotName(account.empty() ? RoomClient::OwnName() : account);
}
