/*
 * Shows and sounds the flight of a winged robot. Preparation collects flames, trails, sounds and,
 * for wings that beat, a chain of joints with their rest rotations; each frame then sets all of
 * these from the player's flight, input and speed. Being seen and being heard are separate
 * conditions, so the sounds go on for a robot out of view.
 */
#include "running_gear/wings.h"

#include "base/clock.h"
#include "base/easing.h"
#include "camera/car_smooth_follow.h"
#include "objects/component_entry.h"
#include "picture/particles.h"
#include "picture/ribbons.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "sound/sound_source.h"

COMPONENT(Wings);

namespace {
constexpr float LeastThrust = 0.05f, LoopFadeIn = 0.5f, LoopFadeOut = 0.3f;  // seconds
constexpr float SpeedOfSolidTrail = 80, ThickestTrail = 0.5f;
constexpr float FlybyPause = 2, FlybySpeed = 10, FlybyDifference = 20;
constexpr float TipLag = 1.1f;  // radians

TrailRibbon& AddVapour(SceneObject& tip) {
  return tip.Add<TrailRibbon>([](TrailRibbon& trail) {
    trail.width = 0.1f;
    trail.widths = Curve({{0, 0.3f}, {0.15f, 1}, {1, 2.5f}});
    trail.core = 0;
    trail.seconds = 0.6f;
    trail.leastStep = 1;
    trail.colors = Gradient({{0, Color{0.5f, 0.55f, 0.6f, 0.8f}}, {1, Color{0.5f, 0.55f, 0.6f, 0}}});
    trail.isEmitting = false;
  });
}
}  // namespace

// A nozzle may be missing, but both trail anchors must exist. The trail has to be in the list
// before TakeWing, which hangs the last one on the wing's end.
void Wings::Prepare() {
  for (int side = 0; side < 2; side++) {
    if (SceneObject* nozzle = Shape().Node(Text("exhaust_", side)))
      flames.push_back(AddParticles(*nozzle, exhaust));
    wingTrails.push_back(AddVapour(*Shape().Node(Text("trail_", side))));
    if (beatAngle != 0) TakeWing(side);
  }
  startSound = AddSound(thrusterStartSound);
  loopSound = AddSound(thrusterLoopSound);
  loopSound->volume = 0;
  flybySound = AddSound("flyby_wings");
  flybySound->minDistance = flybyDistance;
}

// Wing, tip and trail become a chain.
void Wings::TakeWing(int side) {
  Visual& airframe = *Shape().Node("airframe")->Parent()->Find<Visual>();
  SceneObject* carrier = &airframe.Object();
  // The first piece found gets no lag and each later one 1.1 radians, because the exchange hands
  // out the old value. The carrier moves along in the same way, so every piece hangs on the one
  // before.
  for (float lag = 0; const char* anchor : {"wing_", "tip_"})
    for (Visual* piece : PiecesOn(airframe, Text(anchor, side))) {
      SceneObject& object = piece->Object();
      object.AttachTo(*std::exchange(carrier, &object));
      // The rest rotation is read after attaching, as it has to be relative to the new parent.
      joints.push_back({object, object.local.rotation, side ? 1.f : -1.f, std::exchange(lag, TipLag)});
    }
  wingTrails.back()->Object().AttachTo(*carrier);
}

void Wings::Animate(const GearFrame& frame) {
  const Player& player = frame.player;
  const bool flies = player.flying && player.IsAlive();
  const bool thrusts = flies && Length(player.carController->RawInput()) > LeastThrust;
  for (Particles* flame : flames) {
    flame->isOwn = player.isMine;
    KeepPlaying(*flame, thrusts && frame.isSeen);
  }
  for (TrailRibbon* trail : wingTrails) {
    trail->isEmitting = flies && frame.isSeen;
    // Opacity grows with speed up to its cap: 0.25 at 20, and 0.5 from 40 on.
    trail->tint.a = std::min(Length(frame.velocity) / SpeedOfSolidTrail, ThickestTrail);
  }
  if (frame.isSeen) Beat(frame, thrusts);
  // Called even when nothing is heard, so that the thrust timer resets and the loop fades out.
  SoundThruster(frame, thrusts && frame.isHeard);
  if (Clock::Since(timeLastDidFlyby) > FlybyPause && PassesListener(frame)) {
    timeLastDidFlyby = Clock::Now();
    flybySound->Play();
  }
}

void Wings::Beat(const GearFrame& frame, bool thrusts) {
  // Effort sets both the pace and the width of the beat, and glides between its three targets.
  effort = Damp(effort, thrusts ? 1 : frame.player.flying ? 0.5f : 0.2f, 3, frame.seconds);
  // The phase is summed up step by step, so a change of effort alters the pace without a jump. It
  // wraps at a full turn, where the sine repeats.
  beatPhase = std::fmod(beatPhase + 10 * effort * frame.seconds, 360 / DegreesPerRadian);
  for (const Joint& joint : joints)
    joint.object->local.rotation =
        joint.rest * About(Forward, joint.side * beatAngle * effort * std::sin(beatPhase - joint.lag));
}

void Wings::SoundThruster(const GearFrame& frame, bool thrusts) {
  frame.Spread(*startSound);
  frame.Spread(*loopSound);
  if (!thrusts) startSound->Stop();
  // A time of zero marks the first frame of thrust, so this test must come before the timer
  // advances.
  if (thrusts && timeWithThruster == 0) startSound->Play();
  timeWithThruster = thrusts ? timeWithThruster + frame.seconds : 0;

  const bool roars = timeWithThruster > timeWithThrusterBeforeGoesToLoopSound;
  loopSound->volume = Toward(loopSound->volume, roars, frame.seconds / (roars ? LoopFadeIn : LoopFadeOut));
  // The loop plays on after the thrust ends, until its volume has faded to zero.
  KeepPlaying(*loopSound, frame.isHeard && loopSound->volume > 0);
}

bool Wings::PassesListener(const GearFrame& frame) const {
  const Player& player = frame.player;
  const Player* listener = Player::LocalPlayer;
  if (!frame.isHeard || frame.distance >= flybyDistance || !listener || player.isMine || !player.flying)
    return false;
  if (CarSmoothFollow::Instance && CarSmoothFollow::Instance->killerPlayer == &player) return false;
  // What counts is the difference of the velocities: flying at 30 beside a listener who does 25
  // the same way is silent, while meeting head-on gives 55. A dead listener counts as standing
  // still.
  const Vector3 listenerVelocity = listener->IsAlive() ? listener->Velocity() : Vector3{};
  return Length(frame.velocity) > FlybySpeed && Distance(frame.velocity, listenerVelocity) > FlybyDifference;
}
