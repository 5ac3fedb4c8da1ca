#include "widgets/controls/text_field.h"

#include "base/clock.h"
#include "base/easing.h"
#include "device/device.h"
#include "device/input.h"
#include "device/keyboard.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "widgets/canvas.h"
#include "widgets/focus.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

COMPONENT(TextField);

static bool IsShiftDown() {
  return Input::IsDown(Key::LeftShift) || Input::IsDown(Key::RightShift);
}

// Some keyboards report the key for their third level as control and alt.
static bool IsControlDown() {
  return (Input::IsDown(Key::LeftControl) || Input::IsDown(Key::RightControl)) &&
         !Input::IsDown(Key::RightAlt);
}

// Arabic, Persian and Hindi keyboards have digits of their own, and who writes Japanese may get wide ones.
static char32_t WithUsualDigit(char32_t code) {
  constexpr char32_t Arabic = 0x660, Persian = 0x6F0, Hindi = 0x966, Wide = 0xFF10;
  for (const char32_t zero : {Arabic, Persian, Hindi, Wide})
    if (code >= zero && code <= zero + 9) return code - zero + '0';
  return code;
}

// Whoever deletes a mark of way would see nothing happen.
std::string TextField::Allowed(std::string wanted) const {
  std::u32string allowed = LettersOf(wanted);
  if (isNumber) std::ranges::transform(allowed, allowed.begin(), WithUsualDigit);
  std::erase_if(allowed, [this](char32_t code) {
    return isNumber ? code < '0' || code > '9' : code < ' ' || code == 0x7F || IsMarkOfWay(code);
  });
  return TextOf(allowed.substr(0, std::max(longest, 0)));
}

void TextField::ValueShown() {
  letters = LettersOf(Get());
  place = std::min(place, Count());
  anchor = std::min(anchor, Count());
  if (label) label->text = TextOf(Seen());
  if (hint) hint->SetEnabled(letters.empty());
}

void TextField::Focus() {
  KeyboardFocus::Give(this);
}

void TextField::FocusChanged(bool hasFocus) {
  MoveCaret(Count(), false);
  ShowKeyboard(hasFocus);
  focusChanged.Raise(hasFocus);
}

void TextField::ShowKeyboard(bool isWanted) {
  const bool isSystems = TakeText(isWanted);
  if (SceneObject* opened = std::exchange(openedKeyboard, nullptr)) opened->Discard();
  if (!isWanted || isSystems || !keyboard || Device::kind != DeviceKind::Phone) return;
  SceneObject* screen = &Object();
  for (SceneObject* outer = screen; outer; outer = outer->Parent())
    if (outer->Find<Canvas>()) screen = outer;
  openedKeyboard = keyboard->PlaceUnder(*screen);
}

void TextField::Submit() {
  if (HasFocus()) KeyboardFocus::Give(nullptr);
  const std::string text = Get();
  submitted.Raise(text);
  onSubmit.Run(Object(), text);
}

std::string TextField::WithCaret() const {
  return TextOf(Seen().insert(place, 1, U'|'));
}

void TextField::MoveCaret(int to, bool selects) {
  place = std::clamp(to, 0, Count());
  if (!selects) anchor = place;
  movedAt = Clock::Unscaled();
}

int TextField::NextStop(int way) const {
  int stop = std::clamp(place + way, 0, Count());
  const auto isWordStart = [this](int i) { return !isSecret && letters[i - 1] == ' ' && letters[i] != ' '; };
  while (IsControlDown() && stop > 0 && stop < Count() && !isWordStart(stop)) stop += way;
  return stop;
}

void TextField::Replace(std::string_view typed) {
  const int from = std::min(place, anchor), to = std::max(place, anchor);
  const std::u32string added =
      LettersOf(Allowed(std::string(typed))).substr(0, std::max(longest - Count() + to - from, 0));
  const std::string text = TextOf(letters.substr(0, from) + added + letters.substr(to));
  letters = LettersOf(text);
  MoveCaret(from + static_cast<int>(added.size()), false);
  Set(text);
}

// Goes by what is printed on the key, not by its place as driving does.
bool TextField::TakeShortcut(const InputEvent& event) {
  const std::string printed = KeyLabel(event.key);
  const bool copies = (printed == "C" || printed == "X") && !isSecret && place != anchor;
  if (copies) Device::SetClipboard(TextOf(letters.substr(std::min(place, anchor), std::abs(place - anchor))));
  if (copies && printed == "X") Replace("");
  if (printed == "V") Replace(Device::Clipboard());
  if (printed == "A") {
    anchor = 0;
    MoveCaret(Count(), true);
  }
  return true;
}

// All fields of a form send it, which they do once those after them are filled in.
TextField* TextField::NextInForm() const {
  if (onSubmit.call.text.empty()) return nullptr;
  bool isAfter = false;
  for (TextField* other : Scenes::AllOf<TextField>()) {
    if (isAfter && other->onSubmit.call.text == onSubmit.call.text && other->Get().empty() &&
        other->IsUsable() && other->OwnPanel().IsShown())
      return other;
    isAfter |= other == this;
  }
  return nullptr;
}

bool TextField::TakeKey(const InputEvent& event) {
  if (event.kind == InputEvent::Typed) {
    Replace(event.text);
    return true;
  }
  switch (event.key) {
    case Key::Backspace:
    case Key::Delete:
      if (place == anchor) MoveCaret(NextStop(event.key == Key::Delete ? 1 : -1), true);
      Replace("");
      return true;
    case Key::LeftArrow:
    case Key::RightArrow:
      MoveCaret(NextStop(event.key == Key::RightArrow ? 1 : -1), IsShiftDown());
      return true;
    case Key::Home:
    case Key::End:
      MoveCaret(event.key == Key::End ? Count() : 0, IsShiftDown());
      return true;
    case Key::Return:
    case Key::KeypadEnter:
      if (event.kind != InputEvent::KeyDown) return true;
      if (TextField* next = NextInForm())
        next->Focus();
      else
        Submit();
      return true;
    default:
      return event.key != Key::Tab && IsControlDown() && TakeShortcut(event);
  }
}

void TextField::Pressed(const PointerMove& move) {
  Pressable::Pressed(move);
  if (!IsUsable()) return;
  const bool isAimed =
      HasFocus() || Device::kind == DeviceKind::Desktop;  // a thumb first hits the whole field
  Focus();
  if (label && isAimed) MoveCaret(label->LetterNear(label->OwnPanel().ToLocal(move.place)), IsShiftDown());
}

void TextField::Dragged(const PointerMove& move) {
  if (label) MoveCaret(label->LetterNear(label->OwnPanel().ToLocal(move.place)), true);
}

// The label slides within its frame just so far that the caret is seen.
void TextField::FollowCaret() {
  Panel& text = label->OwnPanel();
  const Rectangle line = label->CaretAt(place);
  const Vector2 room = text.Extent();
  const Vector2 wanted = label->Wanted(label->wraps ? room.x : INFINITY);
  if (label->wraps) {
    text.position.y = Clamp(text.position.y, -line.low.y, std::max(room.y - line.high.y, -line.low.y));
    if (wanted.y <= room.y) text.position.y = 0;
  } else {
    const float over = std::max(wanted.x + caret->size.x - room.x, 0.f);
    const float rightmost = room.x - line.low.x - caret->size.x;
    text.position.x = Clamp(std::min(std::max(text.position.x, -line.low.x), rightmost), -over, over);
  }
  caret->position = line.low;
  caret->size.y = line.Size().y;
}

void TextField::LateUpdate() {
  constexpr double Blink = 0.5;
  if (!label || !caret) return;
  caret->Object().SetActive(HasFocus() && std::fmod(Clock::Unscaled() - movedAt, 2 * Blink) < Blink);
  label->selection = {std::min(place, anchor), std::max(place, anchor)};
  if (HasFocus())
    FollowCaret();
  else
    label->OwnPanel().position = {};
}
