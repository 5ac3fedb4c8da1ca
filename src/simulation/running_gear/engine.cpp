/*
 * Turns a robot's motion into engine sound, exhaust smoke and the rolling of its wheels. In each
 * frame Animate first settles speed and load, then the gear, and the later steps read these. Sound
 * has to come before smoke, because a puff is timed by the pitch just set; in return, the time of
 * the last puff bends the pitch from the next frame on. Robots with legs skip both the gears and
 * the ground sound.
 */
#include "running_gear/engine.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/body.h"
#include "effects/particle_systems_manager.h"
#include "effects/skidmarks.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "running_gear/movement_part.h"
#include "running_gear/wheel.h"
#include "running_gear/wheel_skid.h"
#include "sound/sound_source.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"

COMPONENT(Engine);

namespace {
constexpr float RollOut = 4, LoadRate = 5, LoadOfOthers = 5;
constexpr float LegsPitch = 3, LegsVolume = 0.3f;  // at that pitch it is a whine behind the steps
constexpr float PuffsFrom = 3, FullRpm = 4000, SizeAtFullRpm = 2.7f;
constexpr float LeastPuffs = 4, PuffsOfRecipe = 9;  // a second
constexpr float RollsFrom = 2, RollingRate = 10, Inaudible = 0.02f;
constexpr float SecondsBetweenShifts = 0.6f, RevsAfterShift = 0.9f, RevsBeforeShift = 1.1f, RevRate = 14;
constexpr float SmokesWithin = 200;
constexpr int QualityOfSmoke = 2;

// Takes absolute speeds, so wheels that turn against each other don't cancel out: 5 and -5 give 5.
// Without wheels it is 0.
float TreadSpeed(const MovementPart& part) {
  float sum = 0;
  for (const Wheel* wheel : part.wheels) sum += std::fabs(wheel->Speed());
  return part.wheels.empty() ? 0 : sum / static_cast<float>(part.wheels.size());
}
}  // namespace

void Engine::Prepare() {
  drivingAudioSource = AddSound("");
  groundAudioSource = AddSound("");
  groundAudioSource->volume = 0;
  exhaust = AddParticles(Object().AddChild("Exhaust"), "");
}

void Engine::Animate(const GearFrame& frame) {
  FollowLoad(frame);
  if (!frame.player.HasLegs()) ShiftGears(frame);
  SoundEngine(frame);
  Smoke(frame);
  if (frame.player.isMine && !frame.player.HasLegs()) SoundGround(frame);
}

void Engine::FollowLoad(const GearFrame& frame) {
  const Player& player = frame.player;
  const bool isCarried = player.hasGroundThisFrame || player.movementPart->GroundedWheel();
  const float spin = TreadSpeed(*player.movementPart);
  if (isCarried) {
    speed = lastForwardVelocityOnGround = std::fabs(Dot(frame.velocity, player.Object().Ahead()));
    lastAverageWheelSpeedOnGround = spin;
  } else if (player.isMine && lastAverageWheelSpeedOnGround > 0) {
    // In the air the player's own engine follows its wheels: having left the ground at 20 with
    // wheels at 40, it counts as 5 once they have slowed to 10. The clamp keeps racing wheels from
    // lifting it above the take-off speed, and the condition keeps the divisor above 0.
    speed = lastForwardVelocityOnGround * Clamp01(spin / lastAverageWheelSpeedOnGround);
  } else {
    speed = Toward(speed, 0, RollOut * frame.seconds);
  }
  // Acceleration is read only from robots simulated here; the others get a constant load.
  const float load = player.IsSimulatedHere() ? std::fabs(player.carController->lastAccel) : LoadOfOthers;
  lastAccelLerped = Damp(lastAccelLerped, load, LoadRate, frame.seconds);
}

// Only for the ear: it revs up through each gear, and drops back with the next.
void Engine::ShiftGears(const GearFrame& frame) {
  SimpleCarController& car = *frame.player.carController;
  const std::vector<float>& starts = car.fakeGearVelocities;
  if (starts.empty()) return;
  // With gears starting at 0, 10 and 20 and an up-shift at 8, the middle gear covers speeds from 8
  // to 18. At 18 its revs aim at 1.1; at 19 the next gear comes in, covering 18 to 28, and the aim
  // drops to 0.92.
  const float upShift = car.velocityInGearBeforeUpShift, inGear = speed - starts[car.fakeGear];
  const int way = inGear > upShift ? 1 : inGear < -car.velocityInGearBeforeDownShift ? -1 : 0;
  const int next = std::clamp<int>(car.fakeGear + way, 0, std::ssize(starts) - 1);
  // The pause keeps a speed near a threshold from flipping the gear to and fro. In the first and
  // last gear the clamp leaves next unchanged, so no shift is counted.
  if (next != car.fakeGear && Clock::Since(car.timeLastFakeShiftedGears) > SecondsBetweenShifts) {
    car.fakeGear = next;
    car.timeLastFakeShiftedGears = Clock::Now();
  }
  // The lowest gear has none before it, so its range begins at 0.
  const float entered = car.fakeGear > 0 ? starts[car.fakeGear - 1] + upShift : 0;
  const float revs =
      Blend(RevsAfterShift, RevsBeforeShift, ShareOf(speed, entered, starts[car.fakeGear] + upShift));
  revsInGear = Damp(revsInGear, revs, RevRate, frame.seconds);
}

float Engine::Pitch(const Player& player) const {
  const Body& body = *player.body;
  if (player.HasLegs()) return body.enginePitchMultiplier * LegsPitch;
  const GameAudioSettings& audio = GameSettings::Audio();
  const float revs = audio.accelPitchCurve.At(lastAccelLerped * body.enginePitchMultiplier) *
                     audio.speedPitchMultiplierCurve.At(speed) * revsInGear *
                     (player.turboInUse ? audio.turboPitchMultiplier : 1);
  // The limits apply before the puff's curve and the body's last factor, so the result may still
  // lie outside 0.1 to 20.
  return audio.enginePitchVsTimeSinceLastPuff.At(Clock::Since(timeLastPuff)) * Clamp(revs, 0.1f, 20) *
         body.finalEnginePitchMultiplier;
}

void Engine::SoundEngine(const GearFrame& frame) {
  const Player& player = frame.player;
  SoundSource& source = *drivingAudioSource;
  // The loop is stopped and exchanged only when the body differs from the one last heard;
  // otherwise it would restart in every frame.
  if (std::exchange(heardBody, player.body) != player.body) {
    source.Stop();
    source.sound = Sound::Named(player.body->engineLoop);
  }
  source.volume = player.body->drivingAudioVolume * (player.HasLegs() ? LegsVolume : 1);
  frame.Spread(source);
  source.pitch = Pitch(player);
  KeepPlaying(source, frame.isHeard && !(player.HasWings() && player.flying));
}

void Engine::Smoke(const GearFrame& frame) {
  const Player& player = frame.player;
  const bool isNear = frame.distance < SmokesWithin || player.IsLocalPlayerKiller();
  // A killer of the local player is excused from the distance, but not from being seen. In flight
  // only the player's own engine smokes.
  const bool smokes = frame.isSeen && isNear && ParticleSystemsManager::ParticleQuality >= QualityOfSmoke &&
                      player.body->human && player.engine && (player.isMine || !player.flying);
  if (smokes) {
    const float puffs = speed * (player.isMine ? 1.5f : 0.5f) * (player.HasLegs() ? 2 : 1);
    exhaust->Object().MoveTo({player.engine->Position(), Along(-player.Object().Ahead())});
    exhaust->effect = player.LooksAlien() ? "Exhaust_Alien" : "Exhaust_Human";
    // At speed 12 the player's own wheeled robot makes 18 puffs, a factor of 2, and so half the
    // opacity. Standing still it keeps the least 4, and the opacity stays at 1.
    exhaust->rateFactor = std::max(puffs, LeastPuffs) / PuffsOfRecipe;
    exhaust->sizeFactor = Blend(1, SizeAtFullRpm, Clamp01(player.motorRPM / FullRpm));
    exhaust->opacity = 1 / std::max(exhaust->rateFactor, 1.f);  // the camera drives through it
    if (player.isMine && speed > PuffsFrom && Clock::Now() >= timeNextEnginePuff) Puff(*player.body);
  }
  KeepPlaying(*exhaust, smokes);
}

void Engine::Puff(const Body& body) {
  const GameGraphicsSettings& graphics = GameSettings::Graphics();
  // The pitch already holds the body's pitch multiplier, which is divided out again here. On legs
  // this leaves three times the puffs multiplier.
  const float haste = body.enginePuffsMultiplier * drivingAudioSource->pitch / body.enginePitchMultiplier;
  const float pause = Chance().Real(graphics.timeBetweenEnginePuffs.x, graphics.timeBetweenEnginePuffs.y);
  timeLastPuff = Clock::Now();
  timeNextEnginePuff = timeLastPuff + pause * graphics.timeBetweenEnginePuffsMultiplier.At(std::fabs(haste));
  // Smoke has set the size afresh in this frame, so the enlargement doesn't build up from puff to
  // puff. It must stand before Emit to reach this puff.
  exhaust->sizeFactor *= 1.5f;
  exhaust->opacity = 1;
  exhaust->Emit(exhaust->Object().Position());
}

void Engine::SoundGround(const GearFrame& frame) {
  const GameAudioSettings& audio = GameSettings::Audio();
  SoundSource& source = *groundAudioSource;
  const Wheel* wheel = frame.player.movementPart->GroundedWheel();
  float wanted = 0;
  if (wheel && speed > RollsFrom) {
    const float sideways = std::fabs(Dot(frame.velocity, frame.player.Object().Aside()));
    wanted = audio.groundAudioVolume.At(speed) + audio.groundAudioSideVelAdd.At(sideways);
    const GroundKind* ground = &wheel->skid->GroundType();
    // Compared by material, so passing between kinds of ground that share one doesn't break off
    // the loop.
    if (!heardGround || heardGround->material != ground->material) {
      source.Stop();
      source.sound = Skidmarks::GetAudio(*ground);
    }
    heardGround = ground;
  }
  // Off the ground, or at a speed of 2 or less, the wanted volume is 0 and the sound fades out,
  // playing on until it falls below 0.02.
  source.volume = Damp(source.volume, wanted, RollingRate, frame.seconds);
  source.pitch = audio.groundAudioPitchVsSpeed.At(Length(frame.velocity));
  source.minDistance = audio.groundAudioMinDistance;
  KeepPlaying(source, frame.isHeard && source.volume >= Inaudible);
}
