/*
 * Checks rules behind the HUD's texts and choices: how times are written, whom a spectator watches
 * next, and whether the layouts' words have translations. The first two are tables for plain
 * functions, while the last one places the real HUD layout and collects its labels.
 */
#include <doctest/doctest.h>

#include <cmath>
#include <set>
#include <vector>

#include "hud/hud_look.h"
#include "hud/screens/spectating.h"
#include "language/language_manager.h"
#include "objects/template.h"
#include "support/test_game.h"
#include "widgets/label.h"

// Clock times drop fractions, so 402.9 gives 06:42. Negative times count as zero, and what exceeds
// an hour or is no number becomes a dash.
TEST_CASE("times are written at a fixed width, whatever the room says") {
  TestGame game;
  const struct {
    std::string (*write)(float);
    float seconds;
    std::string text;
  } rows[] = {
      {ClockText, -5, "00:00"},
      {ClockText, 402.9f, "06:42"},
      {ClockText, 3600, "60:00"},
      {ClockText, 3601, "-"},
      {ClockText, NAN, "-"},
      {FormatAirTime, 3.456f, "03.45\nAIRTIME"},
      {FormatAirTime, 75.2f, "01:15.20\nAIRTIME"},
      {CountdownText, 4.05f, "0:04.050"},
      {CountdownText, -1, "0:00.000"},
  };
  for (const auto& row : rows) CHECK(row.write(row.seconds) == row.text);
}

// Steps wrap at both ends. Somebody who is no candidate, such as 4, leads to the first one, and
// without candidates there is nobody.
TEST_CASE("watching steps round the candidates") {
  const struct {
    std::vector<int> candidates;
    std::optional<int> watched;
    int steps;
    std::optional<int> next;
  } rows[] = {
      {{2, 5, 9}, 5, 1, 9}, {{2, 5, 9}, 9, 1, 2},  {{2, 5, 9}, 2, -1, 9},
      {{2, 5, 9}, 4, 0, 2}, {{2, 5, 9}, {}, 1, 2}, {{}, 5, 1, {}},
  };
  for (const auto& row : rows) CHECK(NextToWatch(row.candidates, row.watched, row.steps) == row.next);
}

TEST_CASE("all that the HUD's layouts say is translated") {
  TestGame game;
  game.Load("GameScene");
  std::set<std::string> texts;
  Assets::Find<Template>("hud/HUD")->Place({}, [&](SceneObject& hud) {
    for (const Label* label : hud.AllBelow<Label>(Which::InactiveToo))
      if (label->translates && label->Object().Parent()->name != "Key") texts.insert(label->text);
  });
  // Guards against a layout that yields hardly any labels, for which the loop below would pass
  // without checking much.
  REQUIRE(texts.size() > 50);
  LanguageManager::Choose("arabic");
  for (const std::string& text : texts)
    if (Upper(text) != Lower(text)) CHECK(Translate(text) != text);
}
