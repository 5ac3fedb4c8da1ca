// A robot's frame, in order.
#include "player/player.h"

void Player::Update() {
  RefreshNames();
  FinishAssembly();
  MoveThisFrame();
}

void Player::LateUpdate() {
  UpdateCenterPosition();
  NoteGround();
}
