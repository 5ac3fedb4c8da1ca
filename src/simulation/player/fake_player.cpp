// Beside a Player, makes it a robot on display: of fixed
// parts, put down on the ground below where it is placed.
#include "assembly/player_customization.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/ground.h"
#include "robot/player.h"

class FakePlayer : public Component, public RobotParts {
  MEMBERS(FakePlayer, RobotParts);
  static constexpr int order = UpdateOrder::Arrivals;  // the robot starts where this has put it
  FIELD(int, team) = HumanTeam;

 private:
  void Created() override {
    Player* player = Object().Find<Player>();
    if (!player) return;
    player->isItemPlayer = true;
    player->team = team;
    Object().Find<PlayerCustomization>()->firstParts = *this;
  }

  void FirstFrame() override {
    const Vector3 place = Object().Position();
    if (const std::optional<GroundPoint> ground = Ground::At(place))
      Object().MoveTo({{place.x, place.y + ground->height, place.z},
                       Along(OnPlane(Object().Ahead(), ground->normal), ground->normal)});
  }
};
COMPONENT(FakePlayer);
