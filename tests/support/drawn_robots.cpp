#include "support/drawn_robots.h"

#include <algorithm>

#include "base/random.h"
#include "bots/bot_loadout.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "picture/model.h"
#include "player/team_score.h"

namespace {
class HeaviestParts {
 public:
  BodyType body;
  int team;
  Detail detail;
  std::vector<const PlayerCustomizable*> fitted{};

  template <class Id>
  Id Take(CustomizationType kind, std::optional<EquipType> gunSlot = {}) {
    const auto weight = [&](const PlayerCustomizable* part) -> size_t {
      const Asset<Model> model = Assets::Find<Model>(part->GetObjectPrefab(body));
      const bool isLegal = part->Fits(body, team) && part->CanEquip(int(std::ranges::count(fitted, part))) &&
                           (!gunSlot || static_cast<const Weapon*>(part)->equipType == *gunSlot);
      return model && isLegal ? model->levels[detail].indices.size() : 0;
    };
    fitted.push_back(std::ranges::max(PlayerCustomizables::All(kind), {}, weight));
    return Id(fitted.back()->customizationID);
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

std::vector<RobotParts> HeaviestRobots(Detail detail) {
  using enum CustomizationType;
  std::vector<RobotParts> robots;
  for (const PlayerCustomizable* body : PlayerCustomizables::All(Body))
    for (const int team : {HumanTeam, AlienTeam}) {
      if (!body->SuitsTeam(team)) continue;
      HeaviestParts parts{BodyType(body->customizationID), team, detail};
      RobotParts& robot = robots.emplace_back(RobotParts{.bodyType = parts.body});
      robot.movementType = parts.Take<MovementType>(Movement);
      robot.turretType = parts.Take<TurretType>(Turret);
      for (const EquipType slot : {EquipType::Primary, EquipType::Secondary, EquipType::Secondary})
        robot.weapons.push_back(parts.Take<WeaponType>(Weapon, slot));
      robot.addons = {parts.Take<AddonType>(Addon), parts.Take<AddonType>(Addon)};
    }
  return robots;
}
