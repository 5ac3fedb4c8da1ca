// The quarter ring beside the crosshair that fills as the gun heats up, and flashes with each shot.
#include "base/clock.h"
#include "base/easing.h"
#include "effects/sound_player.h"
#include "hud/hud_look.h"
#include "hud/markers/over_view.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"
#include "widgets/image.h"

class OverheatGauge : public OverView {
  MEMBERS(OverheatGauge);
  FIELD(Ref<PanelGroup>, fade);
  FIELD(Ref<Image>, overheatBG);  // its share is the whole of the gauge
  FIELD(Ref<Image>, overheatFill);
  FIELD(Ref<Image>, flash);
  FIELD(Ref<SoundPlayer>, soundPlayer);
  FIELD(std::vector<Asset<Sound>>, overheatWarningForTeams);
  FIELD(std::vector<Asset<Sound>>, overheatedForTeams);

 protected:
  void Created() override {
    OverView::Created();
    // The event brings every gun that fires it, so Warn drops those that aren't the local
    // player's.
    CarGun::fired.Subscribe(*this, [this](const CarGun& gun, const GunShot&) { Warn(gun); });
  }

  void Place(const HudView& view) override {
    constexpr float FadeRate = 20, Cold = 0.01f;
    static const Tint plain("text"), hot("warning"), plainBack("ink 0.45"), hotBack("warning 0.18");
    const CarGun* gun = view.local.ActiveCarGun();
    const bool isWarm = gun && gun->currentOverheatValueSmooth > Cold;
    fade->alpha = Damp(fade->alpha, isWarm ? 1.f : 0.f, FadeRate, Clock::FrameTime());
    // Without a gun the gauge goes at once; with a cold one it fades first. The return below
    // therefore also guarantees that gun is not null for the rest of the method.
    fade->Object().SetActive(gun && fade->alpha > Cold);
    if (!fade->Object().IsActive()) return;

    fade->OwnPanel().position = view.Aim();
    overheatBG->color = gun->overheated ? hotBack : plainBack;
    overheatFill->color = gun->overheated ? hot : plain;
    // The fill is a part of the background's share, not of a whole circle. If the background
    // covers 0.25, a gun at 6 of 12 shots fills 0.125. Flash reads this share, so it has to be set
    // first.
    overheatFill->share =
        overheatBG->share * ShareOfMost(gun->currentOverheatValueSmooth, gun->ShotsBeforeOverheat());
    Flash(Clock::Since(gun->timeLastShot));
  }

 private:
  // An overheated gun has its own clip. Below that, the warning starts above a heat of 0.75 and
  // rises in pitch with each hotter shot, from 0.75 up to 0.75 + 0.25 * 1.2 = 1.05 at full heat.
  void Warn(const CarGun& gun) {
    constexpr float Hot = 0.75f, PitchPerHeat = 1.2f;
    if (!gun.player->isMine) return;
    if (gun.overheated)
      soundPlayer->PlayAudioClip(overheatedForTeams.at(OwnTeam()));
    else if (gun.HeatShare() > Hot)
      soundPlayer->PlayAudioClip(overheatWarningForTeams.at(OwnTeam()),
                                 {.pitch = Hot + (gun.HeatShare() - Hot) * PitchPerHeat});
  }

  void Flash(float sinceShot) {
    const GameGraphicsSettings& tuning = GameSettings::Graphics();
    const float swept = ShareOfMost(sinceShot, tuning.overheatAnimationTime);
    flash->share = overheatFill->share * (tuning.overheatAnimationInvert ? 1 - swept : swept);
    // Full opacity holds first, then fades: with a hold of 0.1 s and a fade of 0.2 s, the flash is
    // at 0.5 when 0.2 s have passed.
    flash->color.alpha =
        1 - ShareOf(sinceShot - tuning.overheatAnimationFullOpacityTime, 0, tuning.overheatAnimationFadeTime);
  }
};
COMPONENT(OverheatGauge);
