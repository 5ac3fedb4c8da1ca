/*
 * Sends a crowd of robots past a swaying camera for ten seconds and measures how steadily name
 * tags and marks stand. Each frame, the two Watch functions work out how far a tag or mark is from
 * the place it would have alone, and Watched::See keeps the largest values and counts the gaps.
 * Since only that offset is measured, the movement of robots and camera doesn't count as a jump.
 * The test then merges the records and holds them against limits in pixels.
 */
#include <doctest/doctest.h>

#include <map>

#include "camera/camera_manager.h"
#include "hud/markers/name_tag.h"
#include "hud/markers/name_tags.h"
#include "hud/markers/world_screen_item.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "room/players.h"
#include "support/staging.h"
#include "support/test_fight.h"

namespace {
constexpr float FrameSeconds = 1 / 60.f;

// Follows one tag or mark from frame to frame.
struct Watched {
  std::optional<Vector2> offset;  // in pixels, from where it would be with the screen to itself
  float longestStep = 0, widestOffset = 0;
  // framesGone stays zero until the thing has been seen once.
  int framesGone = 0, comebacks = 0, blinks = 0;

  void See(std::optional<Vector2> now) {
    // At 60 frames a second, 14 frames are about 0.23 seconds; a longer gap is a comeback but no
    // blink.
    constexpr int Blink = 14;
    if (now && offset) longestStep = std::max(longestStep, Length(*now - *offset));
    if (now) widestOffset = std::max(widestOffset, Length(*now));
    // Both counts need the gap before it is reset, so framesGone and offset change last. Shown,
    // hidden, hidden, shown gives gaps of 1 and 2, then one comeback and one blink. A first
    // appearance is neither.
    comebacks += now && framesGone > 0;
    blinks += now && framesGone > 0 && framesGone < Blink;
    framesGone = now ? 0 : framesGone + (offset || framesGone > 0);
    offset = now;
  }
};

void Watch(Watched& watched, const NameTag& tag, const Viewpoint& eye) {
  const Vector3 robot = eye.ToScreen(tag.player->nameTagTransform->Position());
  // A hidden title counts as gone only while its tag is visible and active; otherwise the gap is
  // set back to zero, and the return is no comeback.
  if (tag.title->IsShown())
    watched.See(tag.fade->OwnPanel().OnScreen().Middle() - Vector2{robot.x, robot.y});
  else
    watched.See({});
  // Walls and the screen's edge hide a tag by rules of their own.
  if (!tag.visible || !tag.Object().IsActive()) watched.framesGone = 0;
}

void Watch(Watched& watched, const WorldScreenItem& mark, const Viewpoint& eye) {
  // The place includes the clamping to the screen's edge, so a mark held there isn't taken for one
  // pushed aside.
  const EdgePlace own =
      GetScreenPos(eye.ToScreen(mark.targetPos), eye.size, mark.clampToBordersEdgeSizePercentage);
  watched.See(mark.fade->OwnPanel().OnScreen().Middle() - own.pixel);
}
}  // namespace

TEST_CASE("in a moving crowd, tags and marks glide out of each other's way and names don't flicker") {
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 13});
  Player& me = match.Deploy();
  // The limits in pixels at the end hold for this window size.
  Display::Resize(1280, 720);
  const auto& points = MatchManager::Instance->conquestPoints;
  const Vector3 here = points[0]->offlinePlayerTarget;
  PutOnGround(me, here, HeadingOf(Along(points[2]->Object().Position() - here)));
  match.Run(1);
  AimAt(match, me.centerPosition + me.Object().WorldRotation() * Forward * 100);
  match.frameTime = FrameSeconds;

  std::map<const Component*, Watched> all;
  for (float time = 0; time < 10; time += FrameSeconds) {
    float number = 0;
    // Numbers the robots other than the player from 1, which gives each its own pace, phase and
    // distance: 23 for the first bot, 35 for the thirteenth. They keep crossing instead of moving
    // in step.
    for (Player* robot : Players::All())
      if (robot != &me && ++number > 0)
        PutAhead(*robot, 35 * std::sin(time * (0.5f + number / 9) + number), 22 + number);
    CarSmoothFollow::Instance->AddToLookDelta({0.1f * std::cos(time * 5), 0.5f * std::cos(time * 2), 0});
    match.Run(FrameSeconds);
    const Viewpoint eye = CameraManager::MainCamera()->View();
    for (const NameTag* tag : NameTags::Instance->Object().AllBelow<NameTag>(Which::InactiveToo))
      Watch(all[tag], *tag, eye);
    for (const WorldScreenItem* mark : PanelAt("Markers/Points").Object().AllBelow<WorldScreenItem>())
      Watch(all[mark], *mark, eye);
  }

  Watched sum;
  for (const auto& [what, one] : all) {
    sum.longestStep = std::max(sum.longestStep, one.longestStep);
    sum.widestOffset = std::max(sum.widestOffset, one.widestOffset);
    sum.comebacks += one.comebacks;
    sum.blinks += one.blinks;
  }
  REQUIRE(sum.widestOffset > 80);  // it was crowded
  // Without a tag that went and came back, the check for blinks would prove nothing.
  REQUIRE(sum.comebacks > 0);
  CHECK(sum.longestStep < 60);
  CHECK(sum.blinks == 0);
}
