/*
 * Finds panels by the end of their path in the scene, and plays mouse, finger and keyboard to the
 * game. Each lookup by path lays out the canvases first, so it sees the present state without a
 * frame being run. Input goes through FeedFrame, which runs one frame for each batch of events;
 * Click, Strike and TypeInto are sequences of such frames.
 */
#include "support/screen.h"

#include <stdexcept>

#include "base/content.h"
#include "base/text.h"
#include "device/device.h"
#include "objects/game.h"
#include "objects/scene.h"
#include "widgets/canvas.h"
#include "widgets/controls/pressable.h"
#include "widgets/controls/scroll_panel.h"
#include "widgets/label.h"

static std::string WholePath(const SceneObject& object) {
  return (object.Parent() ? WholePath(*object.Parent()) : "") + "/" + object.name;
}

static Panel* FindShown(std::string_view path) {
  Canvas::LayOutAll();
  // The slash makes the match begin at a whole name: "Bar" fits "/HUD/Bar" but not "/HUD/SideBar".
  // Where several panels fit, the first one shown is taken.
  for (const Canvas::Shown& shown : Canvas::AllShown())
    if (WholePath(shown.panel->Object()).ends_with(Text("/", path))) return shown.panel;
  return nullptr;
}

static bool IsNamedIn(const SceneObject& object, std::string_view name) {
  return object.name == name ||
         std::ranges::any_of(object.Children(), [&](const auto& child) { return IsNamedIn(*child, name); });
}

// By whatever the content says, rows that are named after a part included, and by what stands in the scenes.
static bool IsNameOfAnything(std::string_view name) {
  for (const char* folder : {"catalogue", "layouts", "scenes", "templates", "tuning"})
    for (const std::string_view entry : Content::All().NamesIn(folder))
      if (Content::All().Find(entry)->find(name) != name.npos) return true;
  return std::ranges::any_of(Scenes::All(), [&](const auto& scene) {
    return std::ranges::any_of(scene->Roots(), [&](const auto& root) { return IsNamedIn(*root, name); });
  });
}

// A misspelt path would never be on the screen, and a test that wants it hidden would not notice.
bool IsOnScreen(std::string_view path) {
  if (FindShown(path)) return true;
  // Each name is looked for by itself, so a path of real names that never stand below one another
  // still gives false.
  for (const std::string& name : Split(path, "/"))
    if (!IsNameOfAnything(name)) throw std::runtime_error(Text("nothing has the name ", name));
  return false;
}

Panel& PanelAt(std::string_view path) {
  if (Panel* panel = FindShown(path)) return *panel;
  throw std::runtime_error(Text("nothing is shown at ", path));
}

Vector2 PixelOf(std::string_view path, Vector2 share) {
  return PanelAt(path).OnScreen().At(share);
}

std::string TextAt(std::string_view path) {
  // Takes the first enabled label that has text. A path that isn't shown throws in PanelAt, so an
  // empty answer means a panel without text.
  for (Label* label : PanelAt(path).Object().AllBelow<Label>())
    if (label->IsEnabled() && !label->text.empty()) return label->Shown();
  return "";
}

std::string ControlsOutOfReach() {
  std::string names;
  for (const Canvas::Shown& one : Canvas::AllShown()) {
    const SceneObject& control = one.panel->Object();
    // What lies in a scroll panel is left out, since it may rightly be scrolled out of sight.
    if (!one.panel->IsShown() || !control.Find<Pressable>() || control.FindAbove<ScrollPanel>()) continue;
    // If the panel under the control's middle doesn't belong to the control, something covers it
    // there.
    const Panel* reached = UnderPoint(one.panel->OnScreen().Middle());
    if (!reached || !reached->IsWithin(*one.panel))
      names += Text(control.Parent()->name, "/", control.name, " ");
  }
  return names;
}

void FeedFrame(const std::vector<InputEvent>& events) {
  Input::Feed(events);
  Game::RunFrame(1 / 60.f);
}

void PointAt(Vector2 pixel) {
  FeedFrame({{InputEvent::MouseMove, Key::None, pixel}});
}

void Drag(Vector2 from, Vector2 to, int frames) {
  const bool isFinger = Device::kind == DeviceKind::Phone;
  const Key button = isFinger ? Key::None : Key::Mouse0;
  // The mouse gets to the start in a frame of its own before the button goes down; a finger is
  // nowhere until it touches.
  if (!isFinger) PointAt(from);
  FeedFrame({{isFinger ? InputEvent::FingerDown : InputEvent::KeyDown, button, from}});
  // From 0 to 90 in 3 frames the pointer stops at 30, 60 and 90. With 0 frames, as in ClickAt, the
  // loop is skipped, and with it the division.
  for (int frame = 1; frame <= frames; frame++)
    FeedFrame({{isFinger ? InputEvent::FingerMove : InputEvent::MouseMove, Key::None,
                from + (to - from) * (static_cast<float>(frame) / frames)}});
  FeedFrame({{isFinger ? InputEvent::FingerUp : InputEvent::KeyUp, button, to}});
}

void ClickAt(Vector2 pixel) {
  Drag(pixel, pixel, 0);
}

void Click(std::string_view path) {
  const Panel& panel = PanelAt(path);
  if (ScrollPanel* list = panel.Object().FindAbove<ScrollPanel>()) list->Reveal(panel);
  // Reveal may have scrolled the list, so the place is looked up anew instead of being taken from
  // before.
  ClickAt(PixelOf(path));
}

void Strike(Key key, Key held) {
  FeedFrame({{InputEvent::KeyDown, held}, {InputEvent::KeyDown, key}});
  FeedFrame({{InputEvent::KeyUp, key}, {InputEvent::KeyUp, held}});
}

void TypeText(std::string_view text) {
  FeedFrame({{.kind = InputEvent::Typed, .text = std::string(text)}});
}

void TypeInto(std::string_view path, std::string_view text) {
  Click(path);
  // Selects what the field holds, so that the typed text replaces it.
  Strike(Key::A, Key::LeftControl);
  TypeText(text);
}
