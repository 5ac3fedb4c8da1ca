/*
 * Works out a walker's feet from frame to frame. Walk first brings the soles of standing feet up
 * to date from their places in the world, then advances one cycle for them all, in which a foot
 * lands when its own count wraps past 1 and is due to lift beyond the duty. Soles and homes are in
 * the walker's space and planted poses in the world's, so a standing foot moves back under an
 * advancing body. Hang needs no ground, and Walk plants the feet anew after it.
 */
#include "running_gear/gait.h"

#include <numbers>

#include "base/easing.h"

namespace {
constexpr float Pi = std::numbers::pi_v<float>;
constexpr float WalkingDuty = 0.55f, FullRun = 14, Standstill = 0.2f;
constexpr float EaseDistance = 0.15f, EaseAngle = 15;
constexpr float Overstretched = 0.6f;  // of the longest stance, from home
constexpr float LostAfter = 4;         // the same
constexpr float ToeAngle = 35, HangRate = 10;

float Fraction(float value) {
  return value - std::floor(value);
}

Vector3 Level(Vector3 place) {
  return {place.x, 0, place.z};
}
}  // namespace

void Gait::SetPace(const Pace& pace) {
  haste = ShareOf(pace.run, 0, FullRun);
  cadence = Blend(style.slowCadence, style.fastCadence, std::sqrt(ShareOf(pace.tempo, 0, FullRun)));
  // A stance ends sooner once the body would pass farther than longestStance over the foot: with
  // 1.7 m at 14 m/s and 2.5 cycles a second it lasts 1.7 * 2.5 / 14, about 0.3 of a cycle. The
  // lower limit on speed keeps the divisor from zero.
  duty = std::min(WalkingDuty, style.longestStance * cadence / std::max(Length(pace.velocity), Standstill));
}

bool Gait::IsAtEase(const Foot& foot) const {
  const float twist = Angle(Level(foot.sole.rotation * Forward), Forward);
  return foot.stands && Length(Level(foot.sole.position - foot.home)) < EaseDistance && twist < EaseAngle;
}

void Gait::Plant(Foot& foot, const Pose& walker, Vector3 place, const GroundFinder& findGround) const {
  const Vector3 onFloor = walker * Level(place);
  const std::optional<Footing> found = findGround(onFloor);
  const Footing ground = found.value_or(Footing{onFloor, Up});
  foot.hasFooting = found.has_value();
  foot.planted = {ground.point, Along(OnPlane(walker.rotation * Forward, ground.normal), ground.normal)};
  foot.stands = true;
}

// It sinks with the walker, or it would stay in the air for as long as that stands still.
void Gait::SeekFooting(Foot& foot, const Pose& walker, const GroundFinder& findGround) const {
  const Vector3 onFloor = walker * Level(Inverse(walker) * foot.planted.position);
  const std::optional<Footing> found = findGround(onFloor);
  foot.planted.position = found ? found->point : onFloor;
  foot.hasFooting = found.has_value();
}

void Gait::Swing(Foot& foot, float share, Vector3 goal, float groundHeight) const {
  const float eased = Gently(share), arc = std::sin(Pi * share);
  // A runner's foot trails on behind before it comes forward, and reaches out before it comes down.
  const float follow = eased - 0.2f * haste * std::sin(2 * Pi * share);
  foot.groundHeight = Blend(foot.liftedAt.position.y, groundHeight, eased);
  foot.sole.position = Blend(foot.liftedAt.position, goal, follow);
  // Since arc is 1 halfway, the foot is by then lifted to the full height of the ground now under
  // it, however far the slower blend in groundHeight has come.
  foot.sole.position.y = std::max(foot.groundHeight, Blend(foot.groundHeight, groundHeight, arc)) +
                         arc * style.stepHeight * Blend(0.45f, 1, haste);
  const float forwards = Clamp((goal.z - foot.liftedAt.position.z) / style.longestStance, -1, 1);
  const float toe = ToeAngle * forwards * arc * (1.3f - 2 * share);
  foot.sole.rotation = Blend(foot.liftedAt.rotation, Rotation(), eased) * About(Right, toe);
}

void Gait::Walk(const Pose& walker, const Pace& pace, float seconds, const GroundFinder& findGround) {
  const Pose back = Inverse(walker);
  SetPace(pace);
  for (Foot& foot : feet) {
    const bool isLost =
        foot.stands && Distance(back * foot.planted.position, foot.home) > LostAfter * style.longestStance;
    // After Hang or Forget the old planted place is stale and may look lost too, so the foot goes
    // to its home only while isPlanted holds, and otherwise under where its sole is.
    if (!isPlanted || isLost)
      Plant(foot, walker, isLost && isPlanted ? foot.home : foot.sole.position, findGround);
    if (foot.stands && !foot.hasFooting) SeekFooting(foot, walker, findGround);
    if (foot.stands) foot.sole = back * foot.planted;
  }
  isPlanted = true;

  const bool stands = Length(pace.velocity) < Standstill;
  const bool rests = stands && std::ranges::all_of(feet, [&](const Foot& foot) { return IsAtEase(foot); });
  // At rest the cycle waits where the first foot is about to lift.
  const float before = std::exchange(phase, rests ? WalkingDuty : Fraction(phase + cadence * seconds));
  for (Foot& foot : feet) {
    const float now = Fraction(phase + foot.offset);
    const Vector3 goal = foot.home + pace.velocity * (duty / cadence / 2);
    // A count lower than in the last frame has wrapped, which is a landing. A frame as long as a
    // whole cycle could hide the wrap, so it counts as one as well.
    foot.hasLanded = !foot.stands && (now < Fraction(before + foot.offset) || cadence * seconds >= 1);
    if (foot.hasLanded) {
      // The body has already moved on since the foot was due. At 4 m/s, 2 cycles a second and a
      // duty of 0.55 the goal is 0.55 m ahead of home, and a foot that lands at 0.1 is planted
      // 0.35 m ahead.
      Plant(foot, walker, goal - pace.velocity * (std::min(now, duty) / cadence), findGround);
      foot.sole = back * foot.planted;
    } else if (foot.stands) {
      const bool isStretched =
          Length(Level(foot.sole.position - foot.home)) > Overstretched * style.longestStance;
      const bool isDue = now > duty && !(stands && IsAtEase(foot)) && now < (1 + WalkingDuty) / 2;
      if (isDue || isStretched) {
        foot.stands = false;
        foot.liftedAt = foot.sole;
        // The swing runs from here to the wrap, so a foot that lifts early or late still comes
        // down on time.
        foot.liftPhase = now;
      }
    } else {
      const std::optional<Footing> ground = findGround(walker * Level(foot.sole.position));
      Swing(foot, ShareOf(now, foot.liftPhase, 1), goal, ground ? (back * ground->point).y : 0);
    }
    if (foot.stands) foot.groundHeight = foot.sole.position.y;
  }
}

// Stretched from the push on the way up, drawn in at the top, reaching for the ground on the way down.
void Gait::Hang(float climb, float seconds) {
  // Up to 2 m/s, rising or falling, the feet are fully drawn in, and from 12 fully stretched; 7
  // gives a half.
  const float tuck = 1 - ShareOf(std::fabs(climb), 2, 12);
  for (Foot& foot : feet) {
    const float scissor = foot.offset < 0.5f ? 0.2f : -0.2f;
    const Vector3 place =
        Scale(foot.home, {0.85f, 1, 0.85f}) + Vector3{0, Blend(-0.1f, style.stepHeight, tuck), scissor};
    foot.sole.position = Damp(foot.sole.position, place, HangRate, seconds);
    foot.sole.rotation = Damp(foot.sole.rotation, About(Right, ToeAngle / 2), HangRate, seconds);
    foot.stands = foot.hasLanded = false;
    foot.groundHeight = 0;
  }
  isPlanted = false;
}
