/*
 * Puts a robot on its back and throws it at a block, once from above and once from the side, and
 * checks that the fall alone counts as touching ground.
 */
#include <doctest/doctest.h>

#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "support/test_game.h"
#include "support/test_robots.h"

TEST_CASE("a robot tells the ground that it falls on from the wall that it runs into") {
  for (const Vector3 towards : {-Up, Forward}) {
    const bool isGround = towards == -Up;
    INFO("ground: ", isGround);
    TestGame game;
    SceneObject& block = Scenes::Active().Add("Block");
    // The block reaches 10 from its centre, so its near face is 3 away: no contact at the start,
    // but one well within the second allowed at a speed of 10.
    block.local.position = towards * 13;
    block.Add<BoxCollider>().size = {20, 20, 20};
    Player& robot =
        PlaceRobot(Robots::Assault, {{}, About(Forward, 180)});  // on its back, so that no wheel catches it
    game.Run(0.05f);
    CHECK(!robot.collidingWithObject);
    robot.hadFlatGroundSinceJump = false;
    game.beforeFrame = [&] { robot.rigidbody->SetVelocity(towards * 10); };
    REQUIRE(game.RunUntil([&] { return robot.collidingWithObject; }, 1));
    game.Run(0.05f);
    CHECK(robot.isCollidingWithGround == isGround);
    CHECK(robot.hadFlatGroundSinceJump == isGround);
    CHECK(Angle(robot.shallowestGroundNormal, isGround ? Up : Right) < 2);
  }
}
