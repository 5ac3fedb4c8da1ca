// What players write to each other, and what they ask of each other's games by commands. Stands on each
// robot, beside its view, so that calls from other machines reach it.
#pragma once
#include "base/event.h"
#include "base/space.h"
#include "network/rooms/network_view.h"

class Player;

// Cut and masked, but what looks like a tag is still in it. A team's line reaches only those who may read it.
struct ChatMessage {
  Player& sender;
  std::string text;
  bool botChat, teamChat;
  Color nameColor;
};

class PlayerChat : public NetworkComponent {
  MEMBERS(PlayerChat);
  static inline Event<const ChatMessage&> chatted;

  // At this machine. Their names are kept, since the robot goes when the line drops.
  static bool IsMuted(const Player& speaker);
  static void ToggleMute(const Player& speaker);

  void SendChatMessage(const std::string& message, bool botChat, bool teamChat);
  void RpcSentChatMessage(std::string message, bool botChat, bool teamChat);
  REMOTE(RpcSentChatMessage)

  // backend_orders.cpp
  void RefreshPunishmentOnThisPlayer() { CallOwner<&PlayerChat::RpcRefreshPunishment>(); }
  void RpcRefreshPunishment();
  REMOTE(RpcRefreshPunishment)
  static bool MayOrderServerData();  // not so soon after the last time, or the games would pass it over
  void RpcUpdateServerData();
  REMOTE(RpcUpdateServerData)
  void RpcDownloadScriptable(std::string scriptableName);
  REMOTE(RpcDownloadScriptable)

 private:
  void FirstFrame() override;  // backend_orders.cpp
  double talkingUntil = 0;
  bool IsFlooding();
};
