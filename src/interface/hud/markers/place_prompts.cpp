// What the player is told of the place where the robot stands: a point to take, or a zone to leave.
#include "base/clock.h"
#include "hud/aim/aiming_overlay.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "match/points/capturing.h"
#include "match/points/conquest_point.h"
#include "match/zones.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "robot/player.h"
#include "widgets/bar_gauge.h"
#include "widgets/label.h"
#include "widgets/panel_motion.h"

// Shows how far the point at hand is taken, and fades once the news of its capture is old.
class CapturePrompt : public Component {
  MEMBERS(CapturePrompt);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<PanelGroup>, conquestCapturing);
  FIELD(Ref<Label>, capturingText);
  FIELD(Ref<PanelMotion>, textMotion);
  FIELD(Ref<BarGauge>, conquestCapturingFill);

 private:
  Shown<CaptureStage> stage;
  float timeStageBegan = 0;

  void Created() override {
    Capturing::captureEarned.Subscribe(*this, [this](int) { textMotion->Play("BigPop"); });
  }

  void LateUpdate() override {
    constexpr float FillRate = 10, NewsSeconds = 2, FadedSeconds = 2.5f, Faint = 0.3f;
    const Capturing* capturing = Capturing::Instance;
    // Player::LocalPlayer may be null, so it is tested before SightInUse gets it.
    const bool isCovered =
        HUD::Instance->IsFightCovered() || (Player::LocalPlayer && SightInUse(*Player::LocalPlayer));
    const ConquestPoint* point = capturing && !isCovered ? capturing->point.Get() : nullptr;
    // Read before SetActive, which would overwrite it.
    const bool wasShown = conquestCapturing->Object().IsActive();
    conquestCapturing->Object().SetActive(point != nullptr);
    if (!point) return;
    float& share = conquestCapturingFill->share;
    // A prompt that has just appeared takes the progress as it is; gliding there would start from
    // the share left by an earlier point.
    share = wasShown ? Damp(share, point->Progress(), FillRate, Clock::FrameTime()) : point->Progress();
    conquestCapturingFill->color = point->UIColor();
    const bool isCaptured = capturing->stage == CaptureStage::Captured;
    // Not reached while the prompt is hidden, so a stage that changed meanwhile counts as new,
    // with its time starting, when the prompt is shown again.
    if (stage.Changes(capturing->stage)) {
      timeStageBegan = Clock::Now();
      capturingText->Say(isCaptured                                    ? "CAPTURED"
                         : capturing->stage == CaptureStage::Contested ? "CONTESTED"
                                                                       : "CAPTURING");
    }
    // A capture stays bright for 2 s and then dims over half a second: at 2.25 s the share is 0.5
    // and the alpha 0.3 + 0.7 * 0.5 = 0.65.
    const float news = isCaptured ? ShareOf(Clock::Since(timeStageBegan), FadedSeconds, NewsSeconds) : 1;
    conquestCapturing->alpha = Blend(Faint, 1, news);
  }
};
COMPONENT(CapturePrompt);

class ZoneWarning : public Component {
  MEMBERS(ZoneWarning);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<SceneObject>, returnToBattlefieldOverlay);
  FIELD(Ref<Label>, returnToBattlefieldCountdownText);

 private:
  void LateUpdate() override {
    // Without zones nobody is outside, and the countdown below relies on this test before it uses
    // the instance.
    const bool isOutside = Zones::Instance && Zones::Instance->outOfBounds;
    returnToBattlefieldOverlay->SetActive(isOutside);
    if (isOutside) returnToBattlefieldCountdownText->text = ClockText(Zones::Instance->SecondsToReturn());
  }
};
COMPONENT(ZoneWarning);
