#include "bots/bot_loadout.h"

#include <algorithm>
#include <map>

#include "base/random.h"
#include "bots/bot_addons.h"
#include "bots/bot_gunner.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "match/modes/match_mode.h"
#include "matchmaking/network_manager.h"
#include "robot/player.h"
#include "robot/team_score.h"
#include "room/players.h"
#include "tuning/gamemodes.h"

namespace {
// The sides' parts differ, and if all came up equally often, the aliens would win more matches. These figures
// make up for that, as `./test --benchmark bots_sides` shows.
constexpr int LotsOfWheels = 4;                  // where legs, rotors and wings have one each
constexpr float HumansHeavyBodiesRedrawn = .5f;  // a share of all that aren't light
constexpr float DecentDamagePerSecond = 41;      // of a main gun, or it is drawn again
constexpr int GunRedraws = 2;                    // at most

// Newcomers meet what their own garage offers, on anything that moves.
bool IsFairGame(const PlayerCustomizable& part) {
  constexpr int NewcomersLevel = 2;
  const std::optional<int> highest =
      Session::Current().inFirstOfflineGames ? NewcomersLevel : MatchMode::Current().HighestLevelOfBotParts();
  return !highest || part.customizationType == CustomizationType::Movement || part.minLevel <= *highest;
}

template <class Part>
std::vector<const Part*> PartsThat(CustomizationType kind, auto suits) {
  std::vector<const Part*> parts;
  for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
    if (IsFairGame(*part) && suits(static_cast<const Part&>(*part)))
      parts.push_back(static_cast<const Part*>(part));
  return parts;
}

template <class Part>
const Part* AnyOf(const std::vector<const Part*>& parts) {
  return parts.empty() ? nullptr : OneOf(parts);
}

int SideOf(int team) {
  const int forced = PlayerCustomizables::ForceTeam();
  return (forced >= 0 ? forced : team) == AlienTeam ? AlienTeam : HumanTeam;
}

std::vector<const Movement*> MovementsFor(BodyType body, int side, MovementKinds kinds) {
  return PartsThat<Movement>(CustomizationType::Movement, [&](const Movement& part) {
    const bool isWanted = kinds.only ? part.TypeOfMovement == *kinds.only
                                     : part.ByKind(kinds.wheels, kinds.legs, kinds.wings, kinds.rotors);
    return isWanted && part.Fits(body, side);
  });
}

// Or the humans, who have more legs and rotors to choose from, would come late to the points of a conquest.
MovementKinds DrawKind(const MovementKinds& wanted) {
  std::vector<MovementKinds> lots;
  if (wanted.wheels) lots.assign(LotsOfWheels, {.wheels = true});
  if (wanted.legs) lots.push_back({.legs = true});
  if (wanted.rotors) lots.push_back({.rotors = true});
  if (wanted.wings) lots.push_back({.wings = true});
  return wanted.only || lots.empty() ? wanted : OneOf(lots);
}

// Light, medium and heavy ones come up equally often: the aliens have more light ones, and would be first at
// every point. Their wheels are faster, too, so the humans draw some of those that aren't light once more.
const Body* DrawBody(int side, MovementKinds kinds) {
  std::map<ClassType, std::vector<const Body*>> classes;
  const auto serves = [&](const Body& body) {
    return body.enabledForUse && body.SuitsTeam(side) && !MovementsFor(body.TypeOfBody, side, kinds).empty();
  };
  for (const Body* body : PartsThat<Body>(CustomizationType::Body, serves))
    classes[body->classType].push_back(body);
  if (classes.empty()) return nullptr;
  const auto draw = [&] {
    return std::next(classes.begin(), Chance().Whole(0, static_cast<int>(classes.size())));
  };
  auto drawn = draw();
  if (side == HumanTeam && drawn->first != ClassType::Scout && Chance().Real() < HumansHeavyBodiesRedrawn)
    drawn = draw();
  return OneOf(drawn->second);
}

// Who draws a weak main gun draws again: most of those are the humans', and the aliens would win by it.
WeaponType DrawGun(BodyType body, int side, EquipType equipType) {
  constexpr float UsualDistance = 40;
  const std::vector<const Weapon*> guns =
      PartsThat<Weapon>(CustomizationType::Weapon, [&](const Weapon& one) {
        return one.equipType == equipType && one.Fits(body, side) && BotsCanHandle(one);
      });
  const Weapon* gun = AnyOf(guns);
  const auto isWeak = [&] { return DamagePerSecond(*gun, UsualDistance) < DecentDamagePerSecond; };
  for (int more = 0; more < GunRedraws && gun && equipType == EquipType::Primary && isWeak(); more++)
    gun = AnyOf(guns);
  return gun ? gun->TypeOfWeapon : WeaponType{};
}

AddonType DrawAddon(BodyType body, int side, const std::vector<AddonType>& fitted) {
  using enum AddonType;
  const Addon* addon = AnyOf(PartsThat<Addon>(CustomizationType::Addon, [&](const Addon& one) {
    const AddonType type = one.TypeOfAddon;
    const bool isHandy = one.usesPerLife == 0 || CanBotUse(type) || type == Jumpshot;
    return type != None && isHandy && one.Fits(body, side) &&
           one.CanEquip(static_cast<int>(std::ranges::count(fitted, type)));
  }));
  return addon ? addon->TypeOfAddon : None;
}

RobotParts WithGear(RobotParts parts, int side) {
  constexpr int AddonSlots = 2;
  const BodyType body = parts.bodyType;
  const Turret* turret = AnyOf(
      PartsThat<Turret>(CustomizationType::Turret, [&](const Turret& one) { return one.Fits(body, side); }));
  parts.turretType = turret ? turret->TypeOfTurret : TurretType{};
  for (const EquipType slot : {EquipType::Primary, EquipType::Secondary, EquipType::Secondary})
    parts.weapons.push_back(DrawGun(body, side, slot));
  for (int slot = 0; slot < AddonSlots; slot++) parts.addons.push_back(DrawAddon(body, side, parts.addons));
  return parts;
}

float WeightOf(const RobotParts& parts) {
  const Turret& turret = PlayerCustomizables::Get(*parts.turretType);
  float weight = PlayerCustomizables::Get(parts.bodyType).weight +
                 PlayerCustomizables::Get(*parts.movementType).weight + turret.weight;
  for (size_t slot = 0; slot < std::min(parts.weapons.size(), turret.guns.size()); slot++)
    weight += PlayerCustomizables::Get(parts.weapons[slot]).weight;
  for (const AddonType addon : parts.addons) weight += PlayerCustomizables::Get(addon).weight;
  return weight;
}
}  // namespace

// Bots aim straight and lock on to nothing.
bool BotsCanHandle(const Weapon& gun) {
  return !gun.isNone() && !gun.closeRangeDamage && !gun.punch && !gun.beam && !gun.firesLikeMortar &&
         !gun.UsesGuidedBullets();
}

MovementKinds MovementKindsForBots(int team) {
  // On wings they hit too little to fill an air battle.
  if (Gamemodes::CurrentGamemode().everybodyFlies) return {.rotors = true};
  if (Session::Current().inTutorial) return {.wheels = true, .legs = true};
  if (Session::Current().inFirstOfflineGames) {
    // One in the air is a sight, and more would leave a newcomer little to shoot at.
    const bool isFirst =
        std::ranges::none_of(Players::All(), [](const Player* robot) { return robot->IsAircraft(); });
    return {true, true, isFirst, isFirst};
  }
  const UISettings& chosen = UISettings::Current();
  MovementKinds kinds{.wheels = true, .legs = true, .rotors = true};
  if (!NetworkManager::ReplacesOnlineMatch())
    kinds = SideOf(team) == AlienTeam
                ? MovementKinds{chosen.botsWheels1, chosen.botsLegs1, chosen.botsHeli1, chosen.botsWings1}
                : MovementKinds{chosen.botsWheels0, chosen.botsLegs0, chosen.botsHeli0, chosen.botsWings0};
  // From above they would find everybody before anybody has found a gun.
  if (MatchMode::Current().FindsParts()) kinds.rotors = kinds.wings = false;
  return kinds;
}

// Of a few draws the first that its body can carry, or else the lightest. An overloaded robot crawls, and the
// side with the heavier parts would be late at every point.
RobotParts DrawBotParts(int team, MovementKinds kinds) {
  constexpr int Draws = 8;
  constexpr float BearableLoad = 1.08f;
  const int side = SideOf(team);
  kinds = DrawKind(kinds);
  const Body* body = DrawBody(side, kinds);
  if (!body) body = DrawBody(side, kinds = {.wheels = true});
  if (!body) return {};

  RobotParts bare;
  bare.bodyType = body->TypeOfBody;
  bare.movementType = AnyOf(MovementsFor(bare.bodyType, side, kinds))->TypeOfMovement;
  RobotParts lightest = WithGear(bare, side);
  for (int draw = 1; draw < Draws && WeightOf(lightest) > BearableLoad * body->optimalWeight; draw++)
    if (RobotParts other = WithGear(bare, side); WeightOf(other) < WeightOf(lightest))
      lightest = std::move(other);
  return lightest;
}
