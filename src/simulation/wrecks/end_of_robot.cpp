// How a robot ends: chance and the weapon decide whether it slumps, explodes or is blown apart.
#include "assembly/player_customization.h"
#include "base/random.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/decal_manager.h"
#include "effects/particle_systems_manager.h"
#include "effects/shock_wave.h"
#include "robot/player.h"
#include "tuning/camera_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "wrecks/destroyed_part.h"
#include "wrecks/wreck.h"

namespace {
// With 15 it comes true about 15 times in 100, with 0 never.
bool Happens(float percent) {
  return Chance().Real(0, 100) < percent;
}

// Each draw rests on the ones before: only what explodes can be blown apart, and only a hull that
// stays whole can go up again. An aircraft brought down without explosives explodes in 40 of 100
// cases and is blown apart in 55 of those 100, so in about 22 of 100 overall; on the ground it is
// 15 and 45, so about 7.
WreckFate DrawFate(const Player& robot) {
  const GameGraphicsSettings& graphics = GameSettings::Graphics();
  const bool isBlasted = PlayerCustomizables::Get(robot.killedWeapon).explosive;
  WreckFate fate{.explodes = isBlasted || Happens(robot.IsAircraft() ? 40 : 15),
                 .isViolent = isBlasted || robot.willBlowUp};
  // The camera needs something to look at.
  fate.isBlownApart = fate.explodes && !robot.isMine && Happens(robot.IsAircraft() ? 55 : 45);
  fate.burns = fate.explodes || Happens(60);
  // Without this draw the field keeps its default; the builder starts a timer for values from 0
  // up.
  if (!fate.isBlownApart && Happens(graphics.chanceForVehicleToExplodeAgain))
    fate.explodesAgainAfter =
        Chance().Real(graphics.vehicleExplodeAgainDelay.x, graphics.vehicleExplodeAgainDelay.y);
  return fate;
}

// The longest side counts, but never less than 5. One of 8 metres on the ground gives 8 * 0.55 =
// 4.4, so 5 * 0.65 = 3.25; an aircraft of 10 metres gives 12 * 0.65 = 7.8. One's own is halved at
// the end, so it may fall below that least size.
float SizeOfExplosion(const Player& robot) {
  constexpr float Smallest = 5, ScalePerMetre = 0.65f;
  const auto [x, y, z] = robot.dimensionsCached * (robot.IsAircraft() ? 1.2f : 0.55f) *
                         (robot.killedWeapon == WeaponType::Melee ? 3 : 1);
  const float crash = robot.killedWeapon == WeaponType::RAM && robot.HasWings() ? 1.5f : 1;
  return std::max({x, y, z, Smallest}) * ScalePerMetre * crash * (robot.isMine ? 0.5f : 1);
}

void ShowBoughtDust(const Player& robot, const Pose& place) {
  const auto& dust = static_cast<const DustColor&>(
      *robot.playerCustomization->Slot(CustomizationType::Dust)->playerCustomizable);
  // The check for an empty list has to come before the first colour is read below.
  if (robot.team != AlienTeam || dust.TypeOfDustColor == DustColorType::Default || dust.dustColor.empty())
    return;
  Effects::Play("Explosion_Dust", place, {.scale = SizeOfExplosion(robot), .mainTint = dust.dustColor[0]});
}

void ShowExplosion(const Player& robot, const WreckFate& fate, bool isWatched) {
  using Manager = ParticleSystemsManager;
  constexpr int LeastQuality = 3;
  const Vector3 place = robot.killedPosition;
  const Rotation upwards = Along(robot.Object().Above(), -robot.Object().Ahead());
  if (!fate.explodes)
    return Manager::ShowParticleSystemAtPoint(ParticleSystemType::RobotExplosion, place, upwards,
                                              {.variant = robot.LooksAlien()});

  const ParticleSystemType type = robot.LooksAlien() ? ParticleSystemType::Car_Explosion_Subtle_Alien
                                                     : ParticleSystemType::Car_Explosion_Subtle;
  // An explosion out of sight, or at low quality, is still heard, but dust and shrapnel are left
  // out with the picture.
  if (!isWatched || Manager::ParticleQuality < LeastQuality)
    return Manager::ShowParticleSystemAtPointSoundOnly(type, place);
  Manager::ShowParticleSystemAtPoint(type, place, upwards,
                                     {.scale = SizeOfExplosion(robot), .variant = robot.IsAircraft()});
  ShowBoughtDust(robot, {place, upwards});
  if (fate.isBlownApart) Manager::ShowParticleSystemAtPoint(ParticleSystemType::Car_Shrapnel, place, upwards);
}

// A mass of 2100 gives a power of 100 before the other factors; an aircraft doubles it, and one's
// own robot brings it down to 0.4 of that.
void ShakeView(const Player& robot) {
  constexpr float PowerPerMass = 100 / 2100.f;
  SendShockWave(robot.killedPosition, robot.body->mass * PowerPerMass * (robot.IsAircraft() ? 2 : 1) *
                                          (robot.isMine ? 0.4f : 1) *
                                          GameSettings::Camera().vehicleExplosionScreenShakeMultiplier);
}
}  // namespace

// The fate is drawn once and handed on, so that the effects and the wreck tell the same story.
void Player::Ragdoll(const Player* killer) {
  const WreckFate fate = DrawFate(*this);
  ShowExplosion(*this, fate, visibleOnDeath || (killer && killer->isMine));
  if (fate.explodes) {
    ShakeView(*this);
    DecalManager::CreateExplosion(*this);
  }
  // None comes back for a robot that was blown apart. The link back is set last, after taking the
  // hull from its pool has cleared whatever an earlier wreck left in it.
  destroyedBody = BuildWreck(*this, fate, killer);
  if (destroyedBody) destroyedBody->Find<DestroyedPart>()->robot = this;
}
