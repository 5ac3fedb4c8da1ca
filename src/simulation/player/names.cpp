// What a robot is called, after its owner.
#include "base/random.h"
#include "base/text.h"
#include "core/bad_words.h"
#include "network/rooms/room.h"
#include "robot/player.h"

// Or a changed client could draw its name right across everybody's view.
static bool FitsOnTag(std::string_view name) {
  constexpr size_t MostLetters = 48;  // a clan, what an operator calls them, and a long name
  return LettersIn(name) <= MostLetters && ShowsEachLetter(name);
}

void Player::RefreshNames() {
  const RoomMember* owner = OwnerMember();
  if (!owner || owner->name == profileNameBeforeFilter) return;
  profileNameBeforeFilter = owner->name;
  const std::string plain = StripTags(owner->name);
  const size_t clanEnd = plain.rfind(']');
  username = clanEnd == plain.npos ? plain : plain.substr(clanEnd + 1);
  if (HasBadWord(plain) || !FitsOnTag(username))
    profileName = Text("Guest", Chance().Whole(1000, 100000));
  else
    profileName = FitsOnTag(plain) ? owner->name : username;
}
