// The brain of a bot. It stands on the bot's robot and does what a person does with stick, view and buttons.
// Each robot that the NetworkManager places for a bot gets one; disabled, it leaves the robot alone. On the
// robot of this machine it stands in for the person, through the Pilot.
#pragma once
#include "assembly/robot_parts.h"
#include "bots/bot_driver.h"
#include "bots/bot_errand.h"
#include "bots/bot_gunner.h"
#include "bots/bot_lookout.h"
#include "bots/bot_route.h"
#include "bots/bot_skill.h"
#include "objects/component.h"
#include "objects/update_order.h"

// What a bot knows and intends. It begins anew with each life.
struct BotMind {
  BotLookout lookout;
  BotErrand errand;
  BotRoute route;
  BotDriver driver;
  BotGunner gunner;
  bool wantsToMove = false;
  float secondsOutOfBounds = 0;
  BotTimer planning, gunChoice, looting;
};

class OfflinePlayer : public Component, public BotMind {
  MEMBERS(OfflinePlayer);
  static constexpr int order = UpdateOrder::Bots;  // before its robot reads the stick
  static inline Ref<Player> DebugPlayer;           // logs where it wants to go, as any does that is watched
  Ref<Player> player;
  PlayerAttributes attributes;

  void TeamUpdated();                 // also draws new parts
  std::string nametagString() const;  // how it fights, for developers

 private:
  int teamBefore = -1;
  RobotParts ownParts;
  bool hasFoundPart = false;  // for this life
  BotTimer temper, spawnRequest;

  void Created() override;
  void Update() override;
  void AskToSpawn();
  void Fight();
  void Plan();
  void LogPath(bool success) const;
  DrivingOrder NextOrder();
  void Jump();
  void WorkControls();
  void WorkPilot();
  void GiveUpWhenLost();
};
