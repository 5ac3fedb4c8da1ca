/*
 * Shows the chosen option in a caption and drops down a list to pick another. Act builds the list
 * from templates, one row for each option, lays everything out and scrolls to the chosen row. A
 * row's button closes the list and then sets the value. The object in opened marks the list as
 * open, and Close is the way out for keys, rows and disabling alike.
 */
#include "widgets/controls/choice.h"

#include "device/input.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "widgets/canvas.h"
#include "widgets/controls/button.h"
#include "widgets/controls/scroll_panel.h"
#include "widgets/focus.h"
#include "widgets/label.h"

COMPONENT(Choice);

int Choice::Allowed(int wanted) const {
  // Without options this gives 0, which is no valid index, so callers check for emptiness before
  // they look one up.
  return std::clamp(wanted, 0, std::max(static_cast<int>(options.size()) - 1, 0));
}

std::string Choice::Chosen() const {
  return options.empty() ? "" : options[Allowed(Get())];
}

bool Choice::Arrange() {
  if (caption && (options.empty() || caption->text != options[Allowed(Get())])) caption->Say(Chosen());
  return false;
}

void Choice::AddRow(int number, SceneObject& rows) {
  SceneObject& added = row->PlaceUnder(rows);
  added.name = Text(number);
  Label& label = *added.FindBelow<Label>(Which::InactiveToo);
  label.translates = !caption || caption->translates;
  label.Say(options[number]);
  Button& button = *added.Find<Button>();
  button.isOn = number == Get();
  button.pressed.Subscribe(*this, [this, number] {
    // Closed first, so that listeners to the change find the list shut.
    Close();
    Set(number);
  });
}

// Below the choice, or above it where there is more room.
void Choice::PlaceList(Panel& panel, float wantedHeight) const {
  const Rectangle own = OwnPanel().OnScreen();
  const float unitsPerPixel = OwnPanel().Extent().y / std::max(own.Size().y, 1.f);
  const float below = own.low.y * unitsPerPixel, above = (Display::Size().y - own.high.y) * unitsPerPixel;
  const float height = std::min(wantedHeight, mostHeight);
  // Goes up only if it doesn't fit below and has more room above: wanting 546 with 300 below and
  // 500 above, it opens upwards, 500 high.
  const bool isAbove = height > below && above > below;
  panel.size = {OwnPanel().Extent().x, std::min(height, isAbove ? above : below)};
  panel.position = {0, (OwnPanel().Extent().y + panel.size.y) / (isAbove ? 2 : -2)};
}

void Choice::Act() {
  if (opened || !list || !row || options.empty()) return;
  opened = list->PlaceUnder(Object());
  opened->Find<Button>()->pressed.Subscribe(*this, &Choice::Close);
  ScrollPanel& scroll = *opened->FindBelow<ScrollPanel>(Which::InactiveToo);
  SceneObject& rows = scroll.inside->Object();
  for (int number = 0; number < static_cast<int>(options.size()); number++) AddRow(number, rows);
  PlaceList(scroll.OwnPanel(), scroll.inside->SizeIn({}).y);

  // The new rows have no measures until they are laid out, and Reveal needs them.
  Canvas::LayOutAll();
  Button& chosen = *rows.Children()[Allowed(Get())]->Find<Button>();
  scroll.Reveal(chosen.OwnPanel());
  if (HasFocus()) KeyboardFocus::Give(&chosen);
}

void Choice::Close() {
  if (!opened) return;
  const Pressable* holder = KeyboardFocus::Holder();
  // Has to happen before the list is switched off, since a pressable that is disabled while it has
  // the focus drops it.
  if (holder && IsRunning() && holder->OwnPanel().IsWithin(OwnPanel())) KeyboardFocus::Give(this);
  opened->SetActive(false);
  std::exchange(opened, nullptr)->Destroy();
}

bool Choice::TakeKey(const InputEvent& event) {
  const int way = (event.key == Key::RightArrow) - (event.key == Key::LeftArrow);
  Set(Get() + way);
  // An arrow counts as taken even at either end, where the value stays as it is.
  return way != 0 || Pressable::TakeKey(event);
}

void Choice::LateUpdate() {
  if (opened && (Input::WasPressed(Key::Escape) || !IsUsable())) Close();
}

void Choice::Disabled() {
  Pressable::Disabled();
  Close();
}
