/*
 * Works the controls as a player would, with mouse, fingers and keys, and checks what they report.
 * Show builds a sheet from JSON whose controls call CallBook; input is then fed in, frames are
 * run, and Calls returns the words written since it was last asked. Many of the rules depend on
 * which events share a frame and how much time lies between them, so the order of feeding and
 * running matters in nearly every test.
 */
#include "objects/game.h"
#include "platform/widgets/sheet.h"
#include "widgets/bar_gauge.h"
#include "widgets/controls/button.h"
#include "widgets/controls/choice.h"
#include "widgets/controls/popup.h"
#include "widgets/controls/scroll_panel.h"
#include "widgets/controls/slider.h"
#include "widgets/controls/text_field.h"
#include "widgets/controls/toggle.h"
#include "widgets/focus.h"

// Receives the calls that the JSON names, such as CallBook.Note('A'). A space follows each word,
// so clicks on A and then B read "A B ", and the order and number of calls can be checked in one
// comparison.
class CallBook : public Component {
  MEMBERS(CallBook);
  // Static, so that tests can read it without looking for the component in the sheet.
  static inline std::string written;
  void Note(std::string what) { written += what + " "; }
  OPERATION(Note)
  void Number(float number) { Note(Text(number)); }
  OPERATION(Number)
};
COMPONENT(CallBook);

// Empties the text as it returns it, so that each check starts afresh.
static std::string Calls() {
  return std::exchange(CallBook::written, "");
}

namespace {
struct Controls : Sheet {
  // Takes the children as a comma-separated list without brackets and puts them below an object
  // with a CallBook. The last call drops whatever was noted while the sheet was being built.
  void Show(const std::string& children) {
    Sheet::Show(R"({"CallBook": {}, "children": [)" + children + "]}");
    Calls();
  }
};
}  // namespace

// What is passed as more goes in before the closing brace and therefore has to begin with a comma.
static std::string ButtonAt(const std::string& name, const std::string& at, const std::string& more = "") {
  return Text(R"({"from": "kit/Button", "name": ")", name, R"(", "at": ")", at,
              R"(", "press": "CallBook.Note(')", name, "')\"", more, "}");
}

// Rows are 100 high without gaps in a list 300 high, so ten of them leave 700 to scroll.
static std::string ListOfButtons(int count) {
  std::string rows;
  for (int i = 0; i < count; i++) rows += Text(i ? "," : "", ButtonAt(Text("r", i), "T *x100"));
  return R"({"name": "List", "from": "kit/ScrollList", "at": "C 400x300", "gap": 0, "children": [)" + rows +
         "]}";
}

TEST_CASE_FIXTURE(Controls,
                  "a button answers a click, unless it is off, covered or left before the release") {
  // doctest runs the test once for each subcase; this one is empty because the mouse needs no
  // preparation.
  SUBCASE("mouse") {}
  SUBCASE("finger") {
    Device::kind = DeviceKind::Phone;
  }
  Show(ButtonAt("A", "TL") + "," + ButtonAt("Off", "TR", R"(, "off": true)") + "," +
       ButtonAt("Locked", "L", R"(, "PanelGroup": {"isPressable": false})") + "," + ButtonAt("Covered", "B") +
       R"(, {"from": "kit/Plate", "at": "B 400x100"})");
  const Trackable ear;
  // Notes the sound of a control when it is used, so the expected text also shows that the sound
  // comes before the button's own call, and that the refused clicks make none.
  Pressable::used.Subscribe(ear, [](const Pressable& control) { CallBook::written += control.sound + " "; });
  for (const char* name : {"A", "Off", "Locked", "Covered"}) Click(name);
  // Pressed on A but released far away from it, which must not count.
  Drag(PixelOf("A"), {900, 500});
  CHECK(Calls() == "click A ");
}

TEST_CASE_FIXTURE(Controls, "two fingers hold two buttons, and one that is hidden lets go") {
  Show(
      R"json({"name": "Fire", "from": "kit/TouchButton", "at": "BR", "down": "CallBook.Note('fire')", "up": "CallBook.Note('cease')"},
          {"name": "Jump", "from": "kit/TouchButton", "at": "BL", "down": "CallBook.Note('jump')", "up": "CallBook.Note('land')"})json");
  FeedFrame({{InputEvent::FingerDown, {}, PixelOf("Fire"), {}, 0},
             {InputEvent::FingerDown, {}, PixelOf("Jump"), {}, 1},
             {InputEvent::FingerDown, {}, {900, 500}, {}, 2}});
  CHECK((Pointers::IsOverInterface(1) && !Pointers::IsOverInterface(2)));
  // The finger on Jump goes up far away from it and still ends the press, since a touch button
  // stays with the finger that pressed it.
  FeedFrame({{InputEvent::FingerUp, {}, {900, 500}, {}, 1}});
  CHECK(Calls() == "fire jump land ");
  // Hiding the button releases it at once; the finger going up afterwards must not write a second
  // "cease".
  PanelAt("Fire").Object().SetActive(false);
  FeedFrame({{InputEvent::FingerUp, {}, {}, {}, 0}});
  CHECK(Calls() == "cease ");
}

TEST_CASE_FIXTURE(Controls, "of two clicks in one frame both count, unless the first opens a page") {
  Show(ButtonAt("A", "L") + "," + ButtonAt("B", "R") + R"(, {"name": "Page", "from": "kit/Plate"})");
  SceneObject& page = PanelAt("Page").Object();
  page.SetActive(false);
  const Vector2 a = PixelOf("A"), b = PixelOf("B");
  // With fingers, both go down in one frame and both come up in the next. With the mouse, two
  // whole clicks are fed before any frame is run.
  const auto clickBoth = [&] {
    if (Device::kind == DeviceKind::Phone) {
      FeedFrame({{InputEvent::FingerDown, {}, a, {}, 0}, {InputEvent::FingerDown, {}, b, {}, 1}});
      FeedFrame({{InputEvent::FingerUp, {}, a, {}, 0}, {InputEvent::FingerUp, {}, b, {}, 1}});
    } else {
      for (const Vector2 place : {a, b})
        Input::Feed({{InputEvent::MouseMove, {}, place},
                     {InputEvent::KeyDown, Key::Mouse0},
                     {InputEvent::KeyUp, Key::Mouse0}});
    }
    Run(0.1f);
    return Calls();
  };
  for (const DeviceKind kind : {DeviceKind::Desktop, DeviceKind::Phone}) {
    Device::kind = kind;
    page.SetActive(false);
    CHECK(clickBoth() == "A B ");
    // Lives for one turn of the loop, and the subscription with it; otherwise the page would open
    // during the first clicks on the phone, where both must count.
    const Trackable opener;
    WidgetAt<Button>("A").pressed.Subscribe(opener, [&] { page.SetActive(true); });
    CHECK(clickBoth() == "A ");
    page.SetActive(false);
    Run(0.1f);
    KeyboardFocus::Give(&WidgetAt<Button>("A"));
    // The same with the keyboard: the first Return opens the page, and the second finds A behind
    // it.
    for (int i = 0; i < 2; i++)
      Input::Feed({{InputEvent::KeyDown, Key::Return}, {InputEvent::KeyUp, Key::Return}});
    Run(0.1f);
    CHECK(Calls() == "A ");
    page.SetActive(false);
    PointAt(a);
    // Here the button is already held when the frame begins that brings its release and a whole
    // click on B.
    FeedFrame({{InputEvent::KeyDown, Key::Mouse0}});
    FeedFrame({{InputEvent::KeyUp, Key::Mouse0},
               {InputEvent::MouseMove, {}, b},
               {InputEvent::KeyDown, Key::Mouse0},
               {InputEvent::KeyUp, Key::Mouse0}});
    Run(0.1f);
    CHECK(Calls() == "A ");
  }
}

TEST_CASE_FIXTURE(Controls,
                  "a finger also taps what it just misses, but not when it rests or is drawn there") {
  Device::Pretend().dpi = 254;  // ten pixels a millimetre
  Show(ButtonAt("A", "C 300x60") + "," + ButtonAt("Next", "C 160,0 300x120"));
  SceneObject &button = PanelAt("A").Object(), &next = PanelAt("Next").Object();
  next.SetActive(false);
  Run(frameTime);
  // The middle of A's lower edge; y grows upwards, so places below the button have the edge's
  // height less the distance.
  const Vector2 edge = PixelOf("A", {0.5f, 0});
  // A negative distance lies inside the button. The finger can also be moved sideways by drawn
  // pixels after resting for some seconds.
  const auto tap = [&](float below, float drawn = 0, float seconds = 0) {
    const Vector2 place = edge - Vector2{0, below};
    FeedFrame({{.kind = InputEvent::FingerDown, .place = place}});
    Run(seconds);
    FeedFrame({{.kind = InputEvent::FingerMove, .place = place + Vector2{drawn, 0}}});
    FeedFrame({{.kind = InputEvent::FingerUp, .place = place + Vector2{drawn, 0}}});
    return Calls();
  };
  // At ten pixels a millimetre, 2.5 mm below the button still counts and 4 mm doesn't. Moving 3 mm
  // sideways or resting for a second spoils a near miss as well.
  CHECK(tap(25) == "A ");
  CHECK(tap(5) == "A ");  // as fast as a double click
  CHECK(tap(40) == "");
  CHECK(tap(25, 30) == "");
  CHECK(tap(25, 0, 1) == "");
  // Once just below the button and once in its middle: even a direct hit is refused right after
  // the button has appeared.
  for (const float below : {25.f, -30.f}) {
    button.SetActive(false);
    Run(0.3f);
    button.SetActive(true);
    CHECK(tap(below) == "");  // it came down before the button was there to see
  }
  // The button vanishes under the finger and another appears close by. Neither the release nor the
  // quick tap after it may press the new one.
  FeedFrame({{.kind = InputEvent::FingerDown, .place = edge - Vector2{0, 25}}});
  button.Discard();
  next.SetActive(true);
  Run(0.1f);
  FeedFrame({{.kind = InputEvent::FingerUp, .place = edge - Vector2{0, 25}}});
  ClickAt(edge - Vector2{0, 25});
  CHECK(Calls() == "");
}

TEST_CASE_FIXTURE(
    Controls,
    "a click at the rim of a button counts, though it shrinks while it is held, but not once it is covered") {
  Show(ButtonAt("A", "C 300x60", R"(, "Button": {"pressedScale": 0.9})") +
       R"(, {"from": "kit/Popup", "name": "Offer"})");
  for (const bool isCovered : {false, true}) {
    // The pointer is 3 units inside a button 300 wide. Held, the button shrinks to 270 and its rim
    // moves in by 15, which leaves the pointer outside what is drawn.
    PointAt(PixelOf("A", {0.01f, 0.5f}));
    FeedFrame({{InputEvent::KeyDown, Key::Mouse0}});
    if (isCovered) WidgetAt<Popup>("Sheet").Open();
    Run(0.5f);
    FeedFrame({{InputEvent::KeyUp, Key::Mouse0}});
    CHECK(Calls() == (isCovered ? "" : "A "));
  }
}

TEST_CASE_FIXTURE(Controls,
                  "of Escape and a click in one frame, the click presses what Escape has uncovered") {
  Show(ButtonAt("A", "C") + R"(, {"from": "kit/Popup", "name": "Offer"})");
  PointAt(PixelOf("A"));
  WidgetAt<Popup>("Sheet").Open();
  Run(0.5f);
  // Escape and the click are handled in the order they are fed, so the pop-up has to give way
  // before the mouse button goes down, without a frame in between.
  Input::Feed({{InputEvent::KeyDown, Key::Escape},
               {InputEvent::KeyUp, Key::Escape},
               {InputEvent::KeyDown, Key::Mouse0},
               {InputEvent::KeyUp, Key::Mouse0}});
  Run(0.1f);
  CHECK(Calls() == "A ");
}

TEST_CASE_FIXTURE(Controls, "a double click doesn't press what its first half brings up there") {
  Show(ButtonAt("Open", "C") + "," + ButtonAt("Page", "C 800x60") +
       R"(, {"name": "F", "from": "kit/Field", "at": "T"})");
  SceneObject& page = PanelAt("Page").Object();
  page.SetActive(false);
  Click("Open");
  page.SetActive(true);
  Input::Feed({{InputEvent::KeyDown, Key::Mouse0}});
  // This one long frame may not count as waiting: 0.4 seconds would be more than the 0.3 that are
  // enough further down, and the next click on the page would get through.
  Game::RunFrame(0.4f);  // which the page took to draw
  FeedFrame({{InputEvent::KeyUp, Key::Mouse0}});
  Run(0.1f);
  Click("Page");
  CHECK(Calls() == "Open ");
  Run(0.3f);
  Click("Page");
  CHECK(Calls() == "Page ");

  Device::kind = DeviceKind::Phone;
  page.SetActive(false);
  Run(0.3f);
  // Beside the button, but near enough to press it on a phone.
  const Vector2 beside = PixelOf("Open", {1, 0.5f}) + Vector2{30, 0};
  ClickAt(beside);
  page.SetActive(true);
  WidgetAt<TextField>("F").Focus();
  // The second tap is 20 pixels from the first and still taken for its other half, so it neither
  // presses the page nor takes the focus from the field.
  ClickAt(beside + Vector2{20, 0});  // no finger hits the same place twice
  CHECK(Calls() == "Open ");
  CHECK(WidgetAt<TextField>("F").HasFocus());

  page.SetActive(false);
  Run(0.3f);
  Click("Open");
  page.SetActive(true);
  // At 75 pixels from the first tap this is a tap of its own and counts without any wait.
  ClickAt(PixelOf("Open") + Vector2{75, 0});  // as quick as the next key of a keyboard
  CHECK(Calls() == "Open Page ");

  Run(0.3f);
  const Vector2 edge = PixelOf("Open", {1, 0.5f});
  ClickAt(edge + Vector2{5, 0});
  // The other way round: the page goes away, and the second tap, 10 pixels from the first, must
  // not press what it uncovered.
  page.Discard();
  Run(frameTime);
  ClickAt(edge - Vector2{5, 0});
  CHECK(Calls() == "Page ");
}

TEST_CASE_FIXTURE(Controls, "the mouse is over the interface where it hovers, but not while it is locked") {
  Show(ButtonAt("A", "C"));
  PointAt(PixelOf("A"));
  // Gives the colour time to change to that of a control under the pointer.
  Run(0.4f);
  CHECK(Pointers::IsOverInterface());
  CHECK(WidgetAt<Graphic>("A").ShownColor() == Tint("ink3").Seen());
  Input::Cursor().isLocked = true;
  Click("A");
  CHECK_FALSE(Pointers::IsOverInterface());
  CHECK(Calls() == "");
  // Put back by hand, as the cursor belongs to Input and not to this sheet.
  Input::Cursor().isLocked = false;
}

TEST_CASE_FIXTURE(Controls, "one tab is chosen at a time, and shows its page") {
  Show(
      R"({"from": "kit/Tabs", "children": [{"name": "A", "from": "kit/Tab", "shows": "../../PageA", "value": true},
                                            {"name": "B", "from": "kit/Tab", "shows": "../../PageB"}]},
          {"name": "PageA"}, {"name": "PageB"})");
  CHECK((IsOnScreen("PageA") && !IsOnScreen("PageB")));
  Click("B");
  // A second click on the chosen tab must not switch it off, as it would an ordinary toggle.
  Click("B");
  CHECK((!IsOnScreen("PageA") && IsOnScreen("PageB") && !WidgetAt<Toggle>("A").Get()));
}

TEST_CASE_FIXTURE(Controls, "a slider keeps to its range and steps, and tells only of what was set anew") {
  Show(R"json({"name": "S", "from": "kit/Slider", "lowest": 50, "highest": 90, "step": 10, "unit": "°",
           "onChange": "CallBook.Number(value)"})json");
  // Three tenths of the way from 50 to 90 is 62, which goes to the nearest step, 60. The pull far
  // beyond the end stops at 90.
  Drag(PixelOf("Track", {0.3f, 0.5f}), {5000, 0}, 1);
  CHECK(Calls() == "60 90 ");
  CHECK(TextAt("Readout") == "90°");
  Slider& slider = WidgetAt<Slider>("S");
  // Show changes the value without a call. Set takes 71 to the step 70, which is already there, so
  // it doesn't call either, and the handle stands in the middle.
  slider.Show(70);
  slider.Set(71);
  CHECK(PixelOf("Handle") == PixelOf("Track"));
  // What is not a number ends at the lowest value, and that counts as a change.
  slider.Set(NAN);
  CHECK(Calls() == "50 ");
  Drag(PixelOf("Handle", {0.1f, 0.5f}), {5000, 0}, 1);  // all of it can be taken hold of, also at the end
  CHECK(Calls() == "90 ");
}

TEST_CASE_FIXTURE(Controls, "a choice opens over all else, on the side where there is room") {
  Show(R"json({"name": "C", "from": "kit/Choice", "at": "B", "options": ["Low", "Medium", "High"],
           "onChange": "CallBook.Number(value)"},)json" +
       ButtonAt("Beside", "B 0,60 1900x400"));
  Click("C");
  // The control sits at the bottom of the screen, so its rows have to open upwards, where y is
  // larger.
  CHECK(PixelOf("Rows/2").y > PixelOf("C").y);
  Click("Rows/2");
  CHECK(TextAt("C") == "High");
  Click("C");
  // The click beside the open list closes it and is used up by that: the button beneath writes
  // nothing.
  ClickAt(PixelOf("Beside", {0.1f, 0.5f}));
  CHECK_FALSE(WidgetAt<Choice>("C").IsOpen());
  CHECK(Calls() == "2 ");
}

TEST_CASE_FIXTURE(Controls, "a field edits whole letters") {
  Show(R"json({"name": "F", "from": "kit/Field", "longest": 8, "onSubmit": "CallBook.Note(value)"})json");
  TextField& field = WidgetAt<TextField>("F");
  // The line break and the invisible direction mark are not taken in, which leaves five letters.
  TypeInto("F", "Жук\n\u200F开始");
  Strike(Key::LeftArrow);
  Strike(Key::Backspace);
  // After the deletion four letters remain, and of the six typed four fit: the limit of 8 counts
  // letters and not bytes. The tag is kept as plain text.
  TypeText("<b>123");
  CHECK(TextAt("F") == "Жук<b>1始");
  // Selects from the caret, which stands before the last letter, back to the start.
  Strike(Key::Home, Key::LeftShift);
  Strike(Key::Delete);
  CHECK(field.Get() == "始");
  ClickAt(PixelOf("Frame", {0.001f, 0.5f}));
  TypeText("a");
  // Checked in the very frame of the key: the field has already lost the focus, but the keyboard
  // still counts as typing until a later frame.
  FeedFrame({{InputEvent::KeyDown, Key::Return}});
  CHECK(Calls() == "a始 ");
  CHECK((KeyboardFocus::IsTyping() && !field.HasFocus()));
  TypeText("unheard");
  CHECK((!KeyboardFocus::IsTyping() && field.Get() == "a始"));
}

TEST_CASE_FIXTURE(Controls, "a field for a number takes the digits of any keyboard") {
  Show(R"json({"name": "F", "from": "kit/Field", "longest": 8, "TextField": {"isNumber": true}})json");
  // The letter is dropped, and Arabic, Persian and full-width digits become plain ones.
  TypeInto("F", "1a٣۴५６");
  CHECK(WidgetAt<TextField>("F").Get() == "13456");
}

TEST_CASE_FIXTURE(Controls,
                  "on a phone, a field brings keys, which go on to the next one before they send both") {
  Device::kind = DeviceKind::Phone;
  // Wraps every translated text in direction marks; they must not get into what the keys type.
  Label::TranslateWith([](const std::string& text) { return "\u200F" + text + "\u200F"; });  // as in Arabic
  Show(R"json({"name": "F", "from": "kit/Field", "at": "T", "onSubmit": "CallBook.Note(value)"},
              {"name": "G", "from": "kit/Field", "at": "T 0,80", "onSubmit": "CallBook.Note(value)"})json");
  Click("F");
  // Types w, then a capital Z, then a letter that Backspace takes away, and 2 from the second page
  // of keys. The bar in the expected text is the caret.
  for (const char* key :
       {"First/1", "Last/Shift", "Third/0", "Second/0", "Last/Backspace", "Last/Page", "First/1"})
    Click(key);
  Run(frameTime);
  CHECK(TextAt("Typed") == "wZ2|");
  // With another field below, Done moves on without submitting; on the last field it submits and
  // the keys go away. So G's text is noted and that of F is not.
  Click("Last/Done");
  Run(frameTime);
  CHECK(WidgetAt<TextField>("G").HasFocus());
  Click("First/0");
  Run(frameTime);
  Click("Last/Done");
  Run(frameTime);
  CHECK(Calls() == "q ");
  CHECK_FALSE(IsOnScreen("Last/Done"));
}

TEST_CASE_FIXTURE(Controls,
                  "Return goes through a form, and sends it from the end though something was left out") {
  Show(R"json({"name": "Name", "from": "kit/Field", "at": "T", "onSubmit": "CallBook.Note(value)"},
              {"name": "Mail", "from": "kit/Field", "at": "T 0,80", "onSubmit": "CallBook.Note(value)"},
              {"name": "Password", "from": "kit/Field", "at": "T 500,80", "onSubmit": "CallBook.Note(value)"})json");
  Click("Name");
  TypeText("a");
  Strike(Key::Return);
  CHECK(WidgetAt<TextField>("Mail").HasFocus());
  // Mail is still empty, and Return moves on to Password all the same. Only there does it submit,
  // which is why b is the one word noted.
  Strike(Key::Return);
  TypeText("b");
  Strike(Key::Return);
  CHECK(Calls() == "b ");
}

TEST_CASE_FIXTURE(Controls, "a secret is never shown, and the caret stays in sight in a long text") {
  Show(R"({"name": "F", "from": "kit/Field", "secret": true, "at": "C 100x60"})");
  // Fifty letters are far too wide for the frame, so the text has to shift to keep the caret
  // inside, first at its end and then at its start.
  TypeInto("F", std::string(50, 'x'));
  CHECK(TextAt("F") == Replaced(std::string(50, 'x'), "x", "•"));
  CHECK(PanelAt("Frame").Holds(PixelOf("Caret")));
  Strike(Key::Home);
  CHECK(PanelAt("Frame").Holds(PixelOf("Caret")));
}

TEST_CASE_FIXTURE(Controls, "a list scrolls by wheel, drag and mark, and a drag presses no row") {
  Show(ListOfButtons(10));
  ScrollPanel& list = WidgetAt<ScrollPanel>("List");
  PointAt(PixelOf("List"));
  FeedFrame({{InputEvent::MouseWheel, {}, {}, {0, -1}}});
  CHECK(list.offset == 100);
  // The wheel has moved the list by 100, and 48 more by hand make 148. After the release it glides
  // on by over 50 and comes to rest within three seconds.
  Drag(PixelOf("r2"), PixelOf("r2") + Vector2{0, 48});
  const float released = list.offset;
  Run(3);
  CHECK((released >= 148 && list.offset > released + 50 && list.speed == 0));
  Drag(PixelOf("Mark"), PixelOf("Mark") - Vector2{0, 400});
  CHECK(list.Share() == 1);
  const Vector2 row = PixelOf("r8");
  PointAt(row);
  FeedFrame({{InputEvent::KeyDown, Key::Mouse0, row}});
  // Pulls the list beyond its end and then lets a frame pass without movement. A second later it
  // has to stand at its end again, and r8, where the press began, must not have been pressed.
  FeedFrame({{InputEvent::MouseMove, Key::None, row + Vector2{0, 60}}});
  FeedFrame({});
  FeedFrame({{InputEvent::KeyUp, Key::Mouse0, row}});
  Run(1);
  CHECK(list.Share() == 1);
  // At the end the list shows rows 7 to 9. A click at the place of r5, which is cut off above
  // them, must press nothing, whereas Click gets to r0 although it is scrolled away.
  ClickAt(PixelOf("r5"));
  Click("r0");
  CHECK(Calls() == "r0 ");
}

TEST_CASE_FIXTURE(Controls, "a chat keeps to its end unless the reader has scrolled back") {
  Show(ListOfButtons(4));
  ScrollPanel& list = WidgetAt<ScrollPanel>("List");
  list.keepsToEnd = true;
  // Four rows leave 100 to scroll. The first growth makes that 200, and a list at its end follows
  // to 200. Half of that is 100, and there the list stays when the content grows again.
  for (const auto& [share, offset] : {std::pair{1.f, 200.f}, {0.5f, 100.f}}) {
    list.ScrollTo(share);
    Run(frameTime);
    PanelAt("r0").size.y += 100;
    Run(frameTime);
    CHECK(list.offset == offset);
  }
}

TEST_CASE_FIXTURE(Controls, "keys reach every control but those that are off or behind a pop-up") {
  Show(ButtonAt("A", "TL") + "," + ButtonAt("Off", "T", R"(, "off": true)") + "," + ListOfButtons(5) +
       R"(, {"name": "P", "from": "kit/Popup", "children": [)" + ButtonAt("Inner", "T") + "]}");
  Click("A");
  Strike(Key::Space);
  CHECK(Calls() == "A ");
  Strike(Key::Tab);
  Strike(Key::Tab);
  // The arrows go down to the last row, and the list scrolls along until it is at its end.
  for (int i = 0; i < 4; i++) Strike(Key::DownArrow);
  Strike(Key::Return);
  CHECK(WidgetAt<ScrollPanel>("List").Share() == 1);
  WidgetAt<Popup>("Sheet").Open();
  Run(0.2f);
  Strike(Key::Return);
  // Stepping back from the pop-up's only button has to lead to that button again, and not to the
  // controls behind.
  Strike(Key::Tab, Key::LeftShift);
  Strike(Key::Return);
  CHECK(Calls() == "r4 Inner Inner ");  // the first time as the only answer
  Strike(Key::Escape);
  CHECK_FALSE(IsOnScreen("P"));
}

TEST_CASE_FIXTURE(Controls, "the buttons of a pop-up stay in reach, however much it has to say") {
  std::string lines;
  // The backslash is doubled so that JSON receives an escape and not a bare line break, which it
  // forbids inside a string.
  for (int i = 0; i < 60; i++) lines += "words\\n";
  Show(R"({"name": "P", "from": "kit/Popup", "children": [{"from": "kit/Paragraph", "text": ")" + lines +
       R"("}, )" + ButtonAt("Inner", "T *x72") + "]}");
  WidgetAt<Popup>("Sheet").Open();
  Run(0.5f);
  Click("Inner");
  CHECK(Calls() == "Inner ");
}

TEST_CASE_FIXTURE(Controls, "a bar follows gains at once and losses slowly") {
  Show(R"({"name": "Bar", "from": "kit/Bar"})");
  BarGauge& bar = WidgetAt<BarGauge>("Bar");
  bar.share = 0.2f;
  // Shortly after the loss the bar still shows more than twice the new share; 0.2 seconds later it
  // has nearly reached it.
  Run(0.05f);
  CHECK(bar.ShownShare() > 0.4f);
  Run(0.2f);
  CHECK(bar.ShownShare() < 0.22f);
  bar.share = 0.9f;
  // No frame is run after the gain, so the shown share has to follow as soon as it is asked for.
  CHECK(bar.ShownShare() == 0.9f);
}
