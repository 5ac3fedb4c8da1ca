// Shots that every machine must see alike: the robot sends each of them to all, itself included.
#include "base/log.h"
#include "network/network_view.h"
#include "player/player.h"
#include "weapons/car_gun.h"
#include "weapons/gun_shot.h"

// In a room the gun doesn't fire here but when the call comes back through RpcFireExplosive. The
// arguments must keep the order of its parameters, and the seed goes along so that each machine
// works from the same one.
void Player::FireExplosive(int gunIndex, const GunShot& shot) {
  if (!IsInRoom()) return carGuns[gunIndex]->Shoot(shot);
  view->Call(To::All, "RpcFireExplosive", gunIndex, shot.firePosition, shot.muzzleForward, shot.gunVelocity,
             int(shot.weaponType), shot.randomSeed, shot.spread, shot.bulletID, shot.targetPlayerID);
}

void Player::RpcFireExplosive(int carGunIndex, Vector3 firePosition, Vector3 muzzleForward,
                              Vector3 gunVelocity, int weaponType, int randomSeed, float spread, int bulletID,
                              int targetPlayerID) {
  const std::optional<WeaponType> type = EnumeratorOf<WeaponType>(weaponType);
  const GunShot shot{firePosition, muzzleForward, gunVelocity, type.value_or(WeaponType::None),
                     randomSeed,   spread,        bulletID,    targetPlayerID};
  // An unknown weapon number has become None above and is dropped here. The index must be checked
  // before it is used: with two guns only 0 and 1 pass.
  if (carGunIndex < 0 || carGunIndex >= std::ssize(carGuns) || shot.weaponType == WeaponType::None ||
      !shot.IsPossible())
    return Log::WarnOnce("dropped from member ", playerID, ": a shot that no gun can fire");
  carGuns[carGunIndex]->Shoot(shot);
}
