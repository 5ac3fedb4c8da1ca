/*
 * Decides which control hears the keys and moves that focus about. Dispatch runs through the
 * frame's input events and offers each to the holder first; keys it does not take go to TakeKey,
 * where Tab steps through the candidates in order and the arrows look for the nearest one. Each
 * change of holder goes through Give, which tells the old control and then the new one.
 */
#include "widgets/focus.h"

#include "device/input.h"
#include "widgets/canvas.h"
#include "widgets/controls/pressable.h"
#include "widgets/controls/scroll_panel.h"

static Ref<Pressable> holder;
static bool wasTyping = false;

Pressable* KeyboardFocus::Holder() {
  return holder;
}

void KeyboardFocus::Give(Pressable* control) {
  if (control == holder) return;
  if (Pressable* old = std::exchange(holder, control)) old->FocusChanged(false);
  // The old control may have passed the focus elsewhere while it was told, so the new one hears of
  // it only if it still holds it.
  if (control && control == holder) control->FocusChanged(true);
}

bool KeyboardFocus::IsTyping() {
  return wasTyping || (holder && holder->TakesText());
}

void KeyboardFocus::PointerPressed(const PointerListener* on) {
  const auto* control = dynamic_cast<const Pressable*>(on);
  // A press on nothing, or on something that is no Pressable, makes control null and takes the
  // focus away as well.
  if (on != holder && !(control && control->leavesFocus)) Give(nullptr);
}

// Neither behind a pop-up nor on its way out. What is scrolled out of sight counts as its list does.
static bool IsReachable(const Pressable& control) {
  const ScrollPanel* list = control.Object().FindAbove<ScrollPanel>();
  const Panel& panel = list ? list->OwnPanel() : control.OwnPanel();
  const Panel* under = UnderPoint(panel.OnScreen().Middle());
  // Asks what lies at the middle of the panel: a pop-up over it is not within the panel, so the
  // control counts as out of reach.
  return under && under->IsWithin(panel) && !under->Manner().isLeaving;
}

static std::vector<Pressable*> Candidates() {
  std::vector<Pressable*> all;
  for (const Canvas::Shown& shown : Canvas::AllShown()) {
    Pressable* control = shown.panel ? shown.panel->Object().Find<Pressable>() : nullptr;
    if (control && control->takesFocus && control->IsUsable() && IsReachable(*control))
      all.push_back(control);
  }
  return all;
}

static void MoveTo(Pressable* control) {
  if (!control) return;
  if (ScrollPanel* list = control->Object().FindAbove<ScrollPanel>()) list->Reveal(control->OwnPanel());
  KeyboardFocus::Give(control);
}

static Pressable* NextInOrder(bool isBackwards) {
  std::vector<Pressable*> all = Candidates();
  if (all.empty()) return nullptr;
  if (isBackwards) std::ranges::reverse(all);
  // A holder that is not among them, or none, is found at the end, which gives size + 1 and so
  // starts at the first. From the last, size wraps to the first too.
  const size_t next = std::ranges::find(all, holder.Get()) - all.begin() + 1;
  return all[next < all.size() ? next : 0];
}

static Pressable* NearestTowards(Vector2 way) {
  constexpr float SidewaysCost = 3;
  Pressable* nearest = nullptr;
  float least = INFINITY;
  for (Pressable* control : Candidates()) {
    const Vector2 step = control->OwnPanel().OnScreen().Middle() - holder->OwnPanel().OnScreen().Middle();
    // Sideways distance counts three times: going right, a control 100 straight ahead costs 100
    // and beats one 40 ahead and 30 aside, which costs 130. Less than 1 ahead rules out the holder
    // itself and all behind it.
    const float ahead = Dot(step, way), cost = ahead + SidewaysCost * Length(step - way * ahead);
    if (ahead < 1 || cost >= least) continue;
    least = cost;
    nearest = control;
  }
  return nearest;
}

static void TakeKey(Key key) {
  if (key == Key::Tab && !KeyboardFocus::isTabIgnored)
    return MoveTo(NextInOrder(Input::IsDown(Key::LeftShift) || Input::IsDown(Key::RightShift)));
  // NearestTowards measures from the holder, so the arrows need one; Tab, above, does not.
  if (!holder) return;
  if (key == Key::Escape) KeyboardFocus::Give(nullptr);
  if (key == Key::UpArrow) MoveTo(NearestTowards({0, 1}));
  if (key == Key::DownArrow) MoveTo(NearestTowards({0, -1}));
  if (key == Key::LeftArrow) MoveTo(NearestTowards({-1, 0}));
  if (key == Key::RightArrow) MoveTo(NearestTowards({1, 0}));
}

void KeyboardFocus::Dispatch() {
  if (holder && !(holder->IsUsable() && holder->OwnPanel().IsShown())) Give(nullptr);
  // Noted before the events, so that a key which ends the field still counts as typing for the
  // rest of the frame.
  wasTyping = holder && holder->TakesText();
  for (const InputEvent& event : Input::Events()) {
    const bool isKey = event.kind == InputEvent::KeyDown || event.kind == InputEvent::KeyRepeat;
    if (!isKey && event.kind != InputEvent::Typed) continue;
    // Asked anew for each event, since an earlier one may have brought up something that covers
    // the holder.
    if (holder && !holder->TakesText() && !IsReachable(*holder)) Give(nullptr);
    if (holder && holder->TakeKey(event)) continue;
    if (isKey) TakeKey(event.key);
  }
}
