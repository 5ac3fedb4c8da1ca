// Operations that are declared and still to be built. Each says so when it is called. They are weak, so that
// the real one takes over as soon as it exists; then its entry here goes.
#include "base/log.h"
#include "player/player.h"

[[gnu::weak]] bool Player::GotHit(Player&, const HitReport&) {
  Log::NotThereYet("Player::GotHit");
  return {};
}

[[gnu::weak]] void Player::SelfDestruct() {
  Log::NotThereYet("Player::SelfDestruct");
}

[[gnu::weak]] void Player::AwardPoints(const std::string&, int) {
  Log::NotThereYet("Player::AwardPoints");
}
