/*
 * Drives a robot along named lanes of one map and reports where it got stuck. A lane is a list of
 * x and z corners, lifted to the ground's height before the drive. One robot serves for all of
 * them and is refitted between the two rounds.
 */
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "picture/ground.h"
#include "support/route_driving.h"

TEST_CASE("Light and heavy robots get along every lane of NEWMARS, from either side") {
  struct Lane {
    std::string name;
    std::vector<Vector2> corners;
  };
  const Lane lanes[] = {
      {"out of the base to A", {{-250, -200}, {-212, -112}, {-165, -62}, {-85, -8}, {-19, 24}}},
      {"over the ship",
       {{-250, -200}, {-160, -170}, {-125, -140}, {-88, -70}, {-14, -11.1f}, {14, 11.1f}, {72, 57}}},
      {"through the ship", {{-40, 14}, {-16, 20}, {16, -20}}},
      {"along the river", {{-250, -200}, {-282, -150}, {-285, -100}, {-284, -30}, {-280, 40}, {-252, 112}}},
      {"over B", {{-214, 146}, {-146, 128}, {-125, 122}, {-104, 130}, {-52, 146}}},
      {"up to B", {{-176, 62}, {-138, 104}, {-125, 122}}}};
  TestDrive drive;
  PlaceMap("NEWMARS");
  drive.Start(Robots::Scout);
  // The map's other half is reached by turning the corners about the middle: {-40, 14} becomes
  // {40, -14}. The light robot drives the lanes as listed, the heavy one their counterparts.
  for (const float side : {1.f, -1.f}) {
    drive.robot->playerCustomization->Fit(side > 0 ? Robots::Scout : Robots::Tank);
    for (const Lane& lane : lanes) {
      std::vector<Vector3> corners;
      for (const Vector2 corner : lane.corners) {
        const Vector3 flat = Vector3{corner.x, 0, corner.y} * side;
        corners.push_back(flat + Up * Ground::At(flat)->height);
      }
      const bool arrives = DriveRoute(drive, corners).has_value();
      CHECK_MESSAGE(arrives, lane.name, ": stuck at ", drive.Place().x, ",", drive.Place().z);
    }
  }
}
