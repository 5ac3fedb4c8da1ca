// Blows up its robot and all around it.
#include "addons/usable.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/hit_reports.h"

// Shows a doubled explosion on each machine that runs Use, then deals the damage only where the
// robot is simulated, or it would be dealt once per machine. The damage has two parts: an
// explosion around the robot, and a hit report in which the owner is both victim and source.
class SelfDestructAddon : public Usable {
  MEMBERS(SelfDestructAddon, Usable);

  void Use() override {
    Usable::Use();
    // A robot without a body center bursts at its own position instead.
    const Vector3 point = owner->bodyCenter ? owner->bodyCenter->Position() : owner->Object().Position();
    EffectStyle style;
    style.scale = 2;
    ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Car_Explosion, point,
                                                      Along(Object().Above(), Forward), style);
    if (!ActsHere()) return;
    Bullet::ExplosionDoPlayerDamage(*owner, owner->Object().Position(), WeaponType::SelfDestruct, nullptr,
                                    Bullet::RandomShotID());
    HitReports::Send(
        *owner, *owner,
        {.weaponType = WeaponType::SelfDestruct,
         .worldHitPoint = point,
         .explosiveOrHitDamage = PlayerCustomizables::Get(WeaponType::SelfDestruct).maxExplosiveDamage,
         .damageAroundPart = true});
  }
};
COMPONENT(SelfDestructAddon);
