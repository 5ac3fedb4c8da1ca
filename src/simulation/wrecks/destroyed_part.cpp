/*
 * Gives the hull of a wreck its later explosions and cuts its ties when it is put away. A timer
 * set through ExplodeAfterTime leads to the full blast, which hides the hull, while a hard impact
 * is shown and felt but leaves it lying there. Hiding it ends in Disabled, which drops robot, legs
 * and dents, since the same object serves again for another wreck.
 */
#include "wrecks/destroyed_part.h"

#include "assembly/small_behaviours.h"
#include "effects/particle_systems_manager.h"
#include "effects/shock_wave.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "wrecks/ragdoll.h"
#include "wrecks/scattered_fire.h"

COMPONENT(DestroyedPart);

void DestroyedPart::ExplodeCompletely() {
  constexpr float Power = 100, UsualScale = 3.25f, SplashReach = 7;
  constexpr int MostFires = 4;
  const Vector3 place = Object().Find<RigidBody>()->WorldCentreOfMass();
  ParticleSystemsManager::ShowParticleSystemAtPoint(
      ParticleSystemType::Car_Explosion_Subtle, place, Along(Up, -Forward),
      {.scale = UsualScale * GameSettings::Graphics().vehicleExplodeAgainScale, .variant = airVehicle});
  ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Car_Shrapnel, place,
                                                    Along(Up, -Forward));
  ScatterFire(place + Up, SplashReach, MostFires);
  SendShockWave(place, Power * GameSettings::Camera().vehicleExplosionScreenShakeMultiplier);
  Object().SetActive(false);
}

// From now on it may be another robot's.
void DestroyedPart::Disabled() {
  // A timer still running would blow up the next wreck that is made of this hull.
  Cancel(&DestroyedPart::ExplodeCompletely);
  // The robot may have a newer wreck by now, so its link is cleared only if it still leads here.
  // Legs and dents below are checked in the same way.
  if (robot && robot->destroyedBody == &Object()) robot->destroyedBody = nullptr;
  robot = nullptr;
  if (legs && legs->bodyParent == Object().Find<RigidBody>()) legs->LoseHull();
  legs = nullptr;
  for (FollowFakeChild* dent : std::exchange(dents, {}))
    if (dent && dent->followParent == &Object()) dent->Unfollow();
}

void DestroyedPart::TouchBegan(const Contact& contact) {
  constexpr float Power = 50;
  constexpr int LeastQuality = 4;
  if (contact.impulse <= explosionForce) return;
  if (ParticleSystemsManager::ParticleQuality >= LeastQuality)
    ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Big_Explosion, contact.point,
                                                      Along(contact.normal), {.scale = 2});
  SendShockWave(contact.point, Power);
}
