// A robot's frame, in order.
#include "input/pilot.h"
#include "player/player.h"

void Player::Update() {
  RefreshNames();
  if (IsInRoom()) KeepUpInRoom();
  if (refreshTeam) RefreshTeamNow();
  FinishAssembly();
  if (this == LocalPlayer) Pilot::Current().ReadWeaponKeys();
  MoveThisFrame();
  if (IsOnDisplay()) return;
  Regenerate();
  RefreshSpotting();
  RememberPosition();
}

void Player::LateUpdate() {
  if (IsInRoom()) PutAwayWhenDead();
  UpdateCenterPosition();
  NoteGround();
  EaseForCamera();
}
