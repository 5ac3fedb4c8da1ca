// Operations that are declared and still to be built. Each says so when it is called. They are weak, so that
// the real one takes over as soon as it exists; then its entry here goes.
#include "base/log.h"
#include "camera_input/car_smooth_follow.h"
#include "match/match_manager.h"
#include "player/pilot.h"
#include "player/player.h"

[[gnu::weak]] void Player::UseAbility() {
  Log::NotThereYet("Player::UseAbility");
}

[[gnu::weak]] void Player::LoadAbilitiesInUse() {
  Log::NotThereYet("Player::LoadAbilitiesInUse");
}

[[gnu::weak]] void Player::RefreshChangedProperties(const Values&) {
  Log::NotThereYet("Player::RefreshChangedProperties");
}

[[gnu::weak]] void Player::PublishVitals() {
  Log::NotThereYet("Player::PublishVitals");
}

[[gnu::weak]] void Player::PublishScore(int) {
  Log::NotThereYet("Player::PublishScore");
}

[[gnu::weak]] void Player::PublishKillstreak(int) {
  Log::NotThereYet("Player::PublishKillstreak");
}

[[gnu::weak]] void Player::PublishBurner(int) {
  Log::NotThereYet("Player::PublishBurner");
}

[[gnu::weak]] void Player::PlayerCustomizationSync() {
  Log::NotThereYet("Player::PlayerCustomizationSync");
}

[[gnu::weak]] void Player::EquipWeapon(int, int) {
  Log::NotThereYet("Player::EquipWeapon");
}

[[gnu::weak]] void Player::SetWeaponInSlot(WeaponType, int) {
  Log::NotThereYet("Player::SetWeaponInSlot");
}

[[gnu::weak]] void Player::PublishTeam(int) {
  Log::NotThereYet("Player::PublishTeam");
}

[[gnu::weak]] void Player::RefreshTeamNow() {
  Log::NotThereYet("Player::RefreshTeamNow");
}

[[gnu::weak]] void Player::UpdatePlayerLists() {
  Log::NotThereYet("Player::UpdatePlayerLists");
}

[[gnu::weak]] bool Player::SameTeamAs(const Player&) const {
  Log::NotThereYet("Player::SameTeamAs");
  return {};
}

[[gnu::weak]] ActiveControlType Player::SetActiveControl(ActiveControlType) {
  Log::NotThereYet("Player::SetActiveControl");
  return {};
}

[[gnu::weak]] void Player::UpdateAngleFromCameraEtc() {
  Log::NotThereYet("Player::UpdateAngleFromCameraEtc");
}

[[gnu::weak]] void Player::SetVisible(bool, bool) {
  Log::NotThereYet("Player::SetVisible");
}

[[gnu::weak]] void Player::SetOutlineEffect(bool) {
  Log::NotThereYet("Player::SetOutlineEffect");
}

[[gnu::weak]] void Player::RefreshPlayerTransparency(bool, bool) {
  Log::NotThereYet("Player::RefreshPlayerTransparency");
}

[[gnu::weak]] void Player::RefreshHealthEffects(bool) {
  Log::NotThereYet("Player::RefreshHealthEffects");
}

[[gnu::weak]] bool Player::DoVisualUpdateForThisFrame() const {
  Log::NotThereYet("Player::DoVisualUpdateForThisFrame");
  return {};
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

[[gnu::weak]] void Player::RequestRespawnToMasterClient(int) {
  Log::NotThereYet("Player::RequestRespawnToMasterClient");
}

[[gnu::weak]] void Player::RespawnThisPlayer(bool, int) {
  Log::NotThereYet("Player::RespawnThisPlayer");
}

[[gnu::weak]] void Player::LocalRespawn(Vector3) {
  Log::NotThereYet("Player::LocalRespawn");
}

[[gnu::weak]] void Player::HandleNonLocalRespawn() {
  Log::NotThereYet("Player::HandleNonLocalRespawn");
}

[[gnu::weak]] void Player::SendChatMessage(const std::string&, bool, bool) {
  Log::NotThereYet("Player::SendChatMessage");
}

[[gnu::weak]] void Player::SendCenterTextToPlayer(const std::string&, float) {
  Log::NotThereYet("Player::SendCenterTextToPlayer");
}

[[gnu::weak]] void Player::LocalSpot() {
  Log::NotThereYet("Player::LocalSpot");
}

[[gnu::weak]] void Pilot::SetShooting(bool) {
  Log::NotThereYet("Pilot::SetShooting");
}

[[gnu::weak]] void Pilot::ToggleAiming() {
  Log::NotThereYet("Pilot::ToggleAiming");
}

[[gnu::weak]] void Pilot::SetActiveControlType(ActiveControlType, bool) {
  Log::NotThereYet("Pilot::SetActiveControlType");
}

[[gnu::weak]] void Pilot::EquipWeapon(int, bool, int) {
  Log::NotThereYet("Pilot::EquipWeapon");
}

[[gnu::weak]] void Pilot::RequestRespawn() {
  Log::NotThereYet("Pilot::RequestRespawn");
}

[[gnu::weak]] void Pilot::RequestRespawnNoDelay() {
  Log::NotThereYet("Pilot::RequestRespawnNoDelay");
}

[[gnu::weak]] void Pilot::Respawn() {
  Log::NotThereYet("Pilot::Respawn");
}

[[gnu::weak]] bool Pilot::TrySwitchTeams() {
  Log::NotThereYet("Pilot::TrySwitchTeams");
  return {};
}

[[gnu::weak]] void CarSmoothFollow::DoLooking() {
  Log::NotThereYet("CarSmoothFollow::DoLooking");
}

[[gnu::weak]] void CarSmoothFollow::AddToLookDelta(Vector3) {
  Log::NotThereYet("CarSmoothFollow::AddToLookDelta");
}

[[gnu::weak]] Vector3 CarSmoothFollow::GetGunTarget(bool, bool) {
  Log::NotThereYet("CarSmoothFollow::GetGunTarget");
  return {};
}

[[gnu::weak]] void CarSmoothFollow::ApplyCameraRotationInGun(bool) {
  Log::NotThereYet("CarSmoothFollow::ApplyCameraRotationInGun");
}

[[gnu::weak]] void CarSmoothFollow::StartSpectating() {
  Log::NotThereYet("CarSmoothFollow::StartSpectating");
}

[[gnu::weak]] void CarSmoothFollow::StopSpectating() {
  Log::NotThereYet("CarSmoothFollow::StopSpectating");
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

[[gnu::weak]] int MatchManager::GetBestTeamNumberForPlayer(const Player&) {
  Log::NotThereYet("MatchManager::GetBestTeamNumberForPlayer");
  return {};
}

[[gnu::weak]] void MatchManager::PlayerJoined(Player&) {
  Log::NotThereYet("MatchManager::PlayerJoined");
}

[[gnu::weak]] void MatchManager::PlayerLeft(Player&) {
  Log::NotThereYet("MatchManager::PlayerLeft");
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

[[gnu::weak]] Vector3 MatchManager::GetSpawnPointForPlayer(const Player&, bool, int) {
  Log::NotThereYet("MatchManager::GetSpawnPointForPlayer");
  return {};
}

[[gnu::weak]] void MatchManager::SelectNextMap() {
  Log::NotThereYet("MatchManager::SelectNextMap");
}
