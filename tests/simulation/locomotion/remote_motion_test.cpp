/*
 * Measures how well a remote machine's picture of a robot matches the robot itself when motion
 * packets are delayed, jittered and lost. Each physics step feeds a MotionSender, each frame may
 * post a packet onto a simulated line, and packets that are due go to a RemoteMotion, whose
 * predicted pose is then compared with the truth. The first tests drive a car by plain arithmetic
 * or take robots from a match of bots or a test drive. The later ones hand packets straight to
 * RemoteMotion or Predict, without a line between. Within a frame the steps must come before the
 * line is asked, or the sender has nothing fresh to send.
 */
#include "locomotion/remote_motion.h"

#include <doctest/doctest.h>

#include "base/clock.h"
#include "base/random.h"
#include "input/pilot.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "room/players.h"
#include "support/bot_match.h"
#include "support/physics_yard.h"
#include "support/test_drive.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
// A step is longer than a frame, so about one frame in 13 has no physics step, and the shown
// motion must be smooth there too.
constexpr float Step = 0.018f, FrameTime = 1 / 60.f, WallAt = 100, HalfLength = 1.7f;

struct Car {
  Vector3 place;
  float speed = 0, yaw = 0, turnRate = 0;
};
using Driver = void (*)(Car& car, float time);

struct Errors {
  std::vector<float> distances, speedChanges;
  float farthestZ = 0;
};

// Sorts its own copy and cuts the index down to a whole number: of 11 values a share of 0.5 picks
// index 5, and a share of 1 the greatest. The values must not be empty, as size() - 1 would wrap
// round.
float Percentile(std::vector<float> values, float share) {
  std::ranges::sort(values);
  return values[size_t(share * float(values.size() - 1))];
}

// From a robot's owner to another machine's picture of it.
struct MotionLine {
  float delay, jitter, loss;
  Random chance{1};
  MotionSender sender;
  RemoteMotion remote;
  std::multimap<double, MotionPacket> underWay;
  double nextSend = 0;

  // Delivery goes by arrival time, so a packet with little jitter can overtake an earlier one. The
  // logarithm gives jitter a long tail: with a delay of 0.15 and jitter of 0.015, a draw of 0.5
  // arrives after 0.16 s, a draw of 0.99 after 0.22 s.
  std::optional<PredictedMotion> Frame(double now, double stepped, float seconds) {
    if (now >= nextSend || sender.IsUrgent(stepped)) {
      // An urgent packet goes out between the regular ten a second and leaves their schedule as it
      // was.
      if (now >= nextSend) nextSend += 0.1;
      const MotionPacket packet = sender.Send(stepped);
      if (chance.Real() > loss) underWay.emplace(now + delay - jitter * std::log(1 - chance.Real()), packet);
    }
    while (!underWay.empty() && underWay.begin()->first <= now)
      remote.Receive(underWay.extract(underWay.begin()).mapped());
    return remote.Frame(now, seconds);
  }

  // Of a game that runs a frame for each physics step.
  std::optional<PredictedMotion> Follow(const Player& robot, float seconds) {
    // The robot's turning is kept in degrees, while the sender takes radians.
    sender.Step(robot.rigidbody->Exact(), robot.Velocity(), robot.angularVelocity / DegreesPerRadian,
                robot.flying, seconds);
    return Frame(Clock::Unscaled(), Clock::Unscaled(), seconds);
  }
};

Errors Watch(Driver drive, float seconds, int seed) {
  MotionLine line{.delay = 0.15f, .jitter = 0.015f, .loss = 0.05f, .chance = Random(seed)};
  Car car;
  Errors errors;
  Vector3 lastPlace, lastVelocity, velocity;
  double stepped = 0;
  for (double now = 0; now < seconds; now += FrameTime) {
    // Catches up with the frame's time in whole steps, and what is left over, less than one step,
    // waits for the next frame.
    for (; stepped + Step <= now; stepped += Step) {
      drive(car, float(stepped));
      car.yaw += car.turnRate * Step;
      velocity = Euler({0, car.yaw, 0}) * Forward * car.speed;
      car.place += velocity * Step;
      line.sender.Step({car.place, Euler({0, car.yaw, 0})}, velocity, Up * (car.turnRate / DegreesPerRadian),
                       false, Step);
    }
    const Vector3 shown = line.Frame(now, stepped, FrameTime).value_or(PredictedMotion{}).pose.position;
    const Vector3 shownVelocity = (shown - std::exchange(lastPlace, shown)) / FrameTime;
    const float change = Distance(shownVelocity, std::exchange(lastVelocity, shownVelocity));
    // The first two seconds don't count, while packets begin to arrive. The skip stands after the
    // exchanges, so the first counted change already has a true predecessor.
    if (now < 2) continue;
    // The true place is carried on from the last step to this frame. At 20 m/s the leftover can be
    // up to 0.36 m, more than the straight drive's whole allowance.
    errors.distances.push_back(Distance(shown, car.place + velocity * float(now - stepped)));
    errors.speedChanges.push_back(change);
    errors.farthestZ = std::max(errors.farthestZ, shown.z);
  }
  return errors;
}

// Gathers speed for six seconds, then backs off for six. Before the wall the speed drops to zero
// when the next step would bring the nose past it, that is the middle past 98.3. The test takes z
// as the way ahead, so the car must not turn.
void DriveIntoWall(Car& car, float time) {
  const bool backsOff = std::fmod(time, 12.f) > 6;
  car.speed = std::clamp(car.speed + (backsOff ? -10 : 15) * Step, -10.f, 25.f);
  if (car.speed > 0 && car.place.z + car.speed * Step > WallAt - HalfLength) car.speed = 0;
}

// How smoothly robots move from frame to frame.
struct Smoothness {
  int frames = 0, jumps = 0;
  float jolts = 0;
  // Root mean square of the jolts, so a few hard ones weigh more than many faint ones.
  float Jerk() const { return std::sqrt(jolts / float(frames)); }
};

struct Gait {
  Vector3 place, way, change;
  int framesToSkip = 0;

  // Takes differences of places from frame to frame: way is the first, change the second, jolt the
  // third. Nothing is divided by time, so the sums compare only between runs of equal frame time.
  void Lead(Vector3 newPlace, Smoothness& total) {
    constexpr float Jump = 0.5f, Respawn = 3;
    const Vector3 oldWay = std::exchange(way, newPlace - std::exchange(place, newPlace));
    const Vector3 oldChange = std::exchange(change, way - oldWay), jolt = change - oldChange;
    // A leap of 8 m stays in the differences for three frames: the jolts are 8, -16 and 8. This
    // frame and the next two are therefore left out.
    if (Length(way) > Respawn) framesToSkip = 3;
    if (framesToSkip > 0) return void(framesToSkip--);
    total.frames++;
    total.jumps += Length(change) > Jump;
    total.jolts += Dot(jolt, jolt);
  }
};

MotionPacket Rolling(Vector3 place, Vector3 velocity, double time) {
  MotionPacket packet;
  packet.pose.position = place;
  packet.velocity = velocity;
  packet.time = time;
  return packet;
}
}  // namespace

TEST_CASE("over a bad line a robot is shown near its true place, without jolts") {
  struct Drive {
    std::string name;
    Driver drive;
    float usually, atMost, speedChange;
  };
  // The bounds are the 95th percentile and the maximum of the distance, then the 99th percentile
  // of the speed change. The circle has a radius of 15 m: 20 / 15 = 1.33 radians, or 76 degrees, a
  // second.
  const Drive drives[] = {
      {"straight", [](Car& car, float) { car.speed = 20; }, 0.3f, 0.6f, 0.3f},
      {"circle", [](Car& car, float) { car.speed = 20, car.turnRate = 20 / 15.f * DegreesPerRadian; }, 0.4f,
       1.3f, 1.2f},
      {"slalom", [](Car& car, float time) { car.speed = 20, car.turnRate = 75 * std::cos(time * 2); }, 1, 4,
       1.6f},
      {"braking",
       [](Car& car, float time) {
         car.speed = std::clamp(car.speed + (std::fmod(time, 6.f) < 4 ? 12 : -22) * Step, 0.f, 28.f);
       },
       1.2f, 4, 2.4f},
      {"wall", DriveIntoWall, 0.8f, 2.5f, 2.2f}};
  for (const Drive& one : drives) {
    INFO(one.name);
    EmptyGame game;
    PlaceBlock({{0, -5, 0}}, {4000, 10, 4000});
    // The near face lies at 105 - 5 = 100, where DriveIntoWall halts the car by arithmetic; the
    // car itself never touches the block.
    if (one.drive == DriveIntoWall) PlaceBlock({{0, 0, WallAt + 5}}, {100, 20, 10});
    for (int seed = 0; seed < 3; seed++) {
      const Errors errors = Watch(one.drive, 60, seed);
      CHECK(Percentile(errors.distances, 0.95f) < one.usually);
      CHECK(Percentile(errors.distances, 1) < one.atMost);
      CHECK(Percentile(errors.speedChanges, 0.99f) < one.speedChange);
      if (one.drive == DriveIntoWall) CHECK(errors.farthestZ < WallAt - HalfLength + 0.3f);
    }
  }
}

TEST_CASE("over an ordinary line, robots in a fight are seen to move as smoothly as at home") {
  BotMatch match({.map = "NEWMARS", .gamemode = Gamemode::TeamDeathmatch, .bots = 11},
                 {.kinds = {.wheels = true, .legs = true, .rotors = true, .wings = true}});
  // Follow uses one clock for frames and steps, which holds only while each frame is one step
  // long.
  match.frameTime = Clock::StepTime();
  struct Watched {
    MotionLine line{.delay = 0.08f, .jitter = 0.01f, .loss = 0.02f};
    Gait atHome, seen;
  };
  std::map<const Player*, Watched> robots;
  Smoothness atHome, seen;
  match.beforeFrame = [&] {
    for (const Player* robot : Players::All()) {
      Watched& watched = robots[robot];
      if (!robot->IsAlive() || !robot->visible) {
        // Packets sent before a death must not arrive after it, so both the remembered motion and
        // those under way are dropped.
        watched.line.remote.Forget();
        watched.line.underWay.clear();
        continue;
      }
      watched.atHome.Lead(robot->rigidbody->Exact().position, atHome);
      if (const auto shown = watched.line.Follow(*robot, match.frameTime))
        watched.seen.Lead(shown->pose.position, seen);
    }
  };
  match.Run(120);
  // Minutes are summed over the robots: five robots shown for two minutes make ten. The lower
  // bound keeps the rates below from resting on a handful of frames.
  const float minutes = float(seen.frames) * match.frameTime / 60;
  CHECK(minutes > 10);
  CHECK(float(seen.jumps) / minutes < 0.3f);
  // Fights are rough in themselves, so the shown motion is held against the robots' own jerk and
  // not against a fixed number.
  CHECK(seen.Jerk() / atHome.Jerk() < 1.2f);
}

TEST_CASE("who lands on the roof is seen to lie on the ground, not under it") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Assault, Robots::Alien}) {
    TestDrive drive;
    drive.StartOnFloor(parts);
    drive.frameTime = Clock::StepTime();
    MotionLine line{.delay = 0.04f, .jitter = 0.004f, .loss = 0.01f};
    float lowest = INFINITY;
    bool wasOnRoof = false;
    drive.beforeFrame = [&] {
      const Pose pose = drive.robot->rigidbody->Exact();
      // The robot's middle in its own frame, so that it can be put onto the shown pose and its
      // height compared with the floor.
      const Vector3 middle = Inverse(pose.rotation) * (drive.robot->centerPosition - pose.position);
      const auto shown = line.Follow(*drive.robot, drive.frameTime);
      if (shown) lowest = std::min(lowest, (shown->pose * Pose{middle}).position.y);
      wasOnRoof |= drive.Tilt() > 150 && Length(drive.Velocity()) < 1;
    };
    for (int jump = 0; jump < 20; jump++) {
      Pilot::Current().Jump();
      drive.Hold({0, 1}, 1.1f);
    }
    // Without one real rest on the roof, the height below would prove nothing.
    CHECK(wasOnRoof);
    CHECK(lowest > -0.3f);
  }
}

TEST_CASE("who leaps beside others at full speed can't throw them, and who has gathered speed can") {
  EmptyGame game;
  PlaceFloor();
  // At 40 m/s a packet each 0.1 s should lie 4 m further on. Taking back 4 m leaves the robot on
  // the spot while it still claims its speed, and a new placing marks each advance as a leap
  // instead of driving.
  const auto mostSpeedAfter = [](float backEachTime, int placingsEachTime) {
    RemoteMotion remote;
    MotionPacket packet = Rolling({}, {0, 0, 40}, 0);
    for (; packet.time < 3; packet.time += 0.1) {
      remote.Receive(packet);
      packet.pose.position.z += 4 - backEachTime;
      packet.placings += placingsEachTime;
    }
    return remote.MostSpeed();
  };
  CHECK(mostSpeedAfter(0, 0) >= 40);
  CHECK(mostSpeedAfter(0, 1) < 10);
  CHECK(mostSpeedAfter(4, 0) < 10);
}

TEST_CASE("a leap is not shown as a slide, and a late packet changes nothing") {
  EmptyGame game;
  PlaceFloor();
  RemoteMotion remote;
  remote.Receive(Rolling({}, {}, 1));
  // Shows the robot at the origin first, so that there is a place to slide from.
  remote.Frame(1, FrameTime);
  MotionPacket respawned = Rolling({8, 0, 0}, {}, 1.1);
  respawned.placings = 1;
  remote.Receive(respawned);
  // Sent before the respawn but received after it; if it counted, the robot would be drawn back to
  // the origin.
  remote.Receive(Rolling({}, {}, 1.05));
  CHECK(Distance(remote.Frame(1.1, FrameTime)->pose.position, {8, 0, 0}) < 0.01f);
}

TEST_CASE("a prediction follows the ground, falls onto it, and glides to a halt in silence") {
  EmptyGame game;
  // Flat for negative z, then 0.05 z²: 20 m/s for 0.25 s leads to z = 5, where the ground is 1.25
  // high.
  PlaceHeights(100, [](float, float z) { return 0.05f * z * std::max(z, 0.f); });
  CHECK(Predict(Rolling({}, {0, 0, 20}, 0), 0.25).pose.position.y == doctest::Approx(1.25).epsilon(0.1));
  // A fall of 2.5 m in half a second means a gravity of 20. With the 8 set below, the fall is 1 m,
  // from 5 to 4.
  CHECK(Predict(Rolling({0, 5, -20}, {}, 0), 0.5).pose.position.y == doctest::Approx(2.5));
  const PredictedMotion silent = Predict(Rolling({0, 5, -40}, {0, 0, 20}, 0), 60);
  CHECK(Distance(silent.pose.position, {0, 0, -18}) < 0.1f);
  CHECK(Length(silent.velocity) < 0.01f);
  GameSettings::General().gravity = Up * -8;
  CHECK(Predict(Rolling({0, 5, -20}, {}, 0), 0.5).pose.position.y == doctest::Approx(4));
}
