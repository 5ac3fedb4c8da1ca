// Hurts and throws every enemy that stands near its robot.
#include "addons/usable.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/bullets/hit_reports.h"

// Sends out a shockwave from the ground under its robot. The effect and the jolt of the view come
// before the ActsHere check, so they show on each machine that runs Use, while hits are reported
// only by the one that simulates the robot. Each robot reached gets the same damage, however near
// it stands.
class SonicBoom : public Usable {
  MEMBERS(SonicBoom, Usable);
  FIELD(float, distance) = 10;  // aside, and up and down

  void Use() override {
    constexpr float Shake = 12;
    Usable::Use();
    const Vector3 ground = owner->BaseOfWheelPosition();
    ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::GroundShockwave, ground,
                                                      Along(Up, Forward));
    CarSmoothFollow::JoltView({.position = ground, .power = Shake, .showDirtScreen = true});
    if (!ActsHere()) return;
    const float damage = PlayerCustomizables::Get(WeaponType::SonicBoom).directHitDamage;
    for (Player* robot : Players::All())
      if (robot->IsOnMap() && !robot->SameTeamAs(*owner) && Reaches(robot->BaseOfWheelPosition() - ground))
        HitReports::Send(*robot, *owner,
                         {.weaponType = WeaponType::SonicBoom,
                          .worldHitPoint = robot->Object().Position(),
                          .explosiveOrHitDamage = damage,
                          .damageAroundPart = true});
  }

 private:
  // Tests a cylinder and not a ball. With a distance of 10, a robot 9 aside and 9 up is reached
  // though it is almost 13 away; one exactly 10 aside isn't.
  bool Reaches(Vector3 way) const {
    return Length(OnPlane(way, Up)) < distance && std::abs(way.y) < distance;
  }
};
COMPONENT(SonicBoom);
