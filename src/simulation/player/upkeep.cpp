// A robot's frame, in order.
#include "base/clock.h"
#include "input/pilot.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

static void SwingGuns(Player& preview) {
  constexpr float Widest = 35, Pace = 0.3f, Reach = 100;
  const float swing = preview.animateGunEulerAngles ? Widest * std::sin(Pace * Clock::Now()) : 0;
  preview.gunEulerAngles = preview.animateGunEulerAnglesAdd + Vector3{0, swing, 0};
  if (preview.activeTurret)
    preview.gunTarget =
        preview.carGuns[0]->Object().Position() + Euler(preview.gunEulerAngles) * Forward * Reach;
}

void Player::Update() {
  RefreshNames();
  if (IsInRoom()) KeepUpInRoom();
  FitNewParts();
  if (refreshTeam) RefreshTeamNow();
  FinishAssembly();
  if (this == LocalPlayer) Pilot::Current().ReadWeaponKeys();
  MoveThisFrame();
  if (isCustomizationPlayer) SwingGuns(*this);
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
