/*
 * What the animators of running gear share: finding the shape on their object, adding sounds and
 * particles to it, and starting or stopping these as a frame's visibility and distance demand.
 */
#include "running_gear/gear_animator.h"

#include "effects/particle_systems_manager.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "sound/sound_source.h"

bool GearFrame::ShowsParticles() const {
  constexpr float Farthest = 300;
  constexpr int LeastQuality = 4;
  return isSeen && apparentDistance < Farthest && ParticleSystemsManager::ParticleQuality >= LeastQuality;
}

void GearFrame::Spread(SoundSettings& source) const {
  constexpr float BeyondOwnCamera = 12, AroundOthers = 7;
  constexpr int OwnPriority = 60;
  source.spatialBlend = player.GetSpatialBlend();
  source.minDistance = player.isMine ? BeyondOwnCamera : AroundOthers;
  // The sources of other robots keep the priority that they have.
  if (player.isMine) source.priority = OwnPriority;
}

Visual& GearAnimator::Shape() const {
  return *Object().Find<Visual>();
}

SoundSource& GearAnimator::AddSound(const std::string& sound) const {
  return Object().Add<SoundSource>([&](SoundSource& source) { source.sound = Sound::Named(sound); });
}

Particles& GearAnimator::AddParticles(SceneObject& object, const std::string& effect) {
  return object.Add<Particles>([&](Particles& particles) {
    particles.effect = effect;
    // They wait for KeepPlaying, or dust would show before the first Animate has decided on it.
    particles.playsAtOnce = false;
  });
}

void KeepPlaying(SoundSource& source, bool plays) {
  if (plays != source.IsPlaying()) plays ? source.Play() : source.Stop();
}

void KeepPlaying(Particles& particles, bool plays) {
  if (plays != particles.IsPlaying()) plays ? particles.Play() : particles.Stop();
}

std::vector<Visual*> PiecesOn(Visual& shape, std::string_view anchor) {
  std::vector<Visual*> found;
  // Unfold and the model's list of pieces are walked in step, so the index must advance for pieces
  // that don't match too.
  for (size_t i = 0; Visual * piece : shape.Unfold())
    if (shape.Whole()->pieces[i++].anchor == anchor) found.push_back(piece);
  return found;
}
