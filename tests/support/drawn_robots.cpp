#include "support/drawn_robots.h"

#include <algorithm>

#include "assembly/customizable_body.h"
#include "assembly/customizable_turret.h"
#include "assembly/player_customization.h"
#include "base/random.h"
#include "base/text.h"
#include "bots/bot_loadout.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "picture/visual.h"
#include "support/robot_studio.h"
#include "support/test_robots.h"

namespace {
// Parts are weighed on a robot, since they bring more than their shape: arms, treads, flanks that give way.
struct Scales {
  TestGame& game;
  Player& robot;
  int team;
  Detail detail;

  bool Takes(const CustomizedPart& slot, const PlayerCustomizable& part) const {
    if (!slot.enabledForUse || !part.Fits(robot.body->TypeOfBody, team)) return false;
    // Bots may draw the same gun twice.
    if (slot.customizationType == CustomizationType::Weapon) return part.extraID == slot.extraID;
    int copies = 0;
    for (int earlier = 0; earlier < slot.slotNumber; earlier++)
      copies += robot.playerCustomization->Slot(slot.customizationType, earlier)->playerCustomizable == &part;
    return part.CanEquip(copies);
  }

  size_t WeighWith(CustomizedPart& slot, const PlayerCustomizable& part) const {
    slot.SetCustomization(part);
    robot.FinishAssembly();
    game.Run(game.frameTime);
    return MostTrianglesOf(robot, detail);
  }

  void FitHeaviest(CustomizedPart& slot) const {
    std::pair<size_t, const PlayerCustomizable*> heaviest{0, slot.playerCustomizable};
    for (const PlayerCustomizable* part : PlayerCustomizables::All(slot.customizationType))
      if (Takes(slot, *part)) heaviest = std::max(heaviest, {WeighWith(slot, *part), part});
    WeighWith(slot, *heaviest.second);
  }

  void FitHeaviest(std::initializer_list<CustomizationType> kinds) const {
    for (CustomizedPart* slot : robot.playerCustomization->Slots())
      if (std::ranges::count(kinds, slot->customizationType)) FitHeaviest(*slot);
  }

  HeaviestRobot Read() const {
    HeaviestRobot read{robot.body->TypeOfBody, MostTrianglesOf(robot, detail), {}};
    for (const CustomizedPart* slot : robot.playerCustomization->Slots())
      if (slot->enabledForUse && slot->spawnedObject)
        read.parts += Text(" ", slot->spawnedObject->name, " ", TrianglesBelow(*slot->spawnedObject, detail));
    return read;
  }
};
}  // namespace

std::vector<RobotParts> RobotsOfBots(int count) {
  Chance().Seed(1);
  std::vector<RobotParts> robots;
  for (int i = 0; i < count; i++)
    robots.push_back(DrawBotParts(i % 2 ? AlienTeam : HumanTeam, {true, true, true, true}));
  return robots;
}

// Slots add up, except that the turret decides which guns there are. All slots for addons take the same
// ones, so nothing is lost by giving one that may be there only once to the first.
std::vector<HeaviestRobot> HeaviestRobots(TestGame& game, Detail detail) {
  using enum CustomizationType;
  std::vector<HeaviestRobot> robots;
  for (const PlayerCustomizable* body : PlayerCustomizables::All(Body))
    for (const int team : {HumanTeam, AlienTeam}) {
      if (!body->SuitsTeam(team)) continue;
      Player& robot = PlaceRobot({.bodyType = BodyType(body->customizationID)}, {}, team);
      robot.customizableBody->Shape()->Unfold();  // as after any change of movement that hid a piece
      const Scales scales{game, robot, team, detail};
      scales.FitHeaviest({Movement, Addon, Camo});
      for (const PlayerCustomizable* turret : PlayerCustomizables::All(Turret)) {
        if (!scales.Takes(*robot.customizableTurret, *turret)) continue;
        scales.WeighWith(*robot.customizableTurret, *turret);
        scales.FitHeaviest({Weapon});
        robots.push_back(scales.Read());
      }
      robot.Object().Discard();
    }
  return robots;
}
