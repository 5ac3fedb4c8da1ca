// The strokes that flash round the crosshair when the local robot hits, heals or kills.
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/colors.h"
#include "effects/sound_player.h"
#include "hud/markers/over_view.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "widgets/image.h"

namespace {
// What one event asks the marker to show. The marker starts at size and shrinks to restSize, and
// both are multiplied by the tuned base scale. Fields that a caller leaves out keep the defaults
// given here.
struct HitmarkerLook {
  const char* picture = "mark_hit";
  Color color;
  float size = 1, restSize = 1;
  float timeToShow = 0;
  bool isArmor = false;
  Vector2 stretch{1, 1};  // flat where the shot has glanced off
};

// The null check on the damager comes first because the rest dereferences it. Damage to the local
// robot itself earns no mark, and competitive or hardcore play turns marks off whatever the
// weapon's own setting says.
bool EarnsMarker(const Player* damager, const Player& victim, WeaponType weaponType) {
  const GamemodeRules& mode = Gamemodes::CurrentGamemode();
  return damager && damager->isMine && !victim.isMine && PlayerCustomizables::Get(weaponType).hitmarkers &&
         mode.showHitmarkers && !mode.competitiveMode && !MatchManager::HardcoreMode();
}
}  // namespace

class Hitmarker : public Component {
  MEMBERS(Hitmarker);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Image>, image);
  FIELD(Ref<SceneObject>, hitmarkerArmor);

  // Starts the marker afresh, even in the middle of an earlier one. The look is copied because
  // Update shrinks its size as time goes by. The closing call to Update sets scale and alpha at
  // once, so the marker doesn't appear with those of the last hit.
  void Show(const HitmarkerLook& shown) {
    constexpr float AsGoodAsInstant = 100;
    const GameGraphicsSettings& tuning = GameSettings::Graphics();
    look = shown;
    timeShown = Clock::Now();
    image->picture = look.picture;
    image->color = look.color;
    hitmarkerArmor->SetActive(look.isArmor);
    Object().SetActive(true);
    // A fade-in speed above 100 skips the fade and begins at the tuned alpha; a slower one rises
    // from 0 in Update.
    fade->alpha = tuning.hitmarkerFadeInSpeed > AsGoodAsInstant ? tuning.hitmarkerStartAlpha : 0;
    Update();
  }

 private:
  HitmarkerLook look;
  float timeShown = 0;

  void Update() override {
    constexpr float Faintest = 0.01f;
    const GameGraphicsSettings& tuning = GameSettings::Graphics();
    const float age = Clock::Since(timeShown), seconds = Clock::FrameTime();
    Panel& panel = image->OwnPanel();
    // The size holds until this age, then shrinks in one of two ways. Damp slows down as it nears
    // restSize. Toward moves at a steady speed, divided by the panel's diagonal to turn a length
    // into a scale: speed 100 over a 0.02 s frame on a 30 by 40 panel gives 2 / 50 = 0.04.
    if (age > tuning.hitmarkerTimeToShowBeforeBeginScaleDown)
      look.size = tuning.hitmarkerScaleLerp
                      ? Damp(look.size, look.restSize, tuning.hitmarkerLerpSpeed, seconds)
                      : Toward(look.size, look.restSize,
                               tuning.hitmarkerMoveTowardsSpeed * seconds / Length(panel.size));
    panel.scale = look.stretch * (look.size * tuning.hitmarkerBaseScale);
    const bool isOver = age > look.timeToShow;
    fade->alpha = isOver
                      ? Damp(fade->alpha, 0.f, tuning.hitmarkerFadeSpeed, seconds)
                      : Damp(fade->alpha, tuning.hitmarkerStartAlpha, tuning.hitmarkerFadeInSpeed, seconds);
    // Once its time is over the marker stays active until it has nearly faded out. Damp only
    // approaches 0, so the threshold is what ends it.
    Object().SetActive(!isOver || fade->alpha > Faintest);
  }
};
COMPONENT(Hitmarker);

class Hitmarkers : public OverView {
  MEMBERS(Hitmarkers);
  FIELD(Ref<Hitmarker>, hitmarker);  // a new hit takes it over, since two would blur each other
  FIELD(Ref<SoundPlayer>, soundPlayer);
  FIELD(Asset<Sound>, hitmarkerSound);
  FIELD(Asset<Sound>, criticalHitSound);
  FIELD(Asset<Sound>, deathSound);

 protected:
  void Created() override {
    OverView::Created();
    Player::gotHit.Subscribe(*this, &Hitmarkers::ShowHit);
    Player::died.Subscribe(*this, &Hitmarkers::ShowKill);
    Player::damageDealt.Subscribe(*this, &Hitmarkers::ShowBurn);
  }

  void Place(const HudView& view) override { Panel::Of(Object()).position = view.Aim(); }

 private:
  static constexpr ClipOptions Urgent{.priority = 1};

  void ShowHit(const RobotHit& hit) {
    constexpr float Wide = 1.2f;
    // A victim who is no longer alive gets no hit mark, so such a hit can't take the marker over
    // from the kill.
    if (!hit.victim.IsAlive() || !EarnsMarker(&hit.damager, hit.victim, hit.hit.weaponType)) return;
    const GameGraphicsSettings& tuning = GameSettings::Graphics();
    // Negative damage is healing, and a part factor below 1 counts as armour. Healing a robot
    // already at full health shows nothing.
    const bool heals = hit.damage < 0, isArmor = hit.partFactor < 1;
    if (heals && hit.victim.health >= hit.victim.maxHealthCached) return;
    // The part factor scales both sizes, so a hit on a weak part stays larger to the end: factor 2
    // with a tuned size of 1.5 starts at 3 and rests at 2. An armour hit keeps its full height
    // whatever the angle, while others are flattened by the angle factor.
    hitmarker->Show({.picture = hit.isSplash ? "mark_splash" : "mark_hit",
                     .color = heals ? Colors::Current().teamColor : tuning.hitmarkerColor,
                     .size = hit.partFactor * tuning.hitmarkerSize,
                     .restSize = hit.partFactor,
                     .timeToShow = tuning.hitmarkerTimeToShow,
                     .isArmor = isArmor,
                     .stretch = {Wide, isArmor ? 1 : hit.angleFactor}});
    if (!heals && GameSettings::Audio().playHitmarkerSound)
      soundPlayer->PlayAudioClip(hitmarkerSound, Urgent);
  }

  // Fire does its damage on the master, without any hit.
  void ShowBurn(const DamageDealt& damage) {
    // Only fire from vehicles passes. The local player is given as the damager, so the check asks
    // that there is one and that the victim is someone else.
    if (damage.weaponType != WeaponType::VehicleFire ||
        !EarnsMarker(Player::LocalPlayer, damage.victim, damage.weaponType))
      return;
    const GameGraphicsSettings& tuning = GameSettings::Graphics();
    hitmarker->Show({.size = tuning.hitmarkerSize, .timeToShow = tuning.hitmarkerTimeToShow});
  }

  void ShowKill(const Death& death) {
    constexpr Color CriticalKill{0.214f, 0, 1, 1};
    const GameGraphicsSettings& tuning = GameSettings::Graphics();
    if (!tuning.showDeathHitmarker || !EarnsMarker(death.killer, death.victim, death.weaponType)) return;
    hitmarker->Show({.picture = "mark_kill",
                     .color = death.criticalHit ? CriticalKill : Colors::Current().enemyColor,
                     .size = tuning.deathHitmarkerSize,
                     .timeToShow = tuning.deathHitmarkerTimeToShow});
    if (!GameSettings::Audio().playHitmarkerDeathSound) return;
    // Cuts off what is still playing, such as the sound of the last hit, so that the kill is heard
    // alone. This has to come before the new clip, or it would silence that too.
    soundPlayer->StopAllAudio();
    soundPlayer->PlayAudioClip(death.criticalHit ? criticalHitSound : deathSound, Urgent);
  }
};
COMPONENT(Hitmarkers);
