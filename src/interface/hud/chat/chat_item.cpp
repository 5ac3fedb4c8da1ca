/*
 * Writes one row of the chat: the game's line as it is, a player's behind the name, with colour
 * and team mark where they apply.
 */
#include "hud/chat/chat_item.h"

#include "core/colors.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

COMPONENT(ChatItem);

void ChatItem::ShowMessage(const Player* player, const std::string& message, bool teamChat, Color nameColor) {
  isOfGame = !player;
  if (isOfGame) {
    text->text = message;
    return;
  }
  std::string name = ShownName(*player);
  if (nameColor.a > 0) name = Text("<color=#", Colors::RGBToHex(nameColor), ">", name, "</color>");
  if (teamChat) name = Translate("[x] (TEAM)", name);
  // Only the message is defused, as the colour tag around the name has to work.
  text->text = Text(name, ": ", WithTagsDefused(message));
  if (teamChat) text->color = Colors::Current().teamColor;
}
