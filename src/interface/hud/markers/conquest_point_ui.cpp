/*
 * Turns the state of a conquest point into colours, shares and text. The owner colours the
 * diamond, while the progress of a takeover drives its blinking and the filling. Layouts differ in
 * what they hold, so the arrow, the bar and the item over the view are tested before use. With an
 * item and a view, Show goes on to ShowOverView, which handles dimming, the warning of enemies and
 * the distance.
 */
#include "hud/markers/conquest_point_ui.h"

#include "base/clock.h"
#include "base/easing.h"
#include "hud/hud_look.h"
#include "hud/markers/world_screen_item.h"
#include "match/points/conquest_point.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "widgets/bar_gauge.h"
#include "widgets/image.h"
#include "widgets/label.h"

COMPONENT(ConquestPointUI);

void ConquestPointUI::Show(const ConquestPoint& point, bool showsProgress, const HudView* view) {
  constexpr float BlinkRate = 7, Faintest = 0.1f;
  static const Tint nobodys("text");
  const bool isChangingHands = point.Progress() > 0 && point.Progress() < 1;
  Tint owner = point.OwnerTeam == NoTeam ? nobodys : Tint(TeamColor(point.OwnerTeam));
  letterText->text = point.Name();
  letterText->color = owner;
  if (arrow) arrow->color = owner;
  // The letter and the arrow have taken the colour by now, so they stay steady while the diamond
  // swings between 0.1 and 1.
  if (isChangingHands) owner.alpha = Faintest + (1 - Faintest) * std::abs(std::sin(Clock::Now() * BlinkRate));
  mainImage->color = owner;
  // Back to nothing once the takeover is complete, or the filling would lie over the owner's
  // colour.
  takeoverImage->share = isChangingHands ? point.Progress() : 0;
  takeoverImage->color = Multiplied(point.UIColor(), {1, 1, 1, 0.45f});
  if (barFill) {
    barFill->Object().SetActive(showsProgress && isChangingHands);
    barFill->share = point.Progress();
    barFill->color = point.UIColor();
  }
  if (item && view) ShowOverView(point, showsProgress, *view);
}

void ConquestPointUI::ShowOverView(const ConquestPoint& point, bool isLookedAt, const HudView& view) {
  // Those beside the one that is looked at step back, or they would hide the robots there.
  constexpr float Beside = 8, Aside = 16, DimRate = 8;
  item->targetPos = point.TagPosition();
  // At an angle of 12, halfway from 8 to 16, the share is 0.5, and the mark heads for 0.725 of the
  // tuned alpha.
  const float apart = isLookedAt ? 1 : ShareOf(view.AngleTo(item->targetPos), Beside, Aside);
  item->fullAlpha = Damp(item->fullAlpha, GameSettings::UI().conquestPointAlpha * Blend(0.45f, 1.f, apart),
                         DimRate, Clock::FrameTime());
  // A point that nobody owns counts too. Enemies on a point they already hold raise no warning.
  const bool isOursToLose = point.OwnerTeam == NoTeam || point.OwnerTeam == view.local.team;
  enemyInBounds->SetActive(isOursToLose && point.EnemiesInRadius() > 0);
  distanceText->Object().SetActive(isLookedAt && !item->IsAtEdge());
  const float distance = Distance(view.FollowedPlace(), point.Object().Position());
  // The text is made anew just when the rounded metres change.
  if (const int metres = int(Round(distance)); metresShown.Changes(metres))
    distanceText->text = Metres(distance);
}
