#include "device/input_script.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/files.h"
#include "base/log.h"
#include "objects/game.h"
#include "objects/per_game.h"
#include "picture/display.h"

static const bool inputIsEntered = StartOption::Enter(
    {"--input", "FILE", "plays keys, mouse and touches from a script: see device/input_script.h"});

namespace {
constexpr float Moment = 0.05f, MovesPerSecond = 60, LongestGesture = 3600;

struct ScriptedEvents {
  std::multimap<double, InputEvent> bySecond;
};

class ScriptReader {
 public:
  ScriptedEvents events;

  bool Understands(std::string_view line) {
    rest = line;
    if (Trimmed(rest).empty() || Trimmed(rest).starts_with('#')) return true;
    start = Clock::Unscaled() + Number();
    const std::string_view verb = Word();
    if (verb == "down")
      Add(0, {InputEvent::KeyDown, KeyNamed(), mouse});
    else if (verb == "up")
      Add(0, {InputEvent::KeyUp, KeyNamed(), mouse});
    else if (verb == "press")
      Press();
    else if (verb == "move")
      MoveMouse(0, Place());
    else if (verb == "click")
      Click();
    else if (verb == "drag")
      Drag();
    else if (verb == "look")
      Look();
    else if (verb == "wheel")
      Add(0, {.kind = InputEvent::MouseWheel, .moved = {0, Number()}});
    else if (verb == "type")
      Add(0, {.kind = InputEvent::Typed, .text = std::string(Trimmed(std::exchange(rest, "")))});
    else if (verb == "tap")
      Tap();
    else if (verb == "tilt")
      TiltDevice();
    else if (verb == "touch")
      PutFinger();
    else if (verb == "lift")
      LiftFinger();
    else
      return false;
    return isSound && IsAtEnd();
  }

 private:
  std::string_view rest;
  bool isSound = true;
  double start = 0;
  Vector2 mouse;
  std::map<int, Vector2> fingers;

  bool IsAtEnd() const { return Trimmed(rest).empty() || Trimmed(rest).starts_with('#'); }
  std::string_view Word() {
    rest = Trimmed(rest);
    const std::string_view word = rest.substr(0, rest.find_first_of(" \t"));
    rest.remove_prefix(word.size());
    return word;
  }
  template <class T>
  T Needed(std::optional<T> value) {
    isSound = isSound && value.has_value();
    return value.value_or(T());
  }
  float Number() { return Needed(NumberIn<float>(Word())); }
  float Seconds() { return IsAtEnd() ? Moment : Clamp(Number(), 0, LongestGesture); }
  int Finger() { return Needed(NumberIn<int>(Word())); }
  Key KeyNamed() { return Needed(EnumeratorOf<Key>(Word())); }
  Vector2 Place() { return {Number(), Display::Size().y - Number()}; }

  void Add(float after, InputEvent event) { events.bySecond.emplace(start + after, std::move(event)); }
  void Hold(Key key, Vector2 from, float seconds) {
    Add(0, {InputEvent::KeyDown, key, from});
    Add(seconds, {InputEvent::KeyUp, key, mouse});
  }
  void MoveMouse(float after, Vector2 place, Vector2 moved = {}) {
    mouse = place;
    Add(after, {.kind = InputEvent::MouseMove, .place = place, .moved = moved});
  }
  void Glide(Vector2 to, Vector2 moved, float seconds) {
    const Vector2 from = mouse;
    const float steps = std::max(1.f, Round(seconds * MovesPerSecond));
    for (float step = 1; step <= steps; step++)
      MoveMouse(seconds * (step / steps), from + (to - from) * (step / steps), moved * (1 / steps));
  }

  void Press() {
    const Key key = KeyNamed();
    Hold(key, mouse, Seconds());
  }
  void Click() {
    MoveMouse(0, Place());
    Hold(Key::Mouse0, mouse, Moment);
  }
  void Drag() {
    const Vector2 from = Place(), to = Place();
    const float seconds = std::max(Moment, Seconds());
    MoveMouse(0, from);
    Glide(to, to - from, seconds);
    Hold(Key::Mouse0, from, seconds);
  }
  void Look() {
    const Vector2 moved{Number(), Number()};
    Glide(mouse, moved, Seconds());
  }
  void Tap() {
    const Vector2 place = Place();
    Add(0, {.kind = InputEvent::FingerDown, .place = place});
    Add(Moment, {.kind = InputEvent::FingerUp, .place = place});
  }
  void TiltDevice() {
    Add(0, {.kind = InputEvent::Tilt, .tiltRate = {Number(), Number(), Number()}});
    Add(Seconds(), {.kind = InputEvent::Tilt});
  }
  void PutFinger() {
    const int finger = Finger();
    const auto [entry, isNew] = fingers.insert_or_assign(finger, Place());
    Add(0, {.kind = isNew ? InputEvent::FingerDown : InputEvent::FingerMove,
            .place = entry->second,
            .finger = finger});
  }
  void LiftFinger() {
    const auto lifted = fingers.extract(Finger());
    if (lifted)
      Add(0, {.kind = InputEvent::FingerUp, .place = lifted.mapped(), .finger = lifted.key()});
    else
      isSound = false;
  }
};
}  // namespace

bool InputScript::Play(std::string_view text) {
  ScriptReader reader;
  int number = 0;
  for (const std::string& line : Split(text, "\n")) {
    number++;
    if (reader.Understands(line)) continue;
    Log::Error("can't understand line ", number, " of the input script: ", line);
    return false;
  }
  PerGame<ScriptedEvents>() = std::move(reader.events);
  return true;
}

bool InputScript::PlayStartOption() {
  const std::optional<std::string> file = Game::Options().Last("--input");
  if (!file) return true;
  const std::optional<std::string> text = ReadFile(*file);
  if (!text) Log::Error("can't read the input script ", *file);
  return text && Play(*text);
}

void InputScript::FeedDue() {
  auto& events = PerGame<ScriptedEvents>().bySecond;
  for (; !events.empty() && events.begin()->first <= Clock::Unscaled(); events.erase(events.begin()))
    Input::Feed({events.begin()->second});
}
