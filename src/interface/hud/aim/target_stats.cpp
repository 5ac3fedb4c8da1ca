// The panel beside a sight that tells who is in it.
#include "assembly/shape_icon.h"
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "hud/aim/target_tracker.h"
#include "hud/hud_look.h"
#include "hud/markers/over_view.h"
#include "language/language_manager.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"

// The tracker decides the stage from what is sighted, and the panel follows it. Texts and colours
// that depend on the stage are set when it changes, while health, height and blinking are updated
// in each frame.
class TargetStats : public OverView {
  MEMBERS(TargetStats);
  FIELD(Ref<PanelGroup>, plate);
  FIELD(Ref<SceneObject>, details);
  FIELD(Ref<Image>, edge);
  FIELD(Ref<Label>, stateText);
  FIELD(Ref<Label>, usernameText);
  FIELD(Ref<Label>, classText);
  FIELD(Ref<Label>, hpText);
  FIELD(Ref<Image>, botImage);
  FIELD(Ref<BarGauge>, healthFill);
  FIELD(float, heightNotTargeted) = 52;
  FIELD(float, heightTargeted) = 250;

 protected:
  // Starts the tracking anew, so no progress from before the panel was hidden carries over.
  void Enabled() override { tracker = {}; }

  void Place(const HudView& view) override {
    constexpr float GrowthRate = 10, HalfBlink = 0.15f;
    const Player* target = view.local.playerAimAssistAimingAt;
    // The tracker advances in each frame, with an empty sighting too, since that is how it learns
    // that the target has gone.
    const TargetStage now = tracker.Advance(Sighting(target), Clock::FrameTime());
    const bool isAcquired = now == TargetStage::Acquired;
    if (stage.Changes(now)) Enter(now, target);
    // Here and in Enter the target is dereferenced in the Acquired stage, so the tracker may
    // report that stage only while a target is passed in.
    if (isAcquired) ShowHealth(*target);
    float& height = plate->OwnPanel().size.y;
    height = Damp(height, isAcquired ? heightTargeted : heightNotTargeted, GrowthRate, Clock::FrameTime());
    // A lost target makes the panel blink, 0.15 s hidden and 0.15 s shown: at 0.2 s the division
    // gives 1, which is odd, so it shows.
    plate->alpha = now == TargetStage::Lost && int(Clock::Now() / HalfBlink) % 2 == 0 ? 0 : 1;
  }

 private:
  TargetTracker tracker;
  Shown<TargetStage> stage;
  Shown<int> pointsShown;

  // A robot that is off the map counts as no target. The angle allowed depends on the distance,
  // through a curve shared with the nametags.
  static std::optional<TargetSighting> Sighting(const Player* robot) {
    if (!robot || !robot->IsOnMap()) return std::nullopt;
    return TargetSighting{
        robot->playerID, robot->angleFromCamera,
        GameSettings::Graphics().nametagAngleFromCameraToShowFull.At(robot->distanceFromCamera)};
  }

  void Enter(TargetStage now, const Player* target) {
    plate->Object().SetActive(now != TargetStage::None);
    details->SetActive(now == TargetStage::Acquired);
    stateText->Say(now == TargetStage::Acquired ? "LOCKED ON"
                   : now == TargetStage::Lost   ? "TARGET LOST"
                                                : "ACQUIRING");
    // Resets the edge for the stages without a known target; an acquired one replaces this with
    // its own colour below.
    edge->color = "second";
    if (now != TargetStage::Acquired) return;
    edge->color = usernameText->color = healthFill->color = ColorOf(*target);
    usernameText->text = ShownName(*target);
    classText->text = Translate("CLASS: [x]", Translate(std::string(NameOf(target->body->classType))));
    botImage->texture = PartIcon(*target->body, target->team);
    // A body without an icon hides the image instead of leaving an empty one.
    botImage->SetEnabled(botImage->texture != nullptr);
  }

  void ShowHealth(const Player& target) {
    const float all = target.health + target.shield, most = target.maxHealthCached + target.maxShieldCached;
    // The text is built again only when the rounded number changes, while the bar follows the
    // exact value.
    if (const int points = int(Round(all)); pointsShown.Changes(points))
      hpText->text = Translate("HP: [x]", Text(points));
    healthFill->share = ShareOfMost(all, most);
    // One notch stands for a fixed number of points, so a sturdier robot shows more of them,
    // closer together.
    healthFill->notchEvery = ShareOfMost(PointsPerNotch, most);
  }
};
COMPONENT(TargetStats);
