/*
 * Puts the master's notices before this machine's player or into its log, each first cut to one
 * plain line without tags. Chat and centre texts are then translated here, on the receiving side.
 */
#include "room/room_notices.h"

#include "base/easing.h"
#include "base/log.h"
#include "base/text.h"
#include "core/notices.h"
#include "language/filled_text.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"

COMPONENT(RoomNotices);

std::string OneLine(std::string text) {
  // The cut comes before tags are stripped, so they count towards the 500.
  constexpr size_t LongestLine = 500;  // bytes
  text.resize(FirstBytes(text, LongestLine).size());
  std::ranges::replace(text, '\n', ' ');
  return text;
}

static std::string PlainLine(std::string text) {
  return StripTags(OneLine(std::move(text)));
}

// What a name may bring along is gone, but a line that is yellow as a whole stays so.
void RoomNotices::RpcGlobalChatMessage(std::string message) {
  constexpr std::string_view Yellow = "<color=yellow>";
  // Has to be read before the message is moved from and loses its tags.
  const bool isYellow = message.starts_with(Yellow);
  const std::string line = TranslateFilled(PlainLine(std::move(message)));
  Notices::chatLine.Raise(isYellow ? Text(Yellow, line, "</color>") : line);
}

void RoomNotices::RpcLog(std::string textToLog) {
  Log::Info("[SERVER]: ", PlainLine(std::move(textToLog)));
}

void RoomNotices::SendCenterTextToPlayer(const std::string& text, float seconds) {
  if (RoomClient::IsMaster()) CallOwner<&RoomNotices::RpcShowCenterText>(text, seconds);
}

void RoomNotices::RpcShowCenterText(std::string text, float seconds) {
  constexpr float LongestShown = 30;
  // The sender's time is held to the range: 45 seconds become 30, and -1 becomes 0.
  Notices::centreText.Raise(TranslateFilled(PlainLine(std::move(text))), Clamp(seconds, 0, LongestShown));
}
