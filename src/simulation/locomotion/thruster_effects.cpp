#include "locomotion/thruster_effects.h"

#include "assembly/thruster_part.h"
#include "base/clock.h"
#include "base/easing.h"
#include "effects/particle_systems_manager.h"
#include "effects/skidmarks.h"
#include "effects/sound_player.h"
#include "locomotion/driven_robot.h"
#include "locomotion/movement_shakes.h"
#include "objects/component_entry.h"
#include "picture/particles.h"
#include "picture/quality.h"

COMPONENT(ThrusterEffects);

constexpr float HeardWithin = 30, SeenWithin = 50;
constexpr float JumpJetSeconds = 1, FlipJetSeconds = .5f;

void ThrusterEffects::Created() {
  player = Object().Find<Player>();
  shownJump = player->timeLastJumped;
  shownFlip = player->timeLastFlipped;
}

void ThrusterEffects::Play(const std::string& name) {
  if (player->distanceFromCamera >= HeardWithin) return;
  SoundPlayer::On(Object()).PlayAudioClip(name, {.spatialBlend = player->GetSpatialBlend()});
}

void ThrusterEffects::StartTurbo() {
  Object().FindBelow<ThrusterPart>(Which::InactiveToo)->SetBurning(true);
  Play(player->LooksAlien() ? "turbo_alien" : "turbo");
}

void ThrusterEffects::StopTurbo() {
  Object().FindBelow<ThrusterPart>(Which::InactiveToo)->SetBurning(false);
}

void ThrusterEffects::Cough() {
  if (const SceneObject* stern = player->turboTrailPos)
    ParticleSystemsManager::Show("TurboSmoke", {stern->Position(), Along(-Object().Ahead())});
  Play("turbo_fail");
}

// Slow machines do without what others' jumps look like.
bool ThrusterEffects::AreJumpsShown() const {
  constexpr int LeastQuality = 2;
  return ParticleSystemsManager::HasAudience() && ParticleSystemsManager::ParticleQuality >= LeastQuality &&
         (player->isMine || Quality::current.level != QualityLevel::Low) && player->renderersShown &&
         player->distanceFromCamera < SeenWithin;
}

// One under each corner of the hull.
void ThrusterEffects::FireJets(float seconds) {
  constexpr int Corners = 4;
  constexpr float Inset = 0.3f;
  Play(player->LooksAlien() ? "jump_thruster_alien" : "jump_thruster");
  if (!AreJumpsShown()) return;
  // A flip right after a jump prolongs its jets.
  timeJetsEnd = std::max(timeJetsEnd, Clock::Now() + seconds);
  Cancel(&ThrusterEffects::StopJets);
  After(timeJetsEnd - Clock::Now(), &ThrusterEffects::StopJets);
  const DrivenRobot robot(*player, 0);
  const Vector3 centre = robot.LocalCentre(), size = robot.hull.vehicleDimensions;
  const Gradient* colors = Object().FindBelow<ThrusterPart>(Which::InactiveToo)->FlameColors();
  for (int i = 0; i < Corners; i++) {
    if (i == std::ssize(jets))
      jets.push_back(
          Object().AddChild("Jump jet").Add<Particles>([](Particles& jet) { jet.playsAtOnce = false; }));
    const Vector3 corner{i % 2 ? Inset : -Inset, -0.5f, i < 2 ? Inset : -Inset};
    jets[i]->Object().local = {centre + Scale(size, corner), About(Right, 90)};
    jets[i]->effect = player->LooksAlien() ? "JumpThruster_Alien" : "JumpThruster_Human";
    jets[i]->ramp = colors;
    jets[i]->Play();
  }
}

void ThrusterEffects::StopJets() {
  for (Particles* jet : jets) jet->Stop();
}

void ThrusterEffects::RaiseDust(std::string_view effect) {
  constexpr float Reach = 6;
  if (!player->inCameraView || !AreJumpsShown()) return;
  const DrivenRobot robot(*player, 0);
  if (const std::optional<Hit> hit = robot.CastAtScenery({robot.Centre(), -Up}, Reach))
    ParticleSystemsManager::Show(effect, {hit->point, Along(hit->normal, Forward)},
                                 {.groundTint = Skidmarks::DustOfThing(hit->point, hit->collider)},
                                 {.volume = 0});
}

// The jets blow it up for as long as they burn near the ground.
void ThrusterEffects::EmitDustWhileRising() {
  constexpr float Interval = .1f;
  const bool burns = Clock::Since(shownJump) < JumpJetSeconds || Clock::Since(shownFlip) < FlipJetSeconds;
  if (!burns || player->IsOnDisplay() || Clock::Since(timeLastDidGroundEmitForJump) < Interval) return;
  timeLastDidGroundEmitForJump = Clock::Now();
  RaiseDust("JetDust");
}

// Wings fly straight on through their flip: only what is seen rolls round the hull's middle.
void ThrusterEffects::RollWings() {
  const float share = player->HasWings() ? ShareOf(Clock::Since(player->timeLastFlipped), 0, FlipSeconds) : 1;
  if (share == 1 && !isRolling) return;
  isRolling = share < 1;
  Pose& seen = player->rotationTransform->local;
  seen = Origin;
  if (!isRolling) return;
  const Vector3 centre = DrivenRobot(*player, 0).LocalCentre();
  const Rotation roll = About(Forward, -360 * Gently(share));
  seen = {centre - roll * centre, roll};
}

void ThrusterEffects::TakeOff() {
  FireJets(JumpJetSeconds);
  RaiseDust("JumpGroundEffect");
  ShakeForJump(*player);
}

void ThrusterEffects::LateUpdate() {
  if (std::exchange(shownJump, player->timeLastJumped) < player->timeLastJumped) TakeOff();
  if (player->timeLastFlipped > shownFlip) {
    shownFlip = player->timeLastFlipped;
    FireJets(FlipJetSeconds);
  }
  EmitDustWhileRising();
  RollWings();
}
