// LABELS real_time
// What one player does with wheels, wings and guns, as the others see it.
#include <doctest/doctest.h>

#include "camera/car_smooth_follow.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "core/frame_context.h"
#include "input/pilot.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "support/staging.h"
#include "support/test_match.h"

TEST_CASE("other players' wheels steer, their hand brake shows, and their aircraft fly and land") {
  TestClients().Run(3, [](TestClient& me) {
    SavedLoadout::SaveBodyTypeForTeam(AlienTeam, BodyType::Bot02);
    SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(MovementType::WingsAlien), 0, AlienTeam,
                                   BodyType::Bot02);
    if (me.number == 2)
      SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(MovementType::HelicopterHuman), 0, HumanTeam,
                                     SavedLoadout::GetSavedBodyTypeForTeam(HumanTeam));
    Player& robot = EnterMatchAlive(me);
    // The robots start 40 apart along x, so that none is in another's way when they begin to move.
    PutAt(robot, {{me.number * 40.f, .3f, -40}});
    const Player& car = *Players::Find(1);
    const Player& plane = *Players::Find(2);
    const Player& helicopter = *Players::Find(3);
    REQUIRE(plane.movement->wings);
    REQUIRE(helicopter.movement->helicopter);
    me.Run(.5f);
    CHECK(!plane.flying);
    me.Meet();

    Pilot& pilot = Pilot::Current();
    if (me.number == 0) {
      pilot.stick = Vector2{1, 1};
    } else {
      pilot.Jump();
      if (me.number == 1) pilot.stick = Vector2{0, 1};
    }
    // Each client waits for this, so the car and the plane have to be right on the two machines
    // that don't drive them as well as on their own.
    me.Await([&] { return std::fabs(car.steering) > 8 && plane.flying; });
    me.Await([&] { return helicopter.carController->helicopterBladeRotateSpeed == 1; });
    CHECK_MESSAGE(helicopter.Object().Position().y < 10, "a rotor turns just above the ground, too");
    me.Meet();
    if (me.number == 0) {
      pilot.stick = Vector2{0, 1};
      pilot.SetHandBrake(true);
    }
    // The stick went from the side to straight ahead, so the steering has to fall from above 8 to
    // below 4. The hand brake is asked for only where the car is another's.
    me.Await([&] { return std::fabs(car.steering) < 4 && (car.isMine || car.braking); });
    me.Meet();
  });
}

TEST_CASE("whoever watches another player looks where that one aims") {
  TestClients().Run(2, [](TestClient& me) {
    PutAt(EnterMatchAlive(me), {{me.number * 40.f, .3f, -40}});
    const Player& watched = *Players::Find(2);
    if (me.number == 0) {
      Pilot::Current().Respawn();
      CarSmoothFollow::Instance->spectatingPlayer = Players::Find(2);
    }
    // With both sides in turn, a camera that merely happens to look one way fails on the other.
    for (const Vector3 side : {Right, -Right}) {
      if (me.number == 1) AimAt(me, watched.centerPosition + side * 100);
      me.Meet();
      me.Run(1);
      // A product above 0.9 allows about 26 degrees between the view and the side.
      CHECK(Dot(FrameContext::Current().cameraPose.rotation * Forward, side) > .9f);
      // Without this second meeting the aiming player could turn to the other side before the
      // watcher has checked this one.
      me.Meet();
    }
  });
}
