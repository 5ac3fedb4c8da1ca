// Operations that are declared and still to be built. Each says so when it is called. They are weak, so that
// the real one takes over as soon as it exists; then its entry here goes.
#include "base/log.h"
#include "player/pilot.h"
#include "player/player.h"
#include "weapons/car_gun.h"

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

[[gnu::weak]] void Pilot::SetShooting(bool) {
  Log::NotThereYet("Pilot::SetShooting");
}

[[gnu::weak]] void Pilot::EquipWeapon(int, bool, int) {
  Log::NotThereYet("Pilot::EquipWeapon");
}

[[gnu::weak]] void CarGun::FillAmmo() {
  Log::NotThereYet("CarGun::FillAmmo");
}

[[gnu::weak]] void CarGun::Recharge() {
  Log::NotThereYet("CarGun::Recharge");
}

[[gnu::weak]] void CarGun::RechargeNow() {
  Log::NotThereYet("CarGun::RechargeNow");
}

[[gnu::weak]] void CarGun::CancelRecharge() {
  Log::NotThereYet("CarGun::CancelRecharge");
}
