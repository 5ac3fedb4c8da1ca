#include "bots/bot_loadout.h"

#include <algorithm>

#include "base/random.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "player/team_score.h"
#include "tuning/gamemodes.h"

namespace {
template <class Part>
std::vector<const Part*> PartsThat(CustomizationType kind, auto suits) {
  std::vector<const Part*> parts;
  for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
    if (suits(static_cast<const Part&>(*part))) parts.push_back(static_cast<const Part*>(part));
  return parts;
}

template <class Part>
const Part* AnyOf(const std::vector<const Part*>& parts) {
  return parts.empty() ? nullptr : parts[Chance().Whole(0, static_cast<int>(parts.size()))];
}

int SideOf(int team) {
  const int forced = PlayerCustomizables::ForceTeam();
  return (forced >= 0 ? forced : team) == AlienTeam ? AlienTeam : HumanTeam;
}

std::vector<const Movement*> MovementsFor(BodyType body, int side, MovementKinds kinds) {
  return PartsThat<Movement>(CustomizationType::Movement, [&](const Movement& part) {
    return part.Fits(body, side) && part.ByKind(kinds.wheels, kinds.legs, kinds.wings, kinds.rotors);
  });
}

// A body that takes more of the wanted movements comes up more often.
const Body* DrawBody(int side, MovementKinds kinds) {
  std::vector<const Body*> lots;
  const auto serves = [&](const Body& body) { return body.enabledForUse && body.SuitsTeam(side); };
  for (const Body* body : PartsThat<Body>(CustomizationType::Body, serves))
    lots.insert(lots.end(), MovementsFor(body->TypeOfBody, side, kinds).size(), body);
  return AnyOf(lots);
}

WeaponType DrawGun(BodyType body, int side, EquipType equipType) {
  const Weapon* gun = AnyOf(PartsThat<Weapon>(CustomizationType::Weapon, [&](const Weapon& one) {
    return one.equipType == equipType && one.Fits(body, side) && BotsCanHandle(one);
  }));
  return gun ? gun->TypeOfWeapon : WeaponType{};
}

AddonType DrawAddon(BodyType body, int side, const std::vector<AddonType>& fitted) {
  using enum AddonType;
  const Addon* addon = AnyOf(PartsThat<Addon>(CustomizationType::Addon, [&](const Addon& one) {
    const AddonType type = one.TypeOfAddon;
    return type != None && type != FlashGrenade && type != SmokeGrenade && one.Fits(body, side) &&
           one.CanEquip(static_cast<int>(std::ranges::count(fitted, type)));
  }));
  return addon ? addon->TypeOfAddon : None;
}
}  // namespace

// Bots aim straight and lock on to nothing.
bool BotsCanHandle(const Weapon& gun) {
  return !gun.isNone() && !gun.closeRangeDamage && !gun.punch && !gun.beam && !gun.firesLikeMortar &&
         !gun.UsesGuidedBullets();
}

MovementKinds MovementKindsForBots(int team) {
  // On wings they hit too little to fill an air battle.
  if (Gamemodes::CurrentGamemode().gamemode == Gamemode::AirBattles) return {.rotors = true};
  if (Session::Current().inTutorial) return {.wheels = true, .legs = true};
  if (Session::Current().inFirstOfflineGames) return {true, true, true, true};
  const UISettings& chosen = UISettings::Current();
  return SideOf(team) == AlienTeam
             ? MovementKinds{chosen.botsWheels1, chosen.botsLegs1, chosen.botsHeli1, chosen.botsWings1}
             : MovementKinds{chosen.botsWheels0, chosen.botsLegs0, chosen.botsHeli0, chosen.botsWings0};
}

RobotParts DrawBotParts(int team, MovementKinds kinds) {
  constexpr int AddonSlots = 2;
  const int side = SideOf(team);
  const Body* body = DrawBody(side, kinds);
  if (!body) body = DrawBody(side, kinds = {.wheels = true});
  if (!body) return {};

  RobotParts parts;
  const BodyType type = parts.bodyType = body->TypeOfBody;
  parts.movementType = AnyOf(MovementsFor(type, side, kinds))->TypeOfMovement;
  parts.turretType =
      TurretType{PlayerCustomizables::GetRandomCustomizableOfType(CustomizationType::Turret, type, true, side)
                     .customizationID};
  for (const EquipType slot : {EquipType::Primary, EquipType::Secondary, EquipType::Secondary})
    parts.weapons.push_back(DrawGun(type, side, slot));
  for (int slot = 0; slot < AddonSlots; slot++) parts.addons.push_back(DrawAddon(type, side, parts.addons));
  return parts;
}
