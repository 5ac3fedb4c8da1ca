/*
 * Turns what happens to an object, or the state of the game, into sound. Enabling, touching,
 * landing and entering set off single sounds, the latter three through the object's SoundPlayer.
 * The ambient loop and the wind instead decide in each update whether their source should run, and
 * share PlayOrPause for it. AudioCube plays nothing itself and only moves a source about.
 */
#include "effects/sound_components.h"

#include "base/clock.h"
#include "base/easing.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "effects/sound_player.h"
#include "objects/component_entry.h"
#include "picture/particles.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "sound/sound_source.h"

COMPONENT(PlaySoundOnEnable);
COMPONENT(PlaySoundOnCollision);
COMPONENT(AudioCube);
COMPONENT(AmbientLoop);
COMPONENT(WindSound);

static void PlayOrPause(SoundSource& source, bool plays) {
  // A source that is already in the wanted state is left alone, so this can be called every frame
  // without starting it over.
  if (plays == source.IsPlaying()) return;
  if (plays)
    source.Play();
  else
    source.Pause();
}

void PlaySoundOnEnable::Enabled() {
  PlayAt(Object().Position(), settings);
}

void PlaySoundOnCollision::TryPlaySound() {
  if (maxSoundsPerEnable > 0 && soundsSinceEnable >= maxSoundsPerEnable) return;
  // The count rises before the player decides whether the sound is near enough, so one that is
  // passed over uses up a turn too.
  soundsSinceEnable++;
  SoundPlayer::On(Object()).PlayAudioClip(sound);
}

void PlaySoundOnCollision::FirstFrame() {
  particles = Object().Find<Particles>();
}

void PlaySoundOnCollision::Update() {
  if (particles && particles->TakeLanding()) TryPlaySound();
}

void PlaySoundOnCollision::TriggerEntered(Collider&, Collider&) {
  if (isTrigger) TryPlaySound();
}

void AudioCube::LateUpdate() {
  if (!audioSourceChild) return;
  const Box bounds = Box::Around(Object().Position(), size);
  const Vector3 ears = FrameContext::Current().cameraPose * (Forward * .1f);
  // Each axis is clamped by itself. In a box from 0 to 4, ears at 7 put the source at 4, and ears
  // at 3 take it along to 3, so within the box it stays with the listener.
  audioSourceChild->MoveTo(Vector3{std::clamp(ears.x, bounds.low.x, bounds.high.x),
                                   std::clamp(ears.y, bounds.low.y, bounds.high.y),
                                   std::clamp(ears.z, bounds.low.z, bounds.high.z)});
}

bool AmbientLoop::IsWanted() const {
  const ScreenState& screens = ScreenState::Current();
  // This flag is tested first and wins if both are set.
  if (isHangarAlien) return screens.garageVisible && screens.garageTeam == AlienTeam;
  if (isHangarHuman) return screens.garageTeam == HumanTeam;
  return !screens.garageVisible && !FrameContext::Current().isLoading;
}

void AmbientLoop::Created() {
  audioSource = Object().Find<SoundSource>();
}

void AmbientLoop::Update() {
  if (audioSource) PlayOrPause(*audioSource, IsWanted());
}

float WindSound::VolumeAt(float speed) {
  // Silent up to a speed of 8, 0.2 at 16, and 0.4 from 24 on.
  return std::clamp((speed - 8) / 40, 0.f, .4f);
}

static bool IsFalling(const Player& robot) {
  constexpr float LongerThanABump = .3f;
  return !robot.hasGroundThisFrame && !robot.flying && !(robot.HasLegs() && robot.HasGroundAnimation()) &&
         Clock::Since(robot.carController->timeLastHadAnyGround) > LongerThanABump;
}

void WindSound::Created() {
  audio = Object().AddChild("Wind").Add<SoundSource>([](SoundSource& source) {
    source.sound = Sound::Named("wind_speed");
    source.group = SoundGroup::Ambience;
    // It starts silent and without a place in space; Update raises the volume.
    source.spatialBlend = source.volume = 0;
  });
}

void WindSound::Update() {
  const Player* robot = Player::LocalPlayer;
  if (!robot || !robot->IsAlive()) {
    audio->volume = 0;
  } else {
    const float goal = IsFalling(*robot) ? VolumeAt(Length(robot->Velocity())) : 0;
    // Landing lets the wind die down gradually, whereas a robot that is dead or gone cuts it off
    // at once.
    audio->volume = Damp(audio->volume, goal, 5, Clock::FrameTime());
  }
  // Damping only draws near to 0, so a small threshold decides when to pause.
  PlayOrPause(*audio, audio->volume > .01f);
}
