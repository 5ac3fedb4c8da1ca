/*
 * Turns a kind or a name into an effect's recipe facts and hands these on as particles, sound and
 * a flash of light. Kinds go through a table kept per game, names are looked up directly. The full
 * entry points draw and then sound; the sound-only one skips the drawing but still flashes, and
 * PlaySoundOf leaves out the flash as well. A kind without facts is passed over in silence, while
 * Show logs a warning for an unknown name.
 */
#include "effects/particle_systems_manager.h"

#include "base/log.h"
#include "effects/distant_sound.h"
#include "effects/light_effect.h"
#include "objects/per_game.h"
#include "picture/display.h"
#include "sound/mixer.h"

namespace {

struct EffectsByKind {
  std::map<ParticleSystemType, const EffectFacts*> effects;
};

const EffectFacts* EffectOf(ParticleSystemType type) {
  // The new entry starts as null, and stays so when the kind has no facts. That answer is
  // remembered too, so callers must test the pointer.
  const auto [entry, isNew] = PerGame<EffectsByKind>().effects.try_emplace(type);
  if (isNew) entry->second = EffectFacts::OfKind(static_cast<int>(type));
  return entry->second;
}

// What flashes is a blast: it carries as far as it is large, echoes, and keeps its voice in a crowd.
void PlaySound(const EffectFacts& effect, Vector3 point, const EffectSound& how) {
  constexpr float LeastCarry = 6, LightOfALoudBlast = 12;
  const std::string_view name = how.instead.empty() ? effect.sound : how.instead;
  if (name.empty() || how.volume <= 0 || !Mixer::IsOpen()) return;
  const bool isLoud = effect.light >= LightOfALoudBlast;
  // With a light of 15 and a carry of 1 the sound is Loud, has priority 60 and a minDistance of
  // 15, which makes the greatest distance below 1500 with a farSound and 600 without. An effect
  // without light gets World, 140, 6 and, with no farSound, 240.
  const SoundSettings settings{.group = isLoud ? SoundGroup::Loud : SoundGroup::World,
                               .volume = how.volume,
                               .priority = how.priority.value_or(isLoud ? 60 : 140),
                               .minDistance = std::max(LeastCarry, effect.light) * how.carry};
  DistantSound sound = DistantSound::Named(name);
  if (effect.light > 0) sound.distanceToPlayCloseSoundDelayed = 40;
  sound.MaxDistanceFromCamera = settings.minDistance * (sound.farSound ? 100 : 40);
  sound.useVariant2 = how.useVariant2;
  sound.PlayAt(point, settings);
}

void PlaySoundAndLight(const EffectFacts& effect, const Pose& pose, const Color& mainTint,
                       const EffectSound& sound) {
  PlaySound(effect, pose.position, sound);
  // The sound has been played by now, so an effect without light is still heard.
  if (effect.light <= 0) return;
  const Color& own = effect.lightColor;
  const Color tint = effect.isLightTinted ? mainTint : Color();
  // A lamp on the struck surface would only graze it.
  LightEffect::Flash(pose * (Forward * (effect.light / 8)), effect.light,
                     {own.r * tint.r, own.g * tint.g, own.b * tint.b});
}

void Play(const EffectFacts& effect, const Pose& pose, const EffectStyle& style, const EffectSound& sound) {
  // A broken position drops particles, sound and flash together.
  if (!IsFinite(pose.position)) return;
  Effects::Play(effect, pose, style);
  PlaySoundAndLight(effect, pose, style.mainTint, sound);
}

}  // namespace

bool ParticleSystemsManager::HasAudience() {
  return Display::IsOpen() || Mixer::IsOpen();
}

void ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType type, Vector3 point,
                                                       Rotation rotation, const EffectStyle& style,
                                                       const EffectSound& sound) {
  if (const EffectFacts* effect = EffectOf(type)) Play(*effect, {point, rotation}, style, sound);
}

void ParticleSystemsManager::ShowParticleSystemAtPointSoundOnly(ParticleSystemType type, Vector3 point,
                                                                const EffectSound& sound) {
  // Only the point is known, so the flash is shifted along Forward in the default rotation, by an
  // eighth of its light: 1 for a light of 8.
  if (const EffectFacts* effect = EffectOf(type)) PlaySoundAndLight(*effect, {point}, {}, sound);
}

void ParticleSystemsManager::PlaySoundOf(std::string_view name, Vector3 point) {
  if (const EffectFacts* effect = EffectFacts::Find(name)) PlaySound(*effect, point, {});
}

void ParticleSystemsManager::Show(std::string_view name, const Pose& pose, const EffectStyle& style,
                                  const EffectSound& sound) {
  if (const EffectFacts* effect = EffectFacts::Find(name))
    Play(*effect, pose, style, sound);
  else
    Log::WarnOnce("there is no effect ", name);
}
