/*
 * Checks the rules for marks on the screen and the minimap: which name tags may be seen, where
 * marks go, and when a sight knows its target. The functions under test get plain values, so no
 * match is needed. Most cases stand in tables with a name for the message; the target tracker and
 * the free room are objects with a state, which their tests build up step by step.
 */
#include <doctest/doctest.h>

#include <string>

#include "hud/aim/target_tracker.h"
#include "hud/markers/name_tag_rules.h"
#include "hud/markers/placement.h"

using doctest::Approx;

TEST_CASE("a name tag gives nobody away who should stay unseen") {
  using enum TagVisibility;
  // Enemies show up to a distance between 39 and 41, teammates behind a wall up to one between 199
  // and 201; who was just seen may stay a little beyond. The crosshair overrides distance and
  // angle, but no enemy shows through a wall, even when spotted.
  const struct {
    std::string what;
    TagSituation tag;
    TagVisibility expected;
  } rows[] = {
      {"a near enemy", {.distance = 39}, Seen},
      {"a far enemy", {.distance = 41}, Hidden},
      {"one that has just left", {.distance = 41, .wasJustSeen = true}, Shown},
      {"a spotted one", {.distance = 300, .isSpotted = true}, Seen},
      {"one held in the aim", {.distance = 300, .isHeldInAim = true}, Seen},
      {"one under the crosshair", {.distance = 300, .angle = 95, .isUnderCrosshair = true}, Seen},
      {"a near one abreast", {.distance = 10, .angle = 95}, Hidden},
      {"a spotted one behind a wall", {.isBehindWall = true, .isSpotted = true, .wasJustSeen = true}, Hidden},
      {"an enemy in hardcore", {.isUnderCrosshair = true, .modeShowsEnemies = false}, Hidden},
      {"a teammate in hardcore", {.isTeammate = true, .distance = 500, .modeShowsEnemies = false}, Seen},
      {"a teammate behind a wall", {.isTeammate = true, .isBehindWall = true, .distance = 199}, Shown},
      {"a far one behind a wall", {.isTeammate = true, .isBehindWall = true, .distance = 201}, Hidden},
      {"one that has just gone there",
       {.isTeammate = true, .isBehindWall = true, .distance = 201, .wasJustSeen = true},
       Shown},
      {"a dead teammate", {.isTeammate = true, .isInView = false}, Hidden},
      {"a near enemy, to the dead", {.isViewerAlive = false}, Hidden},
      {"a teammate behind a wall, to the dead",
       {.isTeammate = true, .isBehindWall = true, .isViewerAlive = false},
       Shown},
  };
  for (const auto& row : rows) CHECK_MESSAGE(NameTagVisibility(row.tag) == row.expected, row.what);
}

TEST_CASE("of several enemies near the crosshair only the one that the aim holds opens its tag") {
  CHECK(IsHovered({.distance = 60, .angle = 5, .fullAngle = 6}));
  CHECK_FALSE(IsHovered({.distance = 10, .angle = 7, .fullAngle = 6}));
  // An enemy within the angle still stays closed while the aim assist holds another one. Teammates
  // are exempt from that.
  TagFocus tag{
      .distance = 60, .angle = 5, .fullAngle = 6, .isAssistElsewhere = true, .isAssistedRobotAside = true};
  CHECK_FALSE(IsHovered(tag));
  tag.isTeammate = true;
  CHECK(IsHovered(tag));
  CHECK(IsHovered({.isTeammate = true, .distance = 24, .angle = 60, .fullAngle = 6}));
}

TEST_CASE("a marker stays within the screen's margin and points at what lies beyond") {
  constexpr Vector2 Usual{1920, 1080}, Wide{3840, 1080};
  // Stands for a missing arrow, as no angle gets that high.
  constexpr float None = 999;
  // The margin is 192 pixels here on both axes. A point outside is first drawn towards the middle
  // until it meets the screen's edge, then moved into the margin: (540, 1080) from the middle is
  // halved to (270, 540), and the height is cut to 888. Behind the viewer the direction is
  // reversed, so (240, 1) counts as (-240, -1). Without a usable direction the mark goes to the
  // bottom.
  const struct {
    std::string what;
    Vector3 projected;
    Vector2 screen, pixel;
    float arrow;
  } rows[] = {
      {"in view", {700, 400, 10}, Usual, {700, 400}, None},
      {"in the margin", {10, 1070, 10}, Usual, {192, 888}, None},
      {"far to the right", {9000, 540, 10}, Usual, {1728, 540}, 0},
      {"above", {960 + 540, 540 + 1080, 10}, Usual, {960 + 270, 888}, 63.435f},
      {"behind and left, which projects to the right", {1200, 541, -10}, Usual, {192, 536}, -179.76f},
      {"right behind", {960, 540, -10}, Usual, {960, 192}, -90},
      {"abreast of the lens", {INFINITY, NAN, 0}, Usual, {960, 192}, -90},
      {"above a wide screen", {1920, 5000, 10}, Wide, {1920, 888}, 90},
  };
  for (const auto& row : rows) {
    INFO(row.what);
    const EdgePlace place = GetScreenPos(row.projected, row.screen, 0.1f);
    CHECK(Length(place.pixel - row.pixel) < 0.1f);
    CHECK(place.arrow.value_or(None) == Approx(row.arrow).epsilon(0.001));
  }
}

TEST_CASE("the minimap has the view's heading at the top, and what is far on its ring") {
  // Height is left out and the rest is scaled by 1.5: (10, 20) gives (15, 30). With a heading of
  // 45 degrees, (20, 20) lies straight ahead, at 28.28 * 1.5 = 42.43.
  const struct {
    Vector3 way;
    float heading;
    Vector2 place;
  } rows[] = {{{10, 50, 20}, 0, {15, 30}},
              {{20, 0, 20}, 45, {0, 42.43f}},
              {{0, 0, 20}, 90, {-30, 0}},
              {{0, 0, -1000}, 0, {0, -90.6f}}};
  constexpr Vector3 Own{100, 5, -40};
  for (const auto& row : rows)
    CHECK(Length(GetClampedAnchoredPosition(Own + row.way, Own, row.heading, 1.5f, 100) - row.place) < 0.01f);
}

TEST_CASE("a sight knows its target after resting on it, and says when it has lost it") {
  using enum TargetStage;
  const std::optional<TargetSighting> close{{7, 1, 2}}, strayed{{7, 5, 2}}, another{{8, 1, 2}}, nobody;
  const struct {
    std::optional<TargetSighting> sighting;
    float seconds;
    TargetStage stage;
  } steps[] = {{strayed, 1, None},         {strayed, 1, None},        {close, 0.1f, None},
               {close, 0.5f, Acquiring},   {nobody, 0.1f, None},      {close, 0.1f, None},
               {close, 0.8f, Acquiring},   {strayed, 0.2f, Acquired}, {another, 0.1f, Lost},
               {another, 0.1f, Acquiring}, {another, 0.9f, Acquired}, {nobody, 0.9f, Lost},
               {nobody, 0.2f, None}};
  // One tracker goes through all the steps, so their order matters. A strayed sighting can't begin
  // a lock but keeps one going: 0.1 and 0.8 seconds of close plus 0.2 of strayed make it Acquired.
  // Lost is told for a single step, and only after Acquired.
  TargetTracker tracker;
  for (const auto& step : steps) {
    INFO("step ", &step - steps);
    CHECK(tracker.Advance(step.sighting, step.seconds) == step.stage);
  }
}

TEST_CASE("a mark takes the shortest way to a free place on the screen") {
  const Rectangle mark{{-10, -10}, {10, 10}};
  // The mark is 20 wide and keeps a gap of 2 to what is taken. To pass a box that begins at -5,
  // its right edge goes from 10 to -7, a shift of -17. The shift before wins over a slightly
  // shorter one: 22 to the right is kept, although -21 would do. Without any free place the mark
  // stays where it is.
  const struct {
    std::string name;
    std::vector<Rectangle> taken;
    Vector2 place, before, shift;
  } rows[] = {{"free", {{{50, 50}, {60, 60}}}, {}, {30, 0}, {}},
              {"over the edge", {}, {105, 0}, {}, {-15, 0}},
              {"to the nearer side", {{{-5, -50}, {30, 50}}}, {}, {}, {-17, 0}},
              {"past two in a row", {{{-5, -90}, {80, 90}}, {{-30, -90}, {-10, 90}}}, {}, {}, {-42, 0}},
              {"not off the screen", {{{70, 20}, {100, 100}}}, {90, 90}, {}, {-32, 0}},
              {"round a corner", {{{-100, -100}, {100, 5}}, {{-20, 10}, {90, 100}}}, {}, {}, {-32, 17}},
              {"staying on its side", {{{-9, -50}, {10, 50}}}, {}, {22, 0}, {22, 0}},
              {"with nowhere to go", {{{-100, -100}, {100, 100}}}, {}, {}, {}}};
  for (const auto& row : rows) {
    CAPTURE(row.name);
    FreeRoom room;
    // The bounds are set first, then the taken boxes are added.
    room.Clear({{-100, -100}, {100, 100}});
    for (const Rectangle& box : row.taken) room.Take(box);
    CHECK(room.ShiftToFreePlace(Shifted(mark, row.place), row.before) == row.shift);
  }
}

TEST_CASE("points in one direction spread along the minimap's rim") {
  std::vector<Vector2> dots{{0, 90}, {0, 90}, {2, 90}, {-3, 90}, {6, 89}, {0, -40}};
  SpreadOnMinimap(dots, 30, 100);
  // A point that already has room around it must not be moved.
  CHECK(dots.back() == Vector2{0, -40});
  for (size_t i = 0; i < dots.size(); i++) {
    CHECK(Length(dots[i]) < 91);
    // Each pair is compared once. A distance of 30 is asked for, and the check allows a little
    // less.
    for (size_t k = 0; k < i; k++) CHECK(Length(dots[i] - dots[k]) > 28);
  }
}
