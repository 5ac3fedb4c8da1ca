/*
 * Builds wrecks from robots and checks what is left: how long it lies there, what shape it has,
 * which pieces come loose and how the hull slides. BuildWreck leaves the robot itself in place, so
 * the tests remove it or drive on with it afterwards.
 */
#include "wrecks/wreck.h"

#include <doctest/doctest.h>

#include "assembly/customizable_body.h"
#include "assembly/small_behaviours.h"
#include "picture/visual.h"
#include "support/logged_warnings.h"
#include "support/physics_yard.h"
#include "support/robot_studio.h"
#include "support/test_drive.h"
#include "wrecks/wreck_piece.h"

// Counts the pieces with a running body whose shape has the word in its name. The body is asked
// first, so a visual below is needed only on pieces whose body runs.
static int LoosePieces(std::string_view word) {
  return std::ranges::count_if(Scenes::AllOf<WreckPiece>(), [&](const WreckPiece* piece) {
    return piece->body->IsRunning() &&
           piece->Object().FindBelow<Visual>()->shape->name.find(word) != std::string::npos;
  });
}

TEST_CASE_FIXTURE(TestGame,
                  "every body and every movement leaves a wreck that lies on the ground, and then goes") {
  const LoggedWarnings warnings;
  PlaceBlock({Up * -5}, {3000, 10, 3000});
  std::vector<Player*> robots;
  const auto place = [&](const RobotParts& parts) {
    robots.push_back(&PlaceRobot(parts, {Right * (20.f * robots.size())}));
  };
  for (const BodyType body : Enumerators<BodyType>()) place({.bodyType = body});
  // No more of a body than have a wreck at once.
  for (const MovementType movement : Enumerators<MovementType>())
    place({.bodyType = BodyType(int(movement)), .movementType = movement});
  Run(0.3f);
  std::vector<Ref<SceneObject>> hulls;
  for (Player* robot : robots) {
    // The size is read before the new hull is added: the first does not explode, the second does,
    // and so on in turn.
    hulls.emplace_back(BuildWreck(*robot, {.explodes = hulls.size() % 2 == 1}));
    robot->Object().Destroy();
  }
  // Hulls must still be there after 9 s and be gone after 16.
  Run(9);
  for (SceneObject* hull : hulls) {
    REQUIRE(hull);
    const Box bounds = hull->Find<Figure>()->Bounds();
    CAPTURE(hull->FindBelow<Visual>()->shape->name);
    CHECK(hull->FindBelow<Visual>()->shape->isWreck);
    CHECK(bounds.Middle().y > 0);
    CHECK(bounds.low.y < 1.2f);
  }
  Run(7);
  CHECK(Scenes::AllOf<WreckPiece>().empty());
  CHECK(!warnings.Name("wreck"));
}

TEST_CASE_FIXTURE(TestGame, "what of a hull gave way to tracks is not back on its wreck") {
  for (const BodyType body : Enumerators<BodyType>()) {
    size_t living[2], burnt[2];
    for (const bool onTracks : {false, true}) {
      Player& robot = PlaceRobot(
          {.bodyType = body, .movementType = onTracks ? MovementType::TripleWheel : MovementType::BigWheels});
      Run(frameTime);
      living[onTracks] = TrianglesBelow(*robot.customizableBody->spawnedObject, NearDetail);
      // One array holds triangles and the other indices, which does no harm, as each is only
      // compared with itself.
      burnt[onTracks] = BuildWreck(robot, {})->Find<Visual>()->shape->levels[NearDetail].indices.size();
      robot.Object().Discard();
    }
    INFO(std::string(NameOf(body)));
    // If tracks take something from the living hull, say 900 triangles against 1000, the burnt one
    // must be smaller too; if they take nothing, it must not be.
    CHECK((burnt[true] < burnt[false]) == (living[true] < living[false]));
  }
}

TEST_CASE_FIXTURE(TestGame, "a dent glows on where it is when its hull becomes another robot's") {
  constexpr int MoreThanHulls = 5;
  FollowFakeChild& dent = Scenes::Active().Add("Dent").Add<FollowFakeChild>();
  for (int i = 0; i < MoreThanHulls; i++) {
    Player& robot = PlaceRobot(Robots::Tank, {Right * (50.f * i)});
    Run(frameTime);
    if (i == 0) {
      dent.Follow(robot.customizableBody->Object(), Up);
      robot.hitIndicatorEffectsList.push_back(dent);
    }
    BuildWreck(robot, {});
    Run(frameTime);
  }
  // The first robot stood at 0 and the next ones at 50, 100 and so on, so a dent that went along
  // with the reused hull would be far beyond 10.
  CHECK(Length(dent.Object().Position()) < 10);
}

TEST_CASE("which pieces come off depends on the movement and on how it ended") {
  const struct {
    RobotParts parts;
    WreckFate fate;
    std::string piece;
    int count;
  } rows[] = {
      {Robots::Assault, {}, "_wheel", 0},
      {Robots::Tank, {.explodes = true}, "_wheel", 6},
      {Robots::Tracks, {.explodes = true}, "_wheel", 0},
      {Robots::Legs, {}, "movement_legs_", 4},
      {Robots::Wings, {.explodes = true}, "_wing", 0},
      {Robots::Wings, {.explodes = true, .isViolent = true}, "_wing", 2},
      {Robots::Helicopter, {}, "_blade", 0},
      {Robots::Helicopter, {.explodes = true}, "_blade", 3},
      {Robots::Assault, {.explodes = true, .isBlownApart = true}, "body_", 0},
      {Robots::Assault, {.explodesAgainAfter = 0.1f}, "body_", 0},
  };
  for (const auto& row : rows) {
    CAPTURE(&row - rows);
    // A new world for each row, so that no loose pieces of an earlier one are counted.
    TestDrive drive;
    drive.StartOnFloor(row.parts);
    BuildWreck(*drive.robot, row.fate);
    // Long enough for the last row, whose second explosion comes after 0.1 s.
    drive.Run(0.2f);
    CHECK(LoosePieces(row.piece) == row.count);
  }
}

TEST_CASE_FIXTURE(TestDrive, "a wreck slides on as its robot drove, and stops nobody") {
  StartOnFloor(Robots::Assault);
  Hold({0, 1}, 3);
  const Vector3 start = Place();
  const SceneObject& hull = *BuildWreck(*robot, {});
  const float speed = Speed();
  Hold({0, 1}, 0.5f);
  // The robot starts in the same place as its wreck and drives on; a greater loss of speed would
  // mean that the hull holds it back.
  CHECK(Speed() >= speed - 1);
  Run(5);
  CHECK(hull.Position().z - start.z > 10);
  CHECK(Length(hull.Find<RigidBody>()->Velocity()) < 0.1f);
}
