// What the crosshair marks is hit, wherever the eye is between its place behind the robot and the gun.
#include <doctest/doctest.h>

#include "base/easing.h"
#include "camera/aim_ray.h"
#include "camera/car_smooth_follow.h"
#include "physics/rigid_body.h"
#include "support/gun_range.h"

namespace {
// Lies outside the real delays, which are not negative, and tells Hits to leave out the aim key.
constexpr float FromHip = -1;

struct AimedShot : GunRange {
  Player& target;
  float speed;  // across the line of fire

  AimedShot(WeaponType type, float away, float speed)
      : GunRange(type), target(PlaceRobot(Robots::Assault, {Forward * away, About(Up, 60)})), speed(speed) {
    // This is a reference to the weapon's own data, so the change holds for the shots fired later.
    // Without spread, a miss can only come from the aim.
    Weapon& gun = PlayerCustomizables::Get(type);
    gun.minSpread = gun.movementSpread = 0;
    PlaceRobot(Robots::Assault, {{-3.5f, 0, away / 2}}, HumanTeam);
    // Starts as far back as the next .6 seconds will carry it: at speed 15 that is 9 to the left,
    // so it is level with the target when the aim key comes.
    robot->rigidbody->Place({Right * (-.6f * speed), About(Up, 90)});
    Follow(.6f);
  }

  void Follow(float seconds) {
    for (int frame = 0; frame < seconds / frameTime; frame++) {
      // Set anew in each frame so that nothing slows the robot down. The vertical part is kept,
      // which leaves falling to the physics.
      robot->rigidbody->SetVelocity({speed, robot->rigidbody->Velocity().y, 0});
      const Ray sight = CrosshairRay();
      if (robot->aiming)
        robot->gunEulerAngles +=
            Wrapped(LookAngles(target.centerPosition - sight.start) - LookAngles(sight.direction));
      else
        LookAt(target.centerPosition);
      Run(frameTime);
    }
  }

  bool Hits(float secondsAfterAimKey) {
    if (secondsAfterAimKey != FromHip) {
      Pilot::Current().SetActiveControlType(ActiveControlType::Gun);
      // A standing robot isn't aimed again on the way into the sights, so the view itself has to
      // keep the mark. A moving one must be led along.
      speed == 0 ? Run(secondsAfterAimKey) : Follow(secondsAfterAimKey);
    }
    // Ends the case if the crosshair is off the target, since the shot would then prove nothing.
    REQUIRE(TestView::Follow().playerAimingOn == &target);
    HoldTrigger(frameTime);
    RunUntil([&] { return !reports.empty(); }, 2);
    return std::ranges::count(reports, &target, &Report::victim) > 0;
  }
};
}  // namespace

TEST_CASE("what the crosshair marks is hit, from the hip as at any moment on the way into the sights") {
  using enum WeaponType;
  struct Row {
    float away, speed;
  };
  for (const WeaponType type : {MachineGun, Sniper, RPG, BlazeB0})
    for (const Row& row : {Row{3.6f, 0}, Row{10, 15}, Row{100, 0}})
      for (const float delay : {FromHip, .05f, .1f, .2f, .5f}) {
        // The shot of this gun does not get that far: bullet_test.cpp has it end after about 22.
        if (type == BlazeB0 && row.away > 20) continue;
        CAPTURE(NameOf(type));
        CAPTURE(row.away);
        CAPTURE(delay);
        CHECK(AimedShot(type, row.away, row.speed).Hits(delay));
      }
}

TEST_CASE("at few frames a second, shots hit any point of a passing enemy that the crosshair covers") {
  constexpr float Speed = 20;
  int covered = 0;
  for (const bool aims : {false, true})
    for (float along = -2; along <= 2; along += .25f) {
      // At 30 frames a second and a speed of 20 the enemy moves about 0.67 between frames, enough
      // for a shot at its last place to miss near an edge.
      GunRange range(WeaponType::MachineGun, 30);
      Weapon& gun = PlayerCustomizables::Get(WeaponType::MachineGun);
      gun.minSpread = gun.movementSpread = 0;
      Player& target = PlaceRobot(Robots::Assault, {{-Speed, 0, 30}, About(Up, 90)});
      if (aims) range.EnterSights();
      const auto follow = [&] {
        target.rigidbody->SetVelocity({Speed, target.rigidbody->Velocity().y, 0});
        const Ray sight = CrosshairRay();
        const Vector3 missing =
            LookAngles(target.centerPosition + Right * along - sight.start) - LookAngles(sight.direction);
        range.Follow().AddToLookDelta(Wrapped(missing));
        range.Run(range.frameTime);
      };
      for (int frame = 0; frame < 25; frame++) follow();
      // Points beside the robot are passed over. The count at the end makes sure that more than 10
      // of the 34 tries were really shot.
      if (range.Follow().playerAimingOn != &target) continue;
      covered++;
      CAPTURE(aims);
      CAPTURE(along);
      Pilot::Current().SetShooting(true);
      follow();
      // A single frame has run since the trigger was pulled, so the hit must be reported in that
      // very frame, and once.
      CHECK(std::ranges::count(range.reports, &target, &HitLog::Report::victim) == 1);
    }
  CHECK(covered > 10);
}
