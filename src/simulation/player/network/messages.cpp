// Words between the members of a room, and the master's orders to fetch something from the backend.
#include "backend/account/account_requests.h"
#include "backend/account/account_state.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "core/bad_words.h"
#include "core/colors.h"
#include "core/notices.h"
#include "language/filled_text.h"
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_messages.h"
#include "objects/per_game.h"
#include "player/player.h"
#include "tuning/tuning_download.h"

namespace {
constexpr size_t LongestLine = 500;  // bytes
constexpr float LongestCentreText = 30;

std::string Plain(std::string text) {
  if (text.size() > LongestLine) {
    size_t end = LongestLine;
    while (end > 0 && (text[end] & 0xC0) == 0x80) end--;  // not within a letter
    text.resize(end);
  }
  std::ranges::replace(text, '\n', ' ');
  return StripTags(text);
}

struct PunishmentCheck {
  float timeOfLast = -100;
};
}  // namespace

void Player::SendChatMessage(const std::string& message, bool botChat, bool teamChat) {
  if (AccountState::Current().currentPunishment == "mute")
    RpcSentChatMessage(message, botChat, teamChat);  // they alone read it
  else
    view->Call(To::All, "RpcSentChatMessage", message, botChat, teamChat);
}

void Player::RpcSentChatMessage(std::string message, bool botChat, bool teamChat) {
  const bool isFriend = LocalPlayer && SameTeamAs(*LocalPlayer);
  if (teamChat && LocalPlayer && !isFriend) return;
  const Colors& colors = Colors::Current();
  const Color nameColor = !LocalPlayer ? Color() : isFriend ? colors.teamColor : colors.enemyColor;
  chatted.Raise({*this, MaskBadWords(Plain(std::move(message))), botChat, teamChat, nameColor});
}

void Player::SendGlobalChatMessage(const std::string& message) {
  view->Call(To::All, "RpcGlobalChatMessage", message);
}

void Player::RpcGlobalChatMessage(std::string message) {
  // They travel in English, since each member reads another language.
  constexpr std::string_view Announcements[] = {"[x] is on a [y] killstreak!",
                                                "[x] just ended [y]'s [c] killstreak with [w]",
                                                "Moved [x] for autobalance"};
  Notices::chatLine.Raise(TranslateFilled(Plain(std::move(message)), Announcements));
}

void Player::SendCenterTextToPlayer(const std::string& text, float seconds) {
  if (NetworkManager::IsMasterClient()) view->Call(To::Owner, "RpcShowCenterText", text, seconds);
}

void Player::RpcShowCenterText(std::string text, float seconds) {
  Notices::centreText.Raise(Translate(Plain(std::move(text))), Clamp(seconds, 0, LongestCentreText));
}

void Player::RefreshPunishmentOnThisPlayer() {
  view->Call(To::Owner, "RpcRefreshPunishment");
}

// Any member may be a moderator, but none may make this game flood the backend.
void Player::RpcRefreshPunishment() {
  constexpr float LeastInterval = 2;
  float& timeOfLast = PerGame<PunishmentCheck>().timeOfLast;
  if (!isMine || Clock::Now() - timeOfLast < LeastInterval) return;
  timeOfLast = Clock::Now();
  AccountRequests::RefreshPunishment();
}

void Player::RpcUpdateServerData() {
  TuningDownload::DownloadAllScriptables();
}

void Player::RpcDownloadScriptable(std::string scriptableName) {
  Log::Info("UPDATE SCRIPTABLE: ", Quoted(scriptableName));
  TuningDownload::DownloadFromServer(scriptableName);
}
