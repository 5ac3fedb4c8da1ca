/*
 * Gives a gun its voice. A shot either plays clips of its own, pitched by its place in the burst,
 * or keeps one looped source going. Shots only ever start that loop; Update() stops it once the
 * gun no longer fires steadily. All of it reads the gun that Created() looks up among the objects
 * above.
 */
#include "weapons/guns/gun_sounds.h"

#include "base/random.h"
#include "catalogue/weapon.h"
#include "effects/distant_sound.h"
#include "effects/gun_tails.h"
#include "effects/sound_player.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "sound/sound_source.h"
#include "weapons/guns/car_gun.h"

COMPONENT(GunSounds);

namespace {
// It sinks and wavers as a burst goes on, so that no two shots sound alike.
float PitchOfShot(const Weapon& weapon, int shotInBurst, float rpm) {
  constexpr int SinksFor = 20;
  const float first = shotInBurst == 1 && rpm > 300 ? 1.2f : 1;
  // The sinking ends with shot 21, which lies 20 steps, or .06 to .14, below the start. One random
  // step size serves for the whole product, so the drop varies from shot to shot.
  return first * Chance().Real(.98f, 1.02f) -
         Chance().Real(.003f, .007f) * std::min(shotInBurst - 1, SinksFor) +
         Chance().Real(.05f, .1f) * std::sin(shotInBurst * weapon.shotsInBurstSinWave);
}

int VoicesFor(const Player& robot) {
  constexpr float Far = 150;
  if (robot.isMine || robot.isCustomizationPlayer || Player::ActivePlayer() == &robot ||
      robot.IsLocalPlayerKiller())
    return -1;
  return robot.distanceFromCamera > Far ? 1 : 2;
}
}  // namespace

void GunSounds::Created() {
  gun = Object().FindAbove<CarGun>();
}

void GunSounds::Play(const std::string& sound) {
  SoundPlayer::On(Object()).PlayAudioClip(sound, {.spatialBlend = gun->player->GetSpatialBlend()});
}

void GunSounds::PlayShot(const Weapon& weapon) {
  constexpr float OwnCarry = 1.5f;
  if (gun->player->firesSilently) return;
  if (weapon.loopingAudio || weapon.beam) return KeepLooping(weapon);
  const Player& robot = *gun->player;
  // A weapon other than the gun's own counts as the second shot, which gets neither the opening
  // clip nor the raised pitch.
  const int shotInBurst = &weapon == gun->weapon ? gun->shotsInCurrentBurst : 2;
  SoundPlayer& voice = SoundPlayer::On(Object());
  voice.maxAudioSources = VoicesFor(robot);
  ClipOptions options{.priority = robot.isMine ? 0 : 120,
                      .volume = weapon.shootAudioVolume,
                      .spatialBlend = robot.GetSpatialBlend(),
                      .minDistanceMultiplier =
                          weapon.shootAudioMinDistanceMultiplier * (robot.isMine ? OwnCarry : OthersCarry)};
  // This clip goes out before pitch and delay are set below, so neither applies to it.
  if (shotInBurst == 1) voice.PlayAudioClip(weapon.firstShotInBurstSound, options);
  options.pitch = PitchOfShot(weapon, shotInBurst, gun->RPMPerks());
  options.delay = weapon.shootAudioDelay;
  const DistantSound& shot = DistantSound::Named(weapon.shootSound);
  const bool isFar = shot.farSound && !robot.isMine && robot.distanceFromCamera > shot.farSoundDistance;
  if (isFar) options.minDistanceMultiplier *= shot.farSoundMinDistanceMultiplier;
  voice.PlayAudioClip(isFar ? shot.farSound : shot.sound, options);
  // A negative delay means that the weapon has no tail.
  if (robot.isMine && weapon.gunTailDelay >= 0 && GunTails::Instance)
    GunTails::Instance->Play({gun->MuzzlePosition(), Object().WorldRotation()}, weapon.explosive,
                             weapon.gunTailVolume);
}

void GunSounds::KeepLooping(const Weapon& weapon) {
  constexpr float Carries = 10;
  if (!loop) loop = Object().AddChild("GunLoop").Add<SoundSource>();
  // Each shot comes through here, and starting over every time would chop up the steady sound.
  if (loop->IsPlaying()) return;
  loop->sound = Sound::Named(weapon.shootSound);
  loop->isLooped = true;
  loop->volume = weapon.shootAudioVolume;
  loop->minDistance = weapon.shootAudioMinDistanceMultiplier * Carries;
  loop->Play();
}

void GunSounds::Update() {
  if (!loop || !loop->IsPlaying()) return;
  // The listener may change robots while the loop runs, so the blend is renewed every frame.
  loop->spatialBlend = gun->player->GetSpatialBlend();
  if (!gun->IsFiringSteadily()) loop->Stop();
}
