/*
 * Turns the frame's input events into calls on the controls beneath the mouse and the fingers.
 * Dispatch hands each event to TakeMouse and TakeFinger, which end in Press, Move and Release;
 * those share one Grip per held pointer, kept in the per-game state. Press notes which listener
 * was hit and which one at or above it can be dragged, Move turns the press into a drag, and
 * Release decides whether it was a click. Once the events are through, Dispatch lets go of grips
 * that are no longer held and then settles what is hovered.
 */
#include "widgets/pointer.h"

#include "base/clock.h"
#include "device/device.h"
#include "device/input.h"
#include "objects/per_game.h"
#include "widgets/canvas.h"
#include "widgets/controls/pressable.h"
#include "widgets/focus.h"

namespace {
struct Missed {
  Ref<PointerListener> control;
  Vector2 place;  // on the control
  double time = 0;
};

// pressed and dragged may differ, as with a button inside something that scrolls. pressed is null
// when nothing was hit, and also once a drag of another listener has taken over.
struct Grip {
  PointerMove move;
  bool beganOnInterface = false;
  Ref<PointerListener> pressed, dragged;
  std::optional<Missed> missed;  // when it came down just beside a control
};

struct LastClick {
  Ref<PointerListener> on;
  Vector2 hit, place;  // apart where a finger just missed its control
  // Minus infinity keeps the test by time from passing before there has been a click.
  double time = -INFINITY;
  std::int64_t frame = 0;
};

struct PointerState {
  std::vector<Grip> grips;
  LastClick lastClick;
  Ref<PointerListener> hovered;
  bool isMouseOverInterface = false;
  Vector2 mouse;
};
}  // namespace

static PointerState& State() {
  return PerGame<PointerState>();
}

// Climbs from the panel's object through its parents and returns the first running listener that
// accept takes. accept may act as well as test: the wheel passes a call to Scrolled here, so the
// climb ends with the first that uses it. A panel that is leaving gives none.
template <class Accept>
static PointerListener* ListenerAbove(const Panel* panel, Accept&& accept) {
  const bool isLive = panel && !panel->Manner().isLeaving;
  for (SceneObject* object = isLive ? &panel->Object() : nullptr; object; object = object->Parent())
    for (const auto& component : object->Components()) {
      auto* listener = dynamic_cast<PointerListener*>(component.get());
      if (listener && listener->IsRunning() && accept(*listener)) return listener;
    }
  return nullptr;
}

static PointerListener* NearestListener(const Panel* panel) {
  return ListenerAbove(panel, [](PointerListener&) { return true; });
}

// A control that no longer exists isn't where there is none either.
static bool IsAt(const PointerListener* control, Vector2 place) {
  return control && control == NearestListener(UnderPoint(place));
}

// The result points into the vector, so it holds only until a grip is added or removed.
static Grip* GripOf(int finger) {
  const auto found =
      std::ranges::find(State().grips, finger, [](const Grip& grip) { return grip.move.finger; });
  return found == State().grips.end() ? nullptr : &*found;
}

// Converts to pixels: at 254 dots per inch, 2 mm are 20.
static float Millimetres(float count) {
  constexpr float PerInch = 25.4f;
  return count * Device::Dpi() / PerInch;
}

// How far it may wander in a click.
static float SlackOf(int finger) {
  // At 254 dots per inch a finger gets 13 pixels; on a coarse screen of 96 it would get 4.9, so
  // the 10 of the mouse apply.
  constexpr float Pixels = 10, OfFinger = 1.3f;
  return finger == PointerMove::Mouse ? Pixels : std::max(Pixels, Millimetres(OfFinger));
}

static void Move(int finger, Vector2 place) {
  Grip* grip = GripOf(finger);
  if (!grip) return;
  // Taken before place is overwritten: moved is the step since the last move, not the way from the
  // start.
  grip->move.moved = place - grip->move.place;
  grip->move.place = place;
  if (!grip->dragged) return;
  if (!grip->move.isDragging) {
    // Unless the listener drags at once, the pointer must first leave the slack, so that a shaky
    // click stays a click.
    if (grip->dragged->Drags() != Dragging::AtOnce && Length(place - grip->move.start) < SlackOf(finger))
      return;
    grip->move.isDragging = true;
    // The drag takes the press away from another control, which hears Released but no click.
    // Clearing pressed keeps Release from telling it again.
    if (grip->pressed && grip->pressed != grip->dragged)
      std::exchange(grip->pressed, nullptr)->Released(grip->move);
    grip->dragged->DragBegan(grip->move);
  }
  grip->dragged->Dragged(grip->move);
}

// A fingertip is wider than the point that the screen reports.
static std::optional<Missed> ControlBeside(Vector2 place) {
  // Looks at eight points, 45 degrees apart, on rings of 1, 2 and 3 mm, so a nearer control wins
  // over one farther off. It counts only if the nearest listener at that point is itself a
  // Pressable.
  constexpr int Ways = 8;
  for (const float distance : {1.f, 2.f, 3.f})
    for (int way = 0; way < Ways; way++) {
      const float angle = way * 360.f / Ways / DegreesPerRadian;
      const Vector2 beside = place + Vector2{std::cos(angle), std::sin(angle)} * Millimetres(distance);
      if (auto* control = dynamic_cast<Pressable*>(NearestListener(UnderPoint(beside))))
        return Missed{control, beside, Clock::Unscaled()};
    }
  return std::nullopt;
}

// Compares the ends only: a pointer that wandered off and came back has stayed, unless a drag
// began.
static bool HasStayed(const PointerMove& move) {
  return !move.isDragging && Length(move.place - move.start) < SlackOf(move.finger);
}

// A finger that rests or is drawn across the view has no button in mind. Nor does it mean one that has come
// up since, such as the next scene's.
static bool IsMissedTap(const Grip& grip) {
  // The control must also still be found at the place noted when the finger came down.
  constexpr double MostSeconds = 0.5;
  return grip.missed && Clock::Unscaled() - grip.missed->time < MostSeconds && HasStayed(grip.move) &&
         IsAt(grip.missed->control, grip.missed->place);
}

// A button shrinks while it is held, so one that was pressed at its rim is no longer under the pointer.
static bool IsClick(const Grip& grip) {
  if (!grip.pressed || grip.move.isDragging) return false;
  return IsAt(grip.pressed, grip.move.place) ||
         (HasStayed(grip.move) && IsAt(grip.pressed, grip.pressed->OwnPanel().OnScreen().Middle()));
}

static void Press(int finger, Vector2 place);

// Ends a grip. Without mayClick the listeners still hear Released and DragEnded, so none is left
// believing that it is held, but nothing is clicked.
static void Release(int finger, bool mayClick) {
  Grip* held = GripOf(finger);
  if (!held) return;
  // Copied and erased before any listener is called, so that they find the pointer already let go
  // and the grip used below can't be moved by a change to the vector.
  const Grip grip = *held;
  State().grips.erase(State().grips.begin() + (held - State().grips.data()));
  // Decided before Released, which might change what lies under the pointer.
  const bool isClick = mayClick && IsClick(grip);
  if (grip.pressed) grip.pressed->Released(grip.move);
  if (grip.pressed && isClick) {
    const Vector2 place = grip.move.place;
    State().lastClick = {grip.pressed, place, place, Clock::Unscaled(), Clock::FrameNumber()};
    grip.pressed->Clicked();
  }
  if (grip.dragged && grip.move.isDragging) grip.dragged->DragEnded(grip.move);
  // A missed tap is replayed as a whole press and release on the control. This goes one level deep
  // at the most: the replayed press either hits the control, and so notes no miss, or is swallowed
  // as the rest of a double click.
  if (!mayClick || !IsMissedTap(grip)) return;
  Press(finger, grip.missed->place);
  Release(finger, true);
  // The next tap is compared with where the finger really was; hit keeps the point on the control.
  State().lastClick.place = grip.move.place;
}

// Who clicks twice doesn't mean what the first click has brought up there, however long that took to draw.
static bool IsRestOfDoubleClick(const Grip& grip) {
  constexpr double MostSeconds = 0.25;
  constexpr int SlowFrames = 2;
  constexpr float Pixels = 30, OfFinger = 4;  // millimetres: less than from one key to the next
  const float spread = grip.move.finger == PointerMove::Mouse ? Pixels : Millimetres(OfFinger);
  LastClick& last = State().lastClick;
  const double now = Clock::Unscaled();
  const std::int64_t frame = Clock::FrameNumber();
  // Frames count besides seconds: if the click came in frame 100 and the next frame took a whole
  // second, a press in frame 102 is still soon.
  const bool isSoon = now - last.time < MostSeconds || frame - last.frame <= SlowFrames;
  if (!isSoon || Length(grip.move.place - last.place) > spread) return false;
  last.time = now;  // who clicks three times doesn't either
  last.frame = frame;
  // Swallows the press only if it hits something else and the clicked control is gone from its
  // place. Quick clicks on two neighbours that both stay are let through.
  return grip.pressed != last.on && !IsAt(last.on, last.hit);
}

static void Press(int finger, Vector2 place) {
  // Keeps to one grip per pointer, should a second press come without a release between.
  Release(finger, false);
  const Panel* under = UnderPoint(place);
  Grip grip{{finger, place, {}, place},
            under != nullptr,
            NearestListener(under),
            ListenerAbove(under, [](PointerListener& one) { return one.Drags() != Dragging::Never; })};
  if (finger != PointerMove::Mouse && !grip.pressed) grip.missed = ControlBeside(place);
  // A swallowed press is still recorded, so that IsOverInterface answers for it, but without
  // listeners: nobody hears of its moves or its release.
  if (IsRestOfDoubleClick(grip)) return State().grips.push_back({grip.move, grip.beganOnInterface});
  State().grips.push_back(grip);
  KeyboardFocus::PointerPressed(grip.pressed);
  if (grip.pressed) grip.pressed->Pressed(grip.move);
}

static void TakeMouse(const InputEvent& event) {
  // The place is kept up event by event, so a button pressed between two moves acts where the
  // mouse was then, not where it ended the frame.
  if (event.kind == InputEvent::MouseMove) Move(PointerMove::Mouse, State().mouse = event.place);
  if (event.kind == InputEvent::KeyDown && event.key == Key::Mouse0) Press(PointerMove::Mouse, State().mouse);
  if (event.kind == InputEvent::KeyUp && event.key == Key::Mouse0) Release(PointerMove::Mouse, true);
  if (event.kind == InputEvent::MouseWheel)
    ListenerAbove(UnderPoint(State().mouse),
                  [&](PointerListener& one) { return one.Scrolled(event.moved.y); });
}

static void TakeFinger(const InputEvent& event) {
  if (event.kind == InputEvent::FingerDown) Press(event.finger, event.place);
  if (event.kind == InputEvent::FingerMove) Move(event.finger, event.place);
  if (event.kind != InputEvent::FingerUp) return;
  // A finger may lift elsewhere than its last move said. Moving first lets the drag end at the
  // right place; an unchanged place would only send an empty step.
  if (const Grip* grip = GripOf(event.finger); grip && grip->move.place != event.place)
    Move(event.finger, event.place);
  Release(event.finger, true);
}

static void Hover() {
  // A mouse at exactly zero counts as not being there.
  const bool isThere = !Input::Cursor().isLocked && State().mouse != Vector2{};
  const Panel* under = isThere ? UnderPoint(State().mouse) : nullptr;
  State().isMouseOverInterface = under != nullptr;
  PointerListener* now = NearestListener(under);
  if (now == State().hovered) return;
  if (State().hovered) State().hovered->Hovered(false);
  // Stored before the new one is told, and compared above, so each change is reported once.
  State().hovered = now;
  if (now) now->Hovered(true);
}

// A window that loses the pointer never hears of its release.
static void DropLostGrips() {
  // Backwards, because Release erases the grip at i and moves those behind it.
  for (size_t i = State().grips.size(); i-- > 0;) {
    const int finger = State().grips[i].move.finger;
    const bool isHeld = finger == PointerMove::Mouse
                            ? Input::IsDown(Key::Mouse0) && !Input::Cursor().isLocked
                            : std::ranges::count(Input::Touches(), finger, &Touch::finger) > 0;
    if (!isHeld) Release(finger, false);
  }
}

// While the cursor is locked, mouse events are skipped but fingers still count. Hover comes last,
// so that it sees what the clicks have changed.
void Pointers::Dispatch() {
  for (const InputEvent& event : Input::Events()) {
    if (!Input::Cursor().isLocked) TakeMouse(event);
    TakeFinger(event);
  }
  State().mouse = Input::Mouse();
  DropLostGrips();
  Hover();
}

// A held pointer answers by where it began: a drag that starts beside the interface and crosses a
// panel stays outside it. A finger that isn't held is never over it.
bool Pointers::IsOverInterface(int finger) {
  if (const Grip* grip = GripOf(finger)) return grip->beganOnInterface;
  return finger == PointerMove::Mouse && State().isMouseOverInterface;
}
