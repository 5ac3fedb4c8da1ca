// A robot's frame, in order.
#include "player/player.h"

void Player::Update() {
  FinishAssembly();
}

void Player::LateUpdate() {
  UpdateCenterPosition();
}
