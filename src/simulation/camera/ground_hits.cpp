/*
 * Compares the force on each wheel with that of the step before and turns the change into impacts.
 * Their sum gives the shake, and the hardest decides on the sound. The loads stay in wheels
 * between calls, and Forget makes the next step a fresh start.
 */
#include "camera/ground_hits.h"

#include "base/clock.h"
#include "effects/particle_systems_manager.h"
#include "effects/skidmarks.h"
#include "physics/rigid_body.h"
#include "physics/wheel.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "sound/mixer.h"
#include "tuning/camera_settings.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"

// With a mass of 1500 and a step of 0.02 s, a change in force of 36000 makes an impact of 1.
constexpr float JerkPerImpact = 1200;  // metres a second cubed
constexpr float SmashingImpact = 5, PowerPerImpact = 0.54f, SoundPerImpact = 0.3f, SuspensionVolume = 0.5f;

float GroundHits::Feel(const Player& robot) {
  const CameraSettings& settings = GameSettings::Camera();
  const std::vector<Ref<SprungWheel>>& sprung = robot.carController->wheels;
  // Without earlier loads, standing wheels would look like a landing, so this step only stores
  // them. Another robot with as many wheels is not noticed here and needs Forget first.
  const bool isFirstStep = wheels.size() != sprung.size();
  wheels.resize(sprung.size());

  float sum = 0, hardest = 0;
  for (size_t i = 0; i < sprung.size(); i++) {
    const WheelContact* contact = sprung[i] ? sprung[i]->Touched() : nullptr;
    const Load now = contact ? Load{contact->normal * std::max(contact->load, 0.f), true} : Load{};
    // Stored before the continue below, so the next step compares with this one even after a weak
    // bump.
    const Load before = std::exchange(wheels[i], now);
    // Taking off counts too, since the force drops to zero; only the dust needs a contact.
    const float jerk = Distance(now.force, before.force) / Clock::StepTime() / robot.rigidbody->mass;
    const float impact =
        jerk / JerkPerImpact * (contact && !before.isGrounded ? settings.groundHitHasGroundNowMult : 1);
    if (isFirstStep || impact < settings.groundHitMinForScreenShake) continue;
    if (contact && impact >= SmashingImpact)
      ParticleSystemsManager::ShowParticleSystemAtPoint(
          ParticleSystemType::Wheel_Smash, contact->point, Along(contact->normal),
          {.groundTint = Skidmarks::DustOfThing(contact->point, contact->collider)});
    sum += impact;
    hardest = std::max(hardest, impact);
  }
  if (hardest * SoundPerImpact > GameSettings::Audio().minForceForSuspensionSound)
    Mixer::PlayAt(Sound::Named("suspension"), robot.Object().Position(), {.volume = SuspensionVolume});
  // Impacts of 2 and 3 give 5 * 0.54 = 2.7 before the multiplier.
  return sum * PowerPerImpact * settings.groundHitScreenShakeMultiplier;
}
