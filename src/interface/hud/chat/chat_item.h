// One line of the chat.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"

struct Color;
class Label;
class Player;

class ChatItem : public Component {
  MEMBERS(ChatItem);
  FIELD(Ref<Label>, text);
  bool isOfGame = false;  // said by nobody

  void ShowMessage(const Player* player, const std::string& message, bool teamChat, Color nameColor);
};
