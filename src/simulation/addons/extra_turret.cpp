// A small turret that shoots at enemies by itself, for some seconds after its button was pressed. Every
// machine fires its own copies of its shots.
#include "addons/usable.h"
#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/muzzle_flash.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "physics/cast.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_shot.h"

// Update does the work in a fixed order: find the pieces, choose a target every targetCheckDelay
// seconds, aim, shoot if the weapon's rate allows, and let the barrel slide back.
class ExtraTurret : public Usable {
  MEMBERS(ExtraTurret, Usable);
  static constexpr int order = UpdateOrder::Guns;
  FIELD(WeaponType, weaponType){};
  FIELD(float, useDuration) = 30;
  FIELD(float, targetCheckDelay) = 0.2f;
  FIELD(float, spread) = 0.5f;  // degrees
  FIELD(Vector3, recoil);       // of the barrel, at each shot
  FIELD(std::vector<ContentCall>, onShoot);

  void Stop() override { targetPlayer = nullptr; }

 private:
  Ref<SceneObject> turretSwivelY, turretSwivelX, barrelPosition;
  // The gun's place at rest within the head. Aim measures from it and recoil returns to it, so it
  // is read before any shot has moved the gun.
  Vector3 originalTurretPosition;
  Ref<Player> targetPlayer;
  float timeLastShot = LongAgo, timeLastCheckedTarget = LongAgo;

  void Update() override {
    if (!owner->IsOnMap() || !owner->MayAttack()) return;
    if (Clock::Since(addonOnVehicle->timeLastUsed) > useDuration) return;
    if (!barrelPosition && !FindPieces()) return;
    if (Clock::Since(timeLastCheckedTarget) >= targetCheckDelay) ChooseTarget();
    if (!targetPlayer) return;
    Aim(targetPlayer->centerPosition);
    // RPM counts shots a minute: 300 gives one each 60 / 300 = 0.2 seconds. A frame fires one shot
    // at the most, however long it took.
    if (Clock::Since(timeLastShot) >= 60 / PlayerCustomizables::Get(weaponType).RPM) Shoot();
    constexpr float Return = 18;
    // Goes a share of the way that is left: at 60 frames a second 18 / 60 = 0.3 of it. The clamp
    // keeps a frame longer than 1/18 second from overshooting.
    turretSwivelX->local.position =
        Blend(turretSwivelX->local.position, originalTurretPosition, Clamp01(Return * Clock::FrameTime()));
  }

  // A head that turns, and in it a gun that nods.
  bool FindPieces() {
    // On failure Update returns and tries again next frame. barrelPosition is set last, as it is
    // what tells Update that all pieces are there.
    Visual* shape = Object().Find<Visual>();
    if (!shape || shape->Unfold().empty()) return false;
    Visual& head = *shape->Unfold().front();
    if (head.Unfold().empty()) return false;
    Visual& gun = *head.Unfold().front();
    turretSwivelY = head.Object();
    turretSwivelX = gun.Object();
    originalTurretPosition = gun.Object().local.position;
    barrelPosition = gun.Node("barrelPosition");
    return barrelPosition;
  }

  // It takes whoever comes last. It is no judge of targets, but it does prefer one that it can hit.
  void ChooseTarget() {
    timeLastCheckedTarget = Clock::Now();
    targetPlayer = nullptr;
    bool hitsAny = false;
    for (Player* robot : Players::All()) {
      if (!robot->IsOnMap() || robot->SameTeamAs(*owner)) continue;
      const bool canHit = CanHit(*robot);
      // Once one can be hit, those that can't no longer replace it: of blocked, clear, blocked the
      // second is taken, of two blocked ones the latter.
      if (canHit || !hitsAny) targetPlayer = robot;
      hitsAny |= canHit;
    }
  }

  bool CanHit(const Player& robot) const {
    constexpr float Reach = 90;
    const Vector3 muzzle = barrelPosition->Position();
    return Distance(muzzle, robot.centerPosition) < Reach && IsWayClear(muzzle, robot.centerPosition);
  }

  void Aim(Vector3 target) {
    // Measured in the parent's space, so the head's present turn doesn't affect the result.
    const Vector3 way = turretSwivelY->Parent()->ToLocal(target) - turretSwivelY->local.position;
    turretSwivelY->local.rotation = Along(OnPlane(way, Up), Up);
    // Needs the head turned already, as it measures in the head's space. The sideways part goes
    // into the distance, so the gun only nods: a rise of {3, 5, 4} becomes {0, 5, 5}, which is 45
    // degrees up.
    const Vector3 rise = turretSwivelY->ToLocal(target) - originalTurretPosition;
    turretSwivelX->local.rotation = Along({0, rise.y, std::hypot(rise.x, rise.z)}, Up);
  }

  void Shoot() {
    constexpr int Seeds = 1000;
    timeLastShot = Clock::Now();
    const Weapon& weapon = PlayerCustomizables::Get(weaponType);
    owner->carGuns.front()->Shoot(GunShot{.firePosition = barrelPosition->Position(),
                                          .muzzleForward = barrelPosition->Ahead(),
                                          .weaponType = weaponType,
                                          .randomSeed = Chance().Whole(0, Seeds),
                                          .spread = spread});
    MuzzleFlash::At(*barrelPosition)
        .ShowMuzzleFlashOfType(weapon.muzzleFlashType,
                               {.color = weapon.bulletColor,
                                .extraColor = weapon.muzzleFlashExtraColor,
                                .playerIsMine = owner->isMine,
                                .scale = weapon.muzzleFlashScale * Chance().Real(.96f, 1.04f)});
    for (const ContentCall& call : onShoot) call.Run(Object());
    // Set from the rest position, not added to the present one, so quick shots don't push the
    // barrel ever further.
    turretSwivelX->local.position = originalTurretPosition + recoil;
  }
};
COMPONENT(ExtraTurret);
