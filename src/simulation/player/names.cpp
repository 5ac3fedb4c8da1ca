// What a robot is called, after its owner.
#include "base/random.h"
#include "base/text.h"
#include "core/bad_words.h"
#include "network/rooms/room.h"
#include "robot/player.h"

void Player::RefreshNames() {
  const RoomMember* owner = OwnerMember();
  if (!owner || owner->name == profileNameBeforeFilter) return;
  profileNameBeforeFilter = owner->name;
  const std::string plain = StripTags(owner->name);
  profileName = HasBadWord(plain) ? Text("Guest", Chance().Whole(1000, 100000)) : owner->name;
  const size_t clanEnd = plain.rfind(']');
  username = clanEnd == plain.npos ? plain : plain.substr(clanEnd + 1);
}
