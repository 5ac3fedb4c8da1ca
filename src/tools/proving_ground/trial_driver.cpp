/*
 * Gives the car its controls in each frame, from the keys once a person has touched them and from
 * the path until then. FindWay renews the path on a timer of its own, and FollowWay steers along
 * whatever path was found last.
 */
#include "proving_ground/trial_driver.h"

#include "base/clock.h"
#include "base/easing.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"

COMPONENT(TrialDriver);

static TrialControls ControlsFromKeys() {
  const auto held = [](Key one, Key other) { return Input::IsDown(one) || Input::IsDown(other) ? 1.f : 0.f; };
  return {held(Key::W, Key::UpArrow) - held(Key::S, Key::DownArrow),
          held(Key::D, Key::RightArrow) - held(Key::A, Key::LeftArrow), Input::IsDown(Key::Space)};
}

void TrialDriver::Created() {
  car = Object().Find<TrialCar>();
  lastMovedAt = Clock::Now();
  // Put off, so that whoever places the car can still set its stops; FindWay gives up for good if
  // it finds none.
  After(0, &TrialDriver::FindWay);
}

void TrialDriver::Update() {
  const TrialControls keys = listensToKeys ? ControlsFromKeys() : TrialControls{};
  // Stays set once any key was used, so letting go of the keys doesn't hand the car back.
  isTakenOver |= keys.throttle != 0 || keys.steering != 0 || keys.isBraking;
  car->controls = isTakenOver ? keys : FollowWay();
}

// Calls itself again every quarter of a second, which brings the path back to a car that was
// pushed off it, and ends when a person takes over.
void TrialDriver::FindWay() {
  constexpr float Arrived = 14, SearchRadius = 15, Again = 0.25f;
  if (isTakenOver || stops.empty()) return;
  const Vector3 place = Object().Position();
  // The count runs on and the remainder wraps it: with 4 stops, 5 reached means the stop at index
  // 1.
  const auto stop = [this] { return stops[stopsReached % stops.size()]; };
  if (Distance(place, stop()) < Arrived) stopsReached++;
  path = Paths::Find(Paths::Nearest(place, SearchRadius).value_or(place), stop());
  // The search starts at the car's own place, so the first corner is no goal.
  nextCorner = 1;
  After(Again, &TrialDriver::FindWay);
}

// On another car. Slow ones push on, or two that face each other would wait for ever.
bool TrialDriver::IsClosingIn() const {
  constexpr float PushingSpeed = 7, Width = 0.6f, Gap = 4, GapSeconds = 0.3f;
  const float speed = car->Speed();
  // Looks further ahead the faster it goes: at 16 it is 4 + 4.8 = 8.8. Its own body is skipped, or
  // the cast could hit the car itself.
  return speed > PushingSpeed &&
         CastSphere({Object().ToWorld(Up), Object().Ahead()}, Width, Gap + speed * GapSeconds,
                    {.layers = 1u << Object().layer, .skippedBody = Object().Find<RigidBody>()});
}

TrialControls TrialDriver::FollowWay() {
  constexpr float CornerRadius = 3, FullLockAt = 25, SharpBend = 35, BendSpeed = 9;
  constexpr float StuckSpeed = 1.5f, StuckSeconds = 1.2f, ReversingSeconds = 0.9f;
  if (nextCorner >= path.corners.size()) return {};
  const Vector3 toCorner = OnPlane(path.corners[nextCorner] - Object().Position(), Up);
  if (Length(toCorner) < CornerRadius && nextCorner + 1 < path.corners.size()) nextCorner++;
  const float bend = SignedAngle(OnPlane(Object().Ahead(), Up), toCorner, Up);
  // A bend of 10 degrees gives 0.4 of the lock, and 25 or more all of it.
  const float steering = Clamp(bend / FullLockAt, -1, 1), now = Clock::Now();

  // Reversing counts as moving, so afterwards the car has the full StuckSeconds to get going
  // before it backs out again.
  if (std::fabs(car->Speed()) > StuckSpeed || now < reversesUntil) lastMovedAt = now;
  if (now - lastMovedAt > StuckSeconds) reversesUntil = now + ReversingSeconds;
  // Backwards the wheels turn the other way, which swings the nose towards the corner.
  if (now < reversesUntil) return {-1, -std::copysign(1.f, bend)};
  const bool coasts = car->Speed() > cruisingSpeed || IsClosingIn();
  // Sharp bends brake only above BendSpeed, so a slow car can still drive round them.
  return {coasts ? 0.f : 1.f, steering, std::fabs(bend) > SharpBend && car->Speed() > BendSpeed};
}
