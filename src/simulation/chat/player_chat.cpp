/*
 * Sends chat lines and decides on each receiving machine whether they are shown. SendChatMessage
 * calls RpcSentChatMessage on all machines, or just here for a punished player. The receiver
 * checks for flooding, mutes and team, then masks the text and raises chatted for whoever displays
 * it.
 */
#include "chat/player_chat.h"

#include <set>

#include "backend/account/account_requests.h"
#include "backend/account/account_state.h"
#include "base/clock.h"
#include "base/log.h"
#include "core/bad_words.h"
#include "core/colors.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "robot/player.h"
#include "room/room_notices.h"

COMPONENT(PlayerChat);

struct MutedSpeakers {
  std::set<std::string> names;
};

bool PlayerChat::IsMuted(const Player& speaker) {
  // Keyed by the name before the bad word filter, so two names that the filter makes alike are not
  // muted together.
  return PerGame<MutedSpeakers>().names.contains(speaker.profileNameBeforeFilter);
}

void PlayerChat::ToggleMute(const Player& speaker) {
  std::set<std::string>& names = PerGame<MutedSpeakers>().names;
  // erase returns 0 when the name was not in the set, and only then is it put in.
  if (!names.erase(speaker.profileNameBeforeFilter)) names.insert(speaker.profileNameBeforeFilter);
}

void PlayerChat::SendChatMessage(const std::string& message, bool botChat, bool teamChat) {
  if (AccountState::Current().currentPunishment != "mute")
    return CallAll<&PlayerChat::RpcSentChatMessage>(message, botChat, teamChat);
  RpcSentChatMessage(message, botChat, teamChat);  // they alone read it
  AccountRequests::RefreshPunishment();            // which may be over, and then others read the next
}

// A second for each line, of which a few may come at once.
bool PlayerChat::IsFlooding() {
  constexpr double SecondsForLine = 1, MostAhead = 4;
  // talkingUntil runs ahead by a second for each accepted line. After silence five lines pass at
  // once, leaving it 5 s ahead; the sixth is dropped, and a second later one more passes. Dropped
  // lines add nothing, so flooding on does not lengthen the wait.
  if (talkingUntil > Clock::Unscaled() + MostAhead) return true;
  talkingUntil = std::max(talkingUntil, Clock::Unscaled()) + SecondsForLine;
  return false;
}

void PlayerChat::RpcSentChatMessage(std::string message, bool botChat, bool teamChat) {
  Player& sender = *Object().Find<Player>();
  // Counted before the mute and team checks, so lines that are not shown here use up the allowance
  // as well.
  if (IsFlooding()) return Log::WarnOnce("dropped: too many chat lines from member ", sender.playerID);
  if (IsMuted(sender)) return;
  const Player* reader = Player::LocalPlayer;
  const bool isFriend = reader && sender.SameTeamAs(*reader);
  if (teamChat && reader && !isFriend) return;
  const Colors& colors = Colors::Current();
  const Color nameColor = !reader ? Color() : isFriend ? colors.teamColor : colors.enemyColor;
  chatted.Raise({sender, MaskBadWords(OneLine(std::move(message))), botChat, teamChat, nameColor});
}
