// Robots for tests that need no room and no match: Player& robot = PlaceOwnRobot(Robots::Tank);
// They go with a TestGame, and are alive once a frame has run.
#pragma once
#include "assembly/robot_parts.h"
#include "base/space.h"
#include "robot/player.h"

// One for each class and each kind of movement.
struct Robots {
  static inline const RobotParts Scout{.bodyType = BodyType::Buggy,
                                       .movementType = MovementType::StandardWheels};
  static inline const RobotParts Assault{.bodyType = BodyType::Standard,
                                         .movementType = MovementType::StandardWheels};
  static inline const RobotParts Tank{.bodyType = BodyType::Mammoth, .movementType = MovementType::BigWheels};
  static inline const RobotParts Alien{.bodyType = BodyType::Bot02,
                                       .movementType = MovementType::AlienFactoryWheel};
  static inline const RobotParts Tracks{.movementType = MovementType::TripleWheel};
  static inline const RobotParts Hover{.movementType = MovementType::NoFrictionWheels};
  static inline const RobotParts Legs{.movementType = MovementType::Legs};
  static inline const RobotParts Helicopter{.movementType = MovementType::HelicopterHuman};
  static inline const RobotParts Wings{.movementType = MovementType::Wings};
};

// Poses come by value: with a reference, newer compilers take the robot for a part of a pose that is gone.
// The robot of this machine, which the Pilot steers.
Player& PlaceOwnRobot(const RobotParts& parts = Robots::Assault, Pose pose = {}, int team = HumanTeam);
// Simulated here, and steered by nobody.
Player& PlaceRobot(const RobotParts& parts = Robots::Assault, Pose pose = {}, int team = AlienTeam);
Player& PlaceGarageRobot(const RobotParts& parts = Robots::Assault);
