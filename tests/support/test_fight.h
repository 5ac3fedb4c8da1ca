// Hits and kills in a match, without guns:
//
//   OfflineMatch match({.bots = 1});
//   Player& me = SpawnForFight(match);
//   Destroy(*me.enemyList[0], me);
#pragma once
#include "robot/player.h"
#include "support/test_match.h"

void EndProtection(EmptyGame& game);  // returns once every robot can be hurt
Player& SpawnForFight(EmptyGame& game);

// Square on the hull. Only blasts, blows, rams and WeaponType::None go by the amount.
HitReport HitOn(const Player& victim, WeaponType weaponType, float amount = 0);
// On the master, which alone is believed.
void Destroy(Player& victim, Player& killer, WeaponType weaponType = WeaponType::MachineGun);
// Both get that body. Every shot lands square on the hull from 30 m, and nobody reloads: no fight is shorter.
float SecondsToKill(Player& victim, Player& killer, BodyType body, std::optional<WeaponType> otherGun = {});
