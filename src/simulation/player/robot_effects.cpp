#include "player/robot_effects.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/weapon.h"
#include "core/colors.h"
#include "effects/decal_manager.h"
#include "effects/particle_systems_manager.h"
#include "effects/sound_player.h"
#include "objects/component_entry.h"
#include "picture/finishes.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "sound/listener.h"
#include "sound/mixer.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

COMPONENT(RobotEffects);

namespace {
constexpr float AudioInterval = 0.5f, FireInterval = 0.25f;

Particles& AddParticles(SceneObject& robot, const std::string& name) {
  return robot.AddChild(name).Add<Particles>([](Particles& particles) { particles.playsAtOnce = false; });
}
}  // namespace

void RobotEffects::Created() {
  player = Object().Find<Player>();
  flames = AddParticles(Object(), "flames");
  forceField = AddParticles(Object(), "forceField");
  forceField->effect = "ForceField";
  halo = AddParticles(Object(), "antennaHalo");
  halo->effect = "AntennaHalo";
  activeGunFlare = AddParticles(Object(), "activeGunFlare");
  activeGunFlare->effect = "GunFlare";

  Player::respawned.Subscribe(*this, [this](Player& robot) {
    if (&robot == player) ShowArrival();
  });
  // Each at its own moment, so that no frame does it for all.
  After(Chance().Real(0, AudioInterval), [this] { Every(AudioInterval, &RobotEffects::UpdateAudioMixer); });
  Every(FireInterval, &RobotEffects::LookForFire);
}

void RobotEffects::LateUpdate() {
  ShowSide();
  if (player->IsOnDisplay()) return;
  ShowRim();
  RefreshHealthEffects(false);
  ShowFlames();
  ShowFailingShield();
  RefreshForceField();
}

// Paint and camo are anybody's choice: eyes and antenna tell friend from foe.
void RobotEffects::ShowSide() {
  const Colors& colors = Colors::Current();
  const bool isNeither = !Player::LocalPlayer || player->IsOnDisplay();  // as in the garage
  const Color color = isNeither                       ? Colors::OfSide(player->team)
                      : player->SameTeamAsLocalPlayer ? colors.teamColor
                                                      : colors.enemyColor;
  player->figure->coat.eyes = color;
  const bool isShown = player->antennaHalo && player->antennaHalo->IsActiveInScene() && player->IsOnMap() &&
                       player->renderersShown && !player->playerInvisible;
  if (isShown) {
    halo->mainTint = color;
    halo->isOwn = player->isMine;
    halo->Object().MoveTo(player->antennaHalo->Position());
  }
  const CarGun* gun = player->ActiveCarGun();
  // A hammer's muzzle is where it strikes, in the air.
  const bool hasFlare =
      isShown && !player->isMine && !player->IsOnDisplay() && gun && !gun->weapon->closeRangeDamage;
  if (hasFlare)  // just before the gun, which would hide it
    activeGunFlare->Object().MoveTo(gun->MuzzlePosition() + gun->Object().Ahead() * 0.15f);
  for (const auto& [light, isLit] : {std::pair{halo, isShown}, {activeGunFlare, hasFlare}}) {
    if (light->IsPlaying() == isLit) continue;
    if (isLit) {
      light->Play();
    } else {
      light->Stop();
      light->Clear();
    }
  }
}

void RobotEffects::ShowRim() {
  constexpr float FullRimFrom = 120;  // nearer, it would only bleach the paint
  player->figure->coat.rim = player->isMine ? 0
                                            : GameSettings::Graphics().thirdPersonPlayerExtraFresnel *
                                                  ShareOf(player->distanceFromCamera, 0, FullRimFrom);
}

void RobotEffects::RefreshHealthEffects(bool bypassCheck) {
  constexpr float SootShare = 0.7f;       // a living robot must not look like a wreck
  constexpr float OwnSeemsHealthier = 4;  // it fills much of the screen
  constexpr float Noticed = 0.01f, CleanAfterRespawn = 0.5f;
  healthEffectsParent->isShown = !(player->isMine && player->aiming);
  const bool isSeen = player->IsOnMap() && player->renderersShown && player->inCameraView;
  if (!isSeen && !bypassCheck) return;
  const float percent = player->HealthAndShieldPercentage();
  const bool hasNewParts = std::exchange(timeOfShownParts, player->timeLastCustomizationChanged) !=
                           player->timeLastCustomizationChanged;
  if (!bypassCheck && !hasNewParts && std::fabs(percent - healthWhenLastRefreshedHealthEffects) < Noticed)
    return;
  healthBefore = std::exchange(healthWhenLastRefreshedHealthEffects, percent);

  // The curve counts the dirt of a whole robot too, which its shapes already have.
  const Curve& curve = GameSettings::Graphics().grungeHPCurve;
  const float grunge = curve.At(percent / 100 * (player->isMine ? OwnSeemsHealthier : 1));
  player->figure->coat.burn = std::max(0.f, grunge - curve.At(1)) * SootShare;

  // Of the own robot one would see the smoke of its last life.
  const bool hasJustCome = player->isMine && Clock::Since(player->timeLastRespawned) < CleanAfterRespawn;
  if (hasJustCome) healthWhenLastRefreshedHealthEffects = -100;
  const auto band = std::ranges::find_if(healthEffects, [&](const HealthEffect& one) {
    return !hasJustCome && percent >= one.minHealth && percent <= one.maxHealth;
  });
  const int now = band == healthEffects.end() ? -1 : static_cast<int>(band - healthEffects.begin());
  const int before = std::exchange(currentHealthEffectIndex, now);
  if (before == now) return;
  if (before >= 0)
    for (const ContentCall& call : healthEffects[before].onExit) call.Run(Object());
  if (now >= 0)
    for (const ContentCall& call : band->onEnter) call.Run(Object());
}

void RobotEffects::Hidden() {
  for (const HealthEffect& band : healthEffects)
    for (Particles* particles : band.clearImmediate) {
      particles->Stop();
      particles->Clear();
    }
  // Once it is seen again, its state is news.
  currentHealthEffectIndex = -1;
  healthWhenLastRefreshedHealthEffects = -100;
}

void RobotEffects::ShowDamage(const std::string& effect) {
  const SceneObject& source = player->engine ? *player->engine : *player->activeTurret;
  Particles& smoke = *healthEffectsParent;
  smoke.Object().local = {Object().ToLocal(source.Position()), Along(Up, -Forward)};
  smoke.effect = player->LooksAlien() ? effect + "_Alien" : effect;
  smoke.isOwn = player->isMine;
  smoke.Play();
}

void RobotEffects::HideDamage() {
  healthEffectsParent->Stop();
}

// Also for who is out of sight or dead, or it would come back in flames.
void RobotEffects::LookForFire() {
  player->closestFireDistance = DecalManager::DistanceToFire(Object().Position());
}

// Set alight by somebody's shots, or standing in burning oil.
void RobotEffects::ShowFlames() {
  constexpr float InFire = 3;
  const bool burns = player->IsOnMap() && (player->IsBurning() || player->closestFireDistance < InFire);
  flames->isShown = !(player->isMine && player->aiming);
  if (flames->IsPlaying() == burns) return;
  if (!burns) return flames->Stop();
  // On the deck: those from the middle would never get out of the hull.
  const float height = player->dimensionsCached.y / 3;
  flames->Object().MoveTo({player->centerPosition + player->Object().Above() * height, Along(Up, -Forward)});
  flames->effect = player->LooksAlien() ? "VehicleFire_Alien" : "VehicleFire";
  flames->isOwn = player->isMine;
  flames->rateFactor = player->isMine ? 0.5f : 1;  // its driver has to see past it
  flames->Play();
}

void RobotEffects::ShowFailingShield() {
  const bool losesShield = std::exchange(shownShield, player->shield) > 0 && player->shield <= 0;
  if (losesShield) ShowBreaking("ShieldBreak", {});
}

void RobotEffects::LosePlates() {
  if (healthBefore <= healthWhenLastRefreshedHealthEffects) return;
  const Vector3 paint = Finishes::All()->PaintOf(player->figure->coat).main;
  ShowBreaking("ArmourBreak", {paint.x, paint.y, paint.z});
}

void RobotEffects::ShowBreaking(const std::string& effect, Color tint) const {
  if (!player->IsAlive() || !player->inCameraView || (player->isMine && player->aiming)) return;
  ParticleSystemsManager::Show(
      effect, {player->centerPosition, Along(Up, -Forward)},
      {.mainTint = tint, .isOwn = player->isMine, .isOnFloor = false, .drift = player->Velocity()});
}

void RobotEffects::RefreshForceField() {
  constexpr float WidthOfEffect = 4.6f, Margin = 1, UsualIntensity = 12, UsualExponent = 5;
  const bool isWanted = useForcefield && player->forceFieldActive && player->visible && !player->InSpawnBox();
  if (!isWanted && !isForceFieldShown) return;
  if (!player->isMine) {
    const GameGraphicsSettings& graphics = GameSettings::Graphics();
    forceField->opacity = graphics.forcefieldIntensityNotMine / UsualIntensity;
    forceField->rimFactor = graphics.forcefieldExponentNotMine / UsualExponent;
  }
  forceField->Object().MoveTo({player->centerPosition, Along(Up, -Forward)});
  if (std::exchange(isForceFieldShown, isWanted) == isWanted) return;

  if (isWanted) {
    const auto [x, y, z] = player->dimensionsCached;
    forceField->scale =
        (Margin + std::max({x, y, z}) * player->movement->forcefieldSizeMultiplier) / WidthOfEffect;
    forceField->isOwn = player->isMine;
    forceField->Play();
    ParticleSystemsManager::PlaySoundOf(forceField->effect, player->centerPosition);
  } else {
    forceField->Stop();
    forceField->Clear();
    ParticleSystemsManager::Show("ForceField_Down", forceField->Object().World(), *forceField);
  }
  const GameAudioSettings& audio = GameSettings::Audio();
  if (player->isMine)
    Listener::HearThrough(isWanted ? audio.forcefieldReverbPreset : audio.normalReverbPreset);
}

void RobotEffects::ShowArrival() {
  RefreshHealthEffects(true);
  healthEffectsParent->Clear();
  Effects::Play(player->LooksAlien() ? "Spawn_Alien" : "Spawn_Human",
                {Object().Position(), Along(Up, -Forward)});
  const std::vector<std::string>& sounds = player->body->spawnSound;
  if (sounds.empty()) return;
  SoundPlayer::On(Object()).PlayAudioClip(OneOf(sounds), {.priority = 100, .minDistanceMultiplier = 5});
}

void RobotEffects::UpdateAudioMixer() {
  constexpr float HighestHeard = 22000, LeastFactor = 0.001f;
  if (!Mixer::IsOpen() || player->isMine || player->IsOnDisplay() || !player->visible) return;
  const GameAudioSettings& audio = GameSettings::Audio();
  const auto shift = [&](float factor, float farthest) {
    return factor > LeastFactor ? std::min(player->distanceFromCamera, farthest) * factor : 0;
  };
  const float dulled = shift(audio.distanceMultiplierForLowPass, audio.maxDistanceLowPass);
  const float thinned = shift(audio.distanceMultiplierForHighPass, audio.maxDistanceHighPass);
  Object().Walk(Which::Active, [&](SceneObject& object) {
    for (const auto& component : object.Components()) {
      auto* source = As<SoundSettings>(component.get());
      if (!source) continue;
      source->lowPass = dulled > 0 ? std::max(HighestHeard - dulled, 1.f) : 0;
      source->highPass = thinned;
    }
    return false;
  });
}
