/*
 * Lays treads around a loop between front and rear wheels and rattles with their speed. Prepare
 * sorts the shape's pieces into belts and rollers and makes the treads, which stay hidden until
 * Animate finds the robot near. Run then tilts each belt to its wheels' hubs, moves its offset on
 * and places each tread by TrackLoop::At. Wheel speeds come from the running gear, which turns the
 * wheels before it animates.
 */
#include "running_gear/tank_tracks.h"

#include <numbers>

#include "base/arithmetic.h"
#include "base/easing.h"
#include "motion/legs.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "running_gear/movement_part.h"
#include "running_gear/wheel.h"
#include "sound/sound_source.h"

COMPONENT(TankTracks);

namespace {
constexpr float TreadsRunWithin = 45;  // each tread is a draw of its own
constexpr float RattlesFrom = 0.5f, LoudestAt = 12, HighestAt = 28, RattleVolume = 0.7f;
}  // namespace

float TrackLoop::Length() const {
  return 2 * (wheelBase + std::numbers::pi_v<float> * radius);
}

Pose TrackLoop::At(float way) const {
  const float half = Length() / 2, halves = std::floor(way / half);
  way -= halves * half;
  const Rotation bend = About(Right, std::max(way - wheelBase, 0.f) / radius * DegreesPerRadian);
  const Pose onTop{Forward * (std::min(way, wheelBase) - wheelBase / 2) + bend * Up * radius, bend};
  return Pose{{}, About(Right, std::fmod(halves, 2.f) * 180)} * onTop;
}

void TankTracks::Prepare() {
  rattle = AddSound("tracks");
  stillTreads = PiecesOn(Shape(), "treads").at(0)->Object();
  const std::vector<Ref<Wheel>>& wheels = Object().FindAbove<Player>()->movementPart->wheels;
  for (int side = 0; side < std::ssize(belts); side++) {
    Belt& belt = belts[side];
    const std::string anchor = Text("belt_", side);
    belt.object = Shape().Node(anchor);
    belt.object->local.rotation = {};
    // They turn as the front wheel does, though they tilt with the belt.
    SceneObject& rollers = belt.object->AddChild("rollers");
    // Rollers hang on the belt but take their rotation from the wheel's edge, which spins.
    if (side < std::ssize(wheels)) rollers.Add<MapToBone>().otherBone = wheels[side]->edge;
    for (Visual* piece : PiecesOn(Shape(), anchor))
      piece->Object().AttachTo(piece->shape->name.ends_with("_wheel") ? rollers : *belt.object);
    belt.treads = belt.object->AddChild("treads");
    belt.treads->SetActive(false);
    for (int i = 0; i < treadCount; i++)
      Visual::Place(treadPrefab, *belt.treads).SetEnabled(Shape().IsEnabled());
  }
}

void TankTracks::Animate(const GearFrame& frame) {
  const std::vector<Ref<Wheel>>& wheels = frame.player.movementPart->wheels;
  float speed = std::fabs(Dot(frame.velocity, Object().Ahead()));
  if (frame.isSeen && wheels.size() >= 4) {  // the catalogue comes from the backend
    const bool isNear = frame.apparentDistance < TreadsRunWithin;
    stillTreads->SetActive(!isNear);
    for (int side = 0; side < 2; side++) {
      belts[side].treads->SetActive(isNear);
      const Wheel* middle = wheels.size() >= 6 ? wheels[side + 4].Get() : nullptr;
      Run(belts[side], *wheels[side], *wheels[side + 2], middle, frame.seconds);
    }
    // The wheels' own speeds let a robot rattle that turns on the spot, though its velocity is
    // near 0. Unseen wheels may not have been turned, so the velocity has to do for them.
    speed = std::max(std::fabs(wheels[0]->Speed()), std::fabs(wheels[1]->Speed()));
  }
  rattle->volume = RattleVolume * ShareOf(speed, 0, LoudestAt);
  // At 14 m/s, half of HighestAt, the factor is 1.05.
  rattle->pitch = pitch * Blend(0.7f, 1.4f, ShareOf(speed, 0, HighestAt));
  frame.Spread(*rattle);
  KeepPlaying(*rattle, frame.isHeard && speed > RattlesFrom);
}

// The belt runs straight from the middle wheel to both ends, wherever its spring has pushed it.
static Pose OverMiddleWheel(const Pose& tread, Vector3 hub, float wheelBase) {
  // `hub` is the middle wheel's place in the belt's frame. The share is 1 above it, 0 at the
  // belt's end and negative on the half circle, which stays as it is. With a wheelBase of 4 and a
  // hub 0.1 up at z = 0, a tread at z = 1 is lifted by 0.05. A hub at zero changes nothing.
  const float end = std::copysign(wheelBase / 2, tread.position.z - hub.z), reach = end - hub.z;
  const float share = Ratio(end - tread.position.z, reach);
  if (share <= 0) return tread;
  const Rotation slope = About(Right, std::atan2(hub.y, std::fabs(reach)) * SignOf(reach) * DegreesPerRadian);
  return {tread.position + Up * (hub.y * share), slope * tread.rotation};
}

void TankTracks::Run(Belt& belt, const Wheel& front, const Wheel& rear, const Wheel* middle, float seconds) {
  // Comes before the return, since pieces on the belt tilt even while its treads are hidden.
  belt.object->local = {(front.Hub() + rear.Hub()) / 2, Along(front.Hub() - rear.Hub())};
  if (!belt.treads->IsActive()) return;

  const TrackLoop loop{Distance(front.Hub(), rear.Hub()), front.Radius()};
  const float speed = (front.Speed() + rear.Speed()) / 2, spacing = loop.Length() / treadCount;
  // Moving by over half a tread from one frame to the next, they would seem to run backwards.
  const float way = Clamp(speed * seconds, -0.4f * spacing, 0.4f * spacing);
  belt.offsetDistanceAlongTrack = std::fmod(belt.offsetDistanceAlongTrack + way, loop.Length());
  const Pose& line = belt.object->local;
  const Vector3 hub = middle ? Inverse(line.rotation) * (middle->Hub() - line.position) : Vector3{};
  for (int i = 0; const auto& tread : belt.treads->Children())
    tread->local =
        OverMiddleWheel(loop.At(belt.offsetDistanceAlongTrack + spacing * i++), hub, loop.wheelBase);
}
