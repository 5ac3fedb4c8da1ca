// Shots that every machine must see alike: the robot sends each of them to all, itself included.
#include "base/clock.h"
#include "base/log.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "network/rooms/network_view.h"
#include "objects/per_game.h"
#include "player/network/fire_limits.h"
#include "player/network/lag_allowance.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_shot.h"

namespace {
struct PeersShots {
  std::map<std::pair<int, WeaponType>, double> firingUntil;  // by playerID and weapon
};

// The shooter measured from its camera, and saw the target where it was a moment ago.
bool CanHaveLocked(const Player& shooter, const Weapon& weapon, const Player& target) {
  constexpr float Slack = 60;
  return &target != &shooter && !target.SameTeamAs(shooter) &&
         Distance(shooter.centerPosition, target.centerPosition) < weapon.guidedBulletMaxDistance + Slack;
}

const char* WhyNotGuided(const Player& shooter, const Weapon& weapon, const GunShot& shot) {
  constexpr float Slack = 15;
  if (Distance(shooter.centerPosition, shot.firePosition) > Slack + UnseenWay(shooter))
    return "a missile that starts far from its robot";
  if (Length(shot.gunVelocity) > PossibleSpeed(shooter) + FastestRobot)
    return "a missile that is flung faster than its robot goes";
  const Player* target = Players::Find(shot.targetPlayerID);  // it may just have left
  return !target || CanHaveLocked(shooter, weapon, *target) ? nullptr
                                                            : "a missile at one that it can't lock on";
}

// The master reports the hits of guided shots itself, so this is the only check that they get.
const char* WhyNotFired(const Player& shooter, const GunShot& shot) {
  const WeaponType type = shot.weaponType;
  const Weapon& weapon = PlayerCustomizables::Get(type);
  // The owner fires until it hears of its death.
  if (!shooter.IsAlive() && Clock::Since(shooter.timeLastKilled) > LongestLag) return "a shot from the dead";
  if (!Carries(shooter, type)) return "a shot with a weapon that the robot doesn't carry";
  double& until = PerGame<PeersShots>().firingUntil[{shooter.playerID, type}];
  if (!KeepsRateOfFire(until, weapon, 1)) return "more shots than its weapon fires";
  if (!SpendShot(shooter, type)) return "more shots than its addon's salvo has";
  return weapon.UsesGuidedBullets() ? WhyNotGuided(shooter, weapon, shot) : nullptr;
}
}  // namespace

void Player::FireExplosive(int gunIndex, const GunShot& shot) {
  if (!IsInRoom()) return carGuns[gunIndex]->Shoot(shot);
  view->Call<&Player::RpcFireExplosive>(To::All, gunIndex, shot.firePosition, shot.muzzleForward,
                                        shot.gunVelocity, int(shot.weaponType), shot.randomSeed, shot.spread,
                                        shot.bulletID, shot.targetPlayerID);
}

void Player::RpcFireExplosive(int carGunIndex, Vector3 firePosition, Vector3 muzzleForward,
                              Vector3 gunVelocity, int weaponType, int randomSeed, float spread, int bulletID,
                              int targetPlayerID) {
  const std::optional<WeaponType> type = EnumeratorOf<WeaponType>(weaponType);
  const GunShot shot{firePosition, muzzleForward, gunVelocity, type.value_or(WeaponType::None),
                     randomSeed,   spread,        bulletID,    targetPlayerID};
  if (carGunIndex < 0 || carGunIndex >= std::ssize(carGuns) || shot.weaponType == WeaponType::None ||
      !shot.IsPossible())
    return Log::WarnOnce("dropped from member ", playerID, ": a shot that no gun can fire");
  const bool isTrusted = IsSimulatedHere() || NetworkView::Caller().wasMaster;
  if (const char* why = isTrusted ? nullptr : WhyNotFired(*this, shot))
    return Log::WarnOnce("dropped from member ", playerID, ": ", why);
  carGuns[carGunIndex]->Shoot(shot);
}
