// The own robot with the game's camera behind it, on a flat field that notes every shot and every hit.
#pragma once
#include "base/clock.h"
#include "base/random.h"
#include "camera/look_angles.h"
#include "input/pilot.h"
#include "support/shooting_range.h"
#include "support/test_view.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_shot.h"

struct ShotLog : Trackable {
  struct Entry : GunShot {
    const Player* shooter;
    float time;
  };
  std::vector<Entry> shots;

  ShotLog() {
    CarGun::fired.Subscribe(*this, [this](const CarGun& gun, const GunShot& shot) {
      shots.push_back({shot, gun.player, Clock::Now()});
    });
  }
};

struct GunRange : TestView, HitLog, ShotLog {
  explicit GunRange(WeaponType type = WeaponType::MachineGun, float framesASecond = 60,
                    RobotParts parts = Robots::Assault)
      : TestView(framesASecond) {
    Chance().Seed(1);
    parts.weapons = {type, WeaponType::P9};
    StartOnFloor(parts);
    Run(1);
  }
  CarGun& Gun() const { return *robot->ActiveCarGun(); }

  void LookAt(Vector3 point) {
    const Vector3 angles = LookAngles(point - Eye().position) - Gun().recoilAnglesVisual;
    Look(angles.x, angles.y);
  }
  // The camera moves as it turns, and the turret takes its time.
  void SettleOn(Vector3 point) {
    for (int round = 0; round < 5; round++) {
      LookAt(point);
      Run(.2f);
    }
  }
  void HoldTrigger(float seconds) {
    Pilot::Current().SetShooting(true);
    Run(seconds);
    Pilot::Current().SetShooting(false);
  }
};
