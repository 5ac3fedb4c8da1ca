/*
 * Places single robots from the Player template, without room or match. All three ways go through
 * Place, which hands over the parts and lets the caller set the robot's role; the two fighters
 * also get an ID, a team and an owner.
 */
#include "support/test_robots.h"

#include "assembly/player_customization.h"
#include "objects/per_game.h"
#include "objects/template.h"

namespace {
struct PlacedRobots {
  int count = 0;
};

Player& Place(const RobotParts& parts, const Pose& pose, const std::function<void(Player&)>& prepare) {
  const auto fill = [&](SceneObject& object) {
    object.Find<PlayerCustomization>()->firstParts = parts;
    prepare(*object.Find<Player>());
  };
  return *Assets::Find<Template>("Player")->Place(pose, fill).Find<Player>();
}

Player& PlaceFighter(const RobotParts& parts, const Pose& pose, int team, bool isMine) {
  return Place(parts, pose, [&](Player& player) {
    // Counted up before use, so the first robot of a game gets ID 1.
    player.playerID = ++PerGame<PlacedRobots>().count;
    player.team = team;
    player.isMine = isMine;
  });
}
}  // namespace

Player& PlaceOwnRobot(const RobotParts& parts, Pose pose, int team) {
  return PlaceFighter(parts, pose, team, true);
}

Player& PlaceRobot(const RobotParts& parts, Pose pose, int team) {
  return PlaceFighter(parts, pose, team, false);
}

Player& PlaceGarageRobot(const RobotParts& parts) {
  return Place(parts, {}, [](Player& player) { player.isCustomizationPlayer = true; });
}
