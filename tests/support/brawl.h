// Twenty robots round a conquest point of NEWMARS, seen by one of them through the whole HUD.
#pragma once
#include "assembly/player_customization.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "match/zones.h"
#include "picture/display.h"
#include "room/players.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "support/test_fight.h"
#include "weapons/guns/car_gun.h"

class Brawl {
 public:
  // Stages the fight at the small size and leaves the own robot at point 0, aiming at the first
  // enemy. It uses conquestPoints up to index 4, so the map must have at least five.
  Brawl(Vector2 size, DeviceKind device, int bots)
      : size(size), match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = bots}, device) {
    // Keeps the proportions of the pictures: for 1200 by 900 it is 120 by 90.
    Display::Resize(int(Tiny.y * size.x / size.y), int(Tiny.y));
    match.frameTime = 0.05f;
    match.Deploy();
    EndProtection(match);
    const auto& points = MatchManager::Instance->conquestPoints;
    points[1]->Take({0, HumanTeam});
    points[2]->Take({0, HumanTeam});
    points[4]->Take({1, AlienTeam});
    const Vector3 here = points[0]->offlinePlayerTarget;
    PutOnGround(Me(), here, HeadingOf(Along(points[2]->Object().Position() - here)));
    match.Run(0.1f);
    int place = 0;
    for (Player* robot : Players::All())
      if (!robot->isMine) {
        // Multiplying by 37 and wrapping at 80 scatters the robots without chance: the numbers go
        // -40 and 24, then -3 and 27, then 34 and 30.
        PutAhead(*robot, float(place * 37 % 80 - 40), float(24 + place * 3), 130);
        place++;
      }
    // Placed anew after the loop, for this is the one that the own robot aims at.
    PutAhead(Enemy(), 3, 32, 150);
    HUDMatch::Other(true).killstreak = 7;
    match.Run(1);
    AimAt(match, Enemy().centerPosition);
  }

  static Player& Me() { return *Player::LocalPlayer; }
  static Player& Enemy(int number = 0) { return HUDMatch::Other(false, number); }

  void Fight() {
    Destroy(Enemy(1), HUDMatch::Other(true), WeaponType::Sniper);
    Destroy(Enemy(2), Me());
    match.Run(1.2f);
    // The damage is the whole shield and a quarter of the full health: 200 for a shield of 100 and
    // a health of 400.
    Me().GotHit(Enemy(3), HitOn(Me(), WeaponType::None, Me().maxShieldCached + Me().maxHealthCached / 4));
    match.Run(0.2f);
    // No time runs after this hit, so a picture taken next shows it just 0.1 s later.
    Enemy().GotHit(Me(), HitOn(Enemy(), WeaponType::MachineGun));
  }

  void Take(const std::string& file) {
    const Vector2 before = Display::Size();
    Enlarge();
    Display::SavePicture(file);
    Display::Resize(int(before.x), int(before.y));
  }

  // The time after the resize lets the HUD follow the new size before a picture is saved. Unlike
  // Take, this leaves the display large.
  void Enlarge() {
    Display::Resize(int(size.x), int(size.y));
    match.Run(0.1f);
  }

  // Everybody at an enemy and without a pause, with guns of many kinds. Nobody dies of it.
  void OpenFire() {
    using enum WeaponType;
    constexpr WeaponType Guns[]{MachineGun, PlasmaRifle, Shotgun, Minigun, RPG,
                                Spre4d,     MultiRocket, MG44,    Doom};
    for (int number = 0; Player * robot : Players::All())
      if (!robot->isMine)
        robot->playerCustomization->SetCustomization(
            PlayerCustomizables::Get(Guns[number++ % std::size(Guns)]), 0);
    Pilot::Current().SetShooting(true);
    // Stays in place after OpenFire returns, so frames run later keep up the fire too. Health,
    // charge and heat are set anew before each frame, and the aim follows enemies as they move.
    // Each living robot but the own needs somebody in its enemyList.
    match.beforeFrame = [] {
      for (int number = 0; Player * robot : Players::All()) {
        if (!robot->IsAlive()) continue;
        robot->health = robot->maxHealthCached = 1e5f;
        robot->ActiveCarGun()->RechargeNow();
        robot->ActiveCarGun()->currentOverheatValue = 0;
        if (robot->isMine) continue;
        robot->gunTarget = robot->enemyList[number++ % robot->enemyList.size()]->centerPosition;
        robot->gunEulerAngles = EulerOf(Along(robot->gunTarget - robot->centerPosition));
        robot->shooting = true;
      }
    };
    match.Run(2);
  }

  // The assignment hands its value to Run, so the time that passes is one frame of 1/30 s; later
  // runs keep that step.
  void RunFrame() { match.Run(match.frameTime = 1 / 30.f); }

  void TakeAll(const std::string& prefix) {
    Take(prefix + "driving.png");
    Fight();
    Take(prefix + "fight.png");
    Pilot::Current().SetShooting(true);
    Zones::Instance->outOfBoundsList.push_back({Box::Around(Me().centerPosition, {30, 30, 30})});
    Enemy(3).ActiveCarGun()->SetWeaponType(WeaponType::RPG11);
    Enemy(3).playerLockingOnto = Me();
    AimAt(match, Enemy().centerPosition + Up * 4);
    match.Run(0.8f);
    Take(prefix + "alerts.png");
    Pilot::Current().SetShooting(false);
    // What was set up for the alerts is undone, or it would reach into the pictures after them.
    Zones::Instance->outOfBoundsList.pop_back();
    Enemy(3).playerLockingOnto = nullptr;
    Me().SetMaxHealth();
    Me().playerCustomization->SetCustomization(PlayerCustomizables::Get(WeaponType::Sniper), 0);
    match.Run(1);
    AimAt(match, Enemy().centerPosition);
    Pilot::Current().ToggleAiming();
    match.Run(2);
    Take(prefix + "aiming.png");
    match.End(Me().team);
    match.Run(9);
    Take(prefix + "roundup.png");
  }

 private:
  static constexpr Vector2 Tiny{160, 90};  // between pictures, which saves most of the time
  Vector2 size;
  HUDMatch match;
};
