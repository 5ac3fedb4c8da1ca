// Shows an effect once, with the sound and the flash of light that its recipe names:
//   ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Sparks, point, Along(normal));
// Scale, tints, variant, the target's health and its speed go in the style.
#pragma once
#include "catalogue/particle_system_type.h"
#include "picture/particles.h"

// How an effect is heard, where its usual way won't do.
struct EffectSound {
  std::string_view instead{};  // of the recipe's sound
  float volume = 1;            // 0 is silent
  float carry = 1;             // a factor on how far it is heard
  std::optional<int> priority{};
  bool useVariant2 = false;  // the aliens' own, where there is one
};

class ParticleSystemsManager {
 public:
  // Effects that a fight can do without are left out below 3.
  static inline int ParticleQuality = 10;

  static void ShowParticleSystemAtPoint(ParticleSystemType type, Vector3 point, Rotation rotation = {},
                                        const EffectStyle& style = {}, const EffectSound& sound = {});
  // For what happens out of sight: its flash may still light what is in view.
  static void ShowParticleSystemAtPointSoundOnly(ParticleSystemType type, Vector3 point,
                                                 const EffectSound& sound = {});
  // For an effect that Particles show, which know nothing of sounds.
  static void PlaySoundOf(std::string_view effect, Vector3 point);
  // Any effect, also one without a kind.
  static void Show(std::string_view effect, const Pose& pose, const EffectStyle& style = {},
                   const EffectSound& sound = {});

  // Whether anybody sees or hears this game. Where not, callers may spare themselves the preparations.
  static bool HasAudience();
};
