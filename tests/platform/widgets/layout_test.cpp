/*
 * Puts small JSON layouts on a Sheet and asks where their panels end up, what lies under a pixel,
 * and which colours and faults come out. Boxes are compared as text in whole pixels, left and
 * bottom first. Most of the numbers follow from one unit being one pixel at 1920x1080; other
 * window sizes scale them. Clock, Theme and Display are shared by all tests, so a changed time
 * scale has to be set back.
 */
#include "base/clock.h"
#include "platform/widgets/sheet.h"
#include "widgets/canvas.h"

TEST_CASE_FIXTURE(Sheet, "panels keep to their anchors in windows of any shape") {
  Show(R"({"name": "Corner", "at": "TR 30,24 300x60"}, {"name": "Middle", "at": "C 60,30 90x90"},
          {"name": "Strip", "at": "B 0,12 *-60x30"}, {"name": "Inset", "at": "fill 30,60,90,120"})");
  // The scale is the smaller of width / 1920 and height / 1080: 2/3, 1 and 1/3 here. For Corner in
  // the first window, 1280 - 20 - 200 = 1060 and 720 - 16 - 40 = 664. The four numbers of "fill"
  // are the left, top, right and bottom margins.
  const struct {
    int width, height;
    std::string corner, middle, strip, inset;
  } windows[] = {{1280, 720, "1060 664 200x40", "650 310 60x60", "20 8 1240x20", "20 80 1200x600"},
                 {2560, 1080, "2230 996 300x60", "1295 465 90x90", "30 12 2500x30", "30 120 2440x900"},
                 {640, 960, "530 932 100x20", "325 455 30x30", "10 4 620x10", "10 40 600x900"}};
  for (const auto& window : windows) {
    Display::Resize(window.width, window.height);
    CHECK(BoxAt("Corner") == window.corner);
    CHECK(BoxAt("Middle") == window.middle);
    CHECK(BoxAt("Strip") == window.strip);
    CHECK(BoxAt("Inset") == window.inset);
  }
}

TEST_CASE_FIXTURE(Sheet, "a stack fits its content, closes up, and shares what is left") {
  Show(R"({"name": "List", "at": "BL 200x?", "Stack": {"gap": 10, "padding": 5}, "children": [
            {"name": "A", "at": "T *x30"}, {"name": "B", "at": "R 50x20"},
            {"name": "Row", "at": "T *x40", "Stack": {"way": "Right", "gap": 10}, "children": [
              {"name": "Fixed", "at": "L 50x*"}, {"name": "One", "at": "L *x*"}, {"name": "Two", "at": "L *x*"}]}]})");
  // The height is 5 + 30 + 10 + 20 + 10 + 40 + 5 = 120. In the row, 190 - 50 - 2 * 10 leaves 120,
  // which One and Two share as 60 each. Without B and its gap the list is 90 high, so A drops to
  // 90 - 5 - 30 = 55.
  CHECK(BoxAt("List") == "0 0 200x120");
  CHECK(BoxAt("B") == "145 55 50x20");
  CHECK(BoxAt("Two") == "135 5 60x40");
  PanelAt("B").Object().SetActive(false);
  CHECK(BoxAt("A") == "5 55 190x30");
}

TEST_CASE_FIXTURE(Sheet, "a grid has as many columns as fit") {
  Show(R"({"name": "Grid", "at": "BL 210x?", "Grid": {"cell": [100, 50], "gap": [10, 10]},
           "children": [{"name": "A"}, {"name": "B"}, {"name": "C"}]})");
  // Two columns need 100 + 10 + 100 = 210, exactly the width there is, so C starts a second row.
  CHECK(BoxAt("B") == "110 60 100x50");
  CHECK(BoxAt("C") == "0 0 100x50");
}

TEST_CASE_FIXTURE(Sheet, "what lies under a point follows turning, clipping, depth and groups") {
  Show(R"({"name": "Lifted", "at": "BL 900,0 50x50", "Canvas": {"depth": 5}, "Button": {}},
          {"name": "Back", "Button": {}},
          {"name": "Turned", "at": "BL 200,0 100x20", "Panel": {"rotation": 90, "scale": [2, 1]}, "Button": {}},
          {"at": "BL 400,0 100x100", "Panel": {"clip": "Round"}, "children": [{"name": "Clipped", "at": "fill -50", "Button": {}}]},
          {"at": "BL 600,0 100x100", "PanelGroup": {"catchesPointer": false}, "children": [{"Button": {}}]})");
  // Turned pivots on its bottom left corner at 200,0 and so covers x 180 to 200 and y 0 to 200.
  // The pixel 405,5 is about 64 from the middle of the round clip, beyond its radius of 50. Lifted
  // comes before Back, and only its depth puts it on top.
  const std::pair<Vector2, std::string> points[] = {{{190, 190}, "Turned"}, {{250, 10}, "Back"},
                                                    {{450, 50}, "Clipped"}, {{405, 5}, "Back"},
                                                    {{650, 50}, "Back"},    {{910, 10}, "Lifted"}};
  for (const auto& [pixel, name] : points) CHECK(UnderPoint(pixel)->Object().name == name);
  CHECK(AllUnderPoint({450, 50}).size() == 2);
  // Lifted has a Canvas of its own, which must go with the one around it.
  WidgetAt<Canvas>("Sheet").SetEnabled(false);
  Run(frameTime);
  CHECK_FALSE(UnderPoint({910, 10}));
}

TEST_CASE_FIXTURE(Sheet, "a marker can be put at a pixel within a scaled panel") {
  Display::Resize(1280, 720);
  Show(
      R"({"at": "TR 400x400", "Panel": {"scale": [2, 2]}, "children": [{"name": "Marker", "at": "C 30x30"}]})");
  PanelAt("Marker").PlaceAtPixel({100, 200});
  // The side is 30 * 2 * 2/3 = 40, and half of that is taken off 100,200 to get the corner.
  CHECK(BoxAt("Marker") == "80 180 40x40");
}

TEST_CASE_FIXTURE(Sheet,
                  "groups multiply, and a motion that leaves hides its panel while time stands still") {
  Show(
      R"({"alpha": 0.5, "children": [{"name": "Note", "alpha": 0.5}]}, {"name": "Gone", "motion": "MoveAway"})");
  CHECK(PanelAt("Note").Manner().tint.a == 0.25f);
  CHECK(IsOnScreen("Gone"));
  // The motion has to run on unscaled time, or Gone would still be there after 0.4 seconds.
  Clock::timeScale = 0;
  Run(0.4f);
  Clock::timeScale = 1;
  CHECK_FALSE(IsOnScreen("Gone"));
}

TEST_CASE_FIXTURE(Sheet, "a named colour follows the side") {
  // Made once, before any side is chosen: the name has to be looked up at each call of Seen, while
  // the 0.5 stays with the tint.
  const Tint accent = "accent 0.5";
  Theme::UseAccents("alien");
  CHECK(accent.Seen() == Tint("#B07CFF 0.5").Seen());
  Theme::UseAccents("human");
  CHECK(accent.Seen() == Tint("#FF9A2E 0.5").Seen());
  Theme::Recolor("human", {0, 1, 0, 1});
  CHECK(accent.Seen() == Tint(Color{0, 1, 0, 0.5f}).Seen());
}

TEST_CASE_FIXTURE(Sheet, "a layout that is wrong says where") {
  const std::pair<std::string, std::string> faults[] = {
      {R"({"at": "TX 1,2"})", "/at"},
      {R"({"at": "fill 1,2,3"})", "/at"},
      {R"({"at": "T 10x"})", "/at"},
      {R"({"color": "pinkish"})", "/color/color"},
      {R"({"style": "fancy"})", "/style"},
      {R"({"from": "kit/Button", "icon": "nothing"})", "/icon"},
      {R"json({"from": "kit/Toggle", "onChange": "Popup.Close(value)"})json", "/onChange/onChange"},
      {R"({"Label": {"txt": "a"}})", "/Label/txt"},
      {R"({"hint": "only fields have one"})", "/hint"}};
  for (const auto& [layout, place] : faults) {
    ObjectRecipe recipe;
    JsonNotes notes;
    ReadJson(*Json::Parse(layout), recipe, notes);
    // Each layout has one fault and may give one note only; front() below also needs the list not
    // to be empty.
    REQUIRE_MESSAGE(notes.All().size() == 1, layout);
    CHECK(notes.All().front().place == place);
  }
}
