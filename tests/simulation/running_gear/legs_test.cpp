/*
 * Drives walking robots over test ground and compares what their gait claims about each foot with
 * where the drawn sole is. Watch does this measuring for the tests on the flat, on a slope and
 * while turning. The others follow heading, crouching, jumping and landing through the robot's own
 * state, its soles and its sounds. A drive has to be started before its robot can be watched, and
 * many tests let some time pass first so that the robot has settled.
 */
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/easing.h"
#include "input/pilot.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "running_gear/ground_around.h"
#include "running_gear/mech_animator.h"
#include "support/physics_yard.h"
#include "support/recorder.h"
#include "watched_drive.h"

namespace {
// Of the pieces that are drawn, not of what the gait wants.
struct Footwork {
  float greatestSlide = 0, greatestGap = 0;
  int fewestSteps = 0;
};

// Holds the stick frame by frame and keeps the worst value of any foot. Nothing is carried over
// between calls: a foot that already stands is measured from where its sole is in the first frame.
Footwork Watch(WatchedDrive& drive, Vector2 stick, float seconds) {
  const MechAnimator& mech = *drive.robot->Object().FindBelow<MechAnimator>();
  std::vector<std::optional<Vector3>> setDown(mech.Legs().size());
  std::vector<int> steps(setDown.size());
  Footwork seen;
  for (; seconds > 0; seconds -= drive.frameTime) {
    drive.Hold(stick, drive.frameTime);
    for (size_t i = 0; i < setDown.size(); i++) {
      const Foot& foot = mech.Walking().feet[i];
      const Vector3 sole = mech.Legs()[i].SolePosition();
      steps[i] += foot.hasLanded;
      // The place of touching down is kept for as long as the foot stands and forgotten when it
      // lifts. A slow creep therefore adds up: a sole set down at 1.00 and seen at 1.02 and 1.04
      // has slid 0.04, not 0.02.
      setDown[i] = foot.stands ? std::optional(setDown[i].value_or(sole)) : std::nullopt;
      // A foot in the air may move and be off the ground as it likes, so it is left out of both
      // measures.
      if (!foot.stands) continue;
      seen.greatestSlide = std::max(seen.greatestSlide, Distance(sole, *setDown[i]));
      seen.greatestGap = std::max(seen.greatestGap, std::fabs(sole.y - GroundAround(sole, 2, 5)->point.y));
    }
  }
  // The foot with the fewest landings decides, so one that is merely dragged along cannot hide
  // behind the others.
  seen.fewestSteps = std::ranges::min(steps);
  return seen;
}
}  // namespace

TEST_CASE("feet that stand neither slide nor float, at any pace and in any direction, and come to rest") {
  for (const MovementType type : Walkers)
    for (const float framesPerSecond : {30.f, 120.f}) {
      WatchedDrive drive;
      drive.frameTime = 1 / framesPerSecond;
      drive.StartOnFloor(RobotOn(type));
      // The same drive goes through all directions without a stop between them, so the changes of
      // direction are measured too, even straight from sideways to backwards.
      for (const Vector2 stick :
           {Vector2{0, 0.3f}, Vector2{0, 1}, Vector2{0.6f, 0.8f}, Vector2{-1, 0}, Vector2{0, -1}}) {
        INFO(int(type), " at ", framesPerSecond, " to ", stick.x, ", ", stick.y);
        const Footwork seen = Watch(drive, stick, 2);
        CHECK(seen.greatestSlide < 0.05f);
        CHECK(seen.greatestGap < 0.05f);
        CHECK(seen.fewestSteps >= 2);
      }
      // Leaves 5 s for braking and the last steps; after that not a single landing may follow in 2
      // s.
      drive.Hold({}, 5);
      CHECK(Watch(drive, {}, 2).fewestSteps == 0);
    }
}

TEST_CASE("feet find a slope, across it and along it") {
  for (const MovementType type : Walkers)
    for (const float heading : {0.f, 90.f}) {
      WatchedDrive drive;
      // The block is 2 thick with its centre at -1, and tilted by 20 degrees its top passes 1 /
      // cos 20° - 1 = 0.06 above the origin. Starting at 0.2 puts the robot just over it. Heading
      // 0 leads along the slope, 90 across it.
      PlaceBlock({Up * -1, About(Right, -20)}, {200, 2, 200});
      drive.Start(RobotOn(type), {Up * 0.2f, About(Up, heading)});
      INFO(int(type), " facing ", heading);
      drive.Hold({0, 0.4f}, 0.5f);
      CHECK(Watch(drive, {0, 0.4f}, 2).greatestGap < 0.08f);
    }
}

TEST_CASE("a walker that is turned on the spot steps round, audibly") {
  WatchedDrive drive;
  Recorder recorder(drive);
  drive.StartOnFloor(Robots::Legs);
  const float standing = recorder.Record(0.5f).Loudness();
  // The hook that the drive already had is copied before it is replaced, and still runs first;
  // without it the drive would lose what it does there itself.
  drive.beforeFrame = [&, follow = drive.beforeFrame] {
    follow();
    // Adds 1.5 degrees per frame to the rotation that is already due, so the turning builds up.
    drive.robot->rigidbody->TurnTo(About(Up, 1.5f) * drive.robot->rigidbody->NextRotation());
  };
  // The stick is at rest, so the steps come from the turning alone.
  const Footwork seen = Watch(drive, {}, 3);
  CHECK(seen.fewestSteps >= 2);
  CHECK(seen.greatestSlide < 0.05f);
  CHECK(recorder.Record(1).Loudness() > standing + 1);
}

TEST_CASE("a walker turns to where the camera looks once it runs, but not to step aside") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Legs);
  drive.Look(0, 120);
  drive.Hold({}, 0.5f);
  // Half a second of looking 120 degrees aside has not turned the standing robot. Normalising
  // makes a difference of 359 count as -1.
  CHECK(std::fabs(NormalizeAngle(drive.Heading())) < 1);
  drive.Hold({0, 1}, 0.6f);
  CHECK(std::fabs(NormalizeAngle(drive.Heading() - 120)) < 1);
  drive.Hold({1, 0}, 0.6f);
  // Stepping right keeps the heading of the run before instead of turning towards the stick.
  CHECK(std::fabs(NormalizeAngle(drive.Heading() - 120)) < 1);
}

TEST_CASE("crouching lowers the body and its hit boxes even where nobody looks; a jump leaves the ground") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Legs);
  const float standing = drive.robot->centerPosition.y;
  Pilot::Current().SetHandBrake(true);
  drive.Hold({}, 0.1f);
  // Asked early, while the body is still on its way down; the depth is measured half a second
  // later.
  CHECK(drive.robot->InCrouchTransition());
  drive.Hold({}, 0.5f);
  CHECK(drive.robot->bodyCenter->Position().y < standing - 0.4f);

  Pilot::Current().SetHandBrake(false);
  drive.Hold({}, 0.5f);
  Pilot::Current().Jump();
  drive.Hold({}, 0.7f);
  CHECK(!drive.robot->HasGroundAnimation());
  drive.Hold({}, 2);
  CHECK(drive.robot->HasGroundAnimation());
}

TEST_CASE("the ground is dark under the feet that a robot has now") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Legs);
  const std::pair<MovementType, int> feetWith[] = {
      {MovementType::SpiderLegs, 6}, {MovementType::Walker, 2}, {MovementType::StandardWheels, 0}};
  for (const auto& [movement, feet] : feetWith) {
    // The same robot is fitted again and again, so soles left from the gear before would spoil the
    // count.
    drive.robot->playerCustomization->Fit({.movementType = movement});
    drive.Run(2);
    // Entries may be null. The rest count when they lie within 0.1 of the floor's height 0, which
    // gives six, two and, on wheels, none.
    CHECK(std::ranges::count_if(drive.robot->figure->soles, [](const SceneObject* sole) {
            return sole && std::fabs(sole->Position().y) < 0.1f;
          }) == feet);
  }
}

TEST_CASE("a walker lands audibly once it is down, whether it has jumped or walked off an edge") {
  WatchedDrive drive;
  drive.eye = {0, 3, -8};
  drive.StartOnFloor(Robots::Legs);
  Player& bot = PlaceRobot(Robots::Legs, {{0, 0, 20}});
  drive.Hold({}, 1);
  // Makes the bot count as having just jumped. The player's own robot gets no such mark and stands
  // for the one that walked off an edge.
  bot.timeLastDidVerticalMovement = Clock::Now();
  for (Player* walker : {&bot, drive.robot}) {
    CAPTURE(walker->isMine);
    walker->rigidbody->Place({walker->Object().Position() + Up * 4});
    walker->rigidbody->SetVelocity(Up * 6);
    const auto isHeard = [&] {
      return std::ranges::any_of(walker->Object().AllBelow<SoundSource>(), [](const SoundSource* source) {
        return source->sound == Sound::Named("landing_heavy") && source->IsPlaying();
      });
    };
    REQUIRE(drive.RunUntil(isHeard, 2));
    // RunUntil stops in the first frame with the sound, so a height of .3 or more here would mean
    // that it came too early, in the air.
    CHECK(walker->Object().Position().y < .3f);
  }
}

TEST_CASE("legs hang from the jump to the landing") {
  for (const MovementType type : Walkers) {
    INFO(int(type));
    TestDrive drive;
    drive.StartOnFloor(RobotOn(type));
    drive.Hold({0, 1}, 1);
    Pilot::Current().Jump();
    // Gets the robot above 0.5 first; otherwise the loop below could end before it has checked
    // anything.
    drive.Hold({0, 1}, 0.2f);
    // Goes by single frames and stops at 0.5, leaving the last bit open, where the landing may
    // already begin.
    for (; drive.Place().y > 0.5f; drive.Hold({0, 1}, drive.frameTime))
      CHECK(!drive.robot->HasGroundAnimation());
    drive.Hold({0, 1}, 0.2f);
    CHECK(drive.robot->HasGroundAnimation());
  }
}

TEST_CASE("others' walkers let their legs hang until they are down, too") {
  WatchedDrive drive;
  drive.eye = {0, 3, -8};
  drive.StartOnFloor(Robots::Legs);
  Player& bot = PlaceRobot(Robots::Legs, {{0, 0, 20}});
  drive.Hold({}, 1);
  // No pilot steers the bot, so its jump is made by hand from a velocity and the time of the
  // movement.
  bot.rigidbody->SetVelocity({8, 20, 0});
  bot.timeLastDidVerticalMovement = Clock::Now();
  drive.Hold({}, 0.5f);
  const MechAnimator& mech = *bot.Object().FindBelow<MechAnimator>();
  for (; bot.Object().Position().y > 1; drive.Run(drive.frameTime))
    CHECK(std::ranges::none_of(mech.Walking().feet, &Foot::stands));
  drive.Hold({}, 0.5f);
  CHECK(std::ranges::any_of(mech.Walking().feet, &Foot::stands));
}
