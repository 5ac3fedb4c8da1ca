// Operations that are declared and still to be built. Each says so when it is called. They are weak, so that
// the real one takes over as soon as it exists; then its entry here goes.
#include "base/log.h"
#include "match/match_manager.h"
#include "player/pilot.h"
#include "player/player.h"
#include "weapons/car_gun.h"

[[gnu::weak]] void Player::RefreshHealthEffects(bool) {
  Log::NotThereYet("Player::RefreshHealthEffects");
}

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

[[gnu::weak]] float MatchManager::StartDelay() const {
  Log::NotThereYet("MatchManager::StartDelay");
  return {};
}

[[gnu::weak]] void MatchManager::RestartMatchInTime(float, bool) {
  Log::NotThereYet("MatchManager::RestartMatchInTime");
}

[[gnu::weak]] void MatchManager::RespawnEveryone() {
  Log::NotThereYet("MatchManager::RespawnEveryone");
}

[[gnu::weak]] void MatchManager::PlayerKilled(Player*, Player&) {
  Log::NotThereYet("MatchManager::PlayerKilled");
}

[[gnu::weak]] void MatchManager::AddPoints(int, int) {
  Log::NotThereYet("MatchManager::AddPoints");
}

[[gnu::weak]] void MatchManager::GetMatchFinishedPoints(bool) {
  Log::NotThereYet("MatchManager::GetMatchFinishedPoints");
}

[[gnu::weak]] const std::vector<Pose>* MatchManager::SpawnsAtConquestPoint(int, int) const {
  Log::NotThereYet("MatchManager::SpawnsAtConquestPoint");
  return {};
}

[[gnu::weak]] void MatchManager::SelectNextMap() {
  Log::NotThereYet("MatchManager::SelectNextMap");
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
