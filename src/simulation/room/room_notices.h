// What the master has to say to the others, in their own languages. Stands on each robot.
#pragma once
#include "network/rooms/network_view.h"

std::string OneLine(std::string text);  // a peer's, cut

class RoomNotices : public NetworkComponent {
  MEMBERS(RoomNotices);

  // All by the master alone. These go to everybody, and those below to the robot's owner.
  void SendGlobalChatMessage(const std::string& message) {
    CallAll<&RoomNotices::RpcGlobalChatMessage>(message);
  }
  void RpcGlobalChatMessage(std::string message);
  REMOTE(RpcGlobalChatMessage)

  void RpcLog(std::string textToLog);
  REMOTE(RpcLog)

  void SendCenterTextToPlayer(const std::string& text, float seconds);
  void RpcShowCenterText(std::string text, float seconds);
  REMOTE(RpcShowCenterText)
};
