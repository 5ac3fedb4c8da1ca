/*
 * Sets up a match with bots: chance and the bots' settings first, then StartMatch, and only then
 * what hangs on objects of the match, the record on the network manager and the brain on the local
 * robot.
 */
#include "support/bot_match.h"

#include "base/random.h"
#include "base/text.h"
#include "bots/offline_player.h"
#include "core/ui_settings.h"
#include "robot/player.h"

BotMatch::BotMatch(const DirectStart& start, const BotWishes& wishes) {
  Chance().Seed(wishes.seed);
  UISettings::Set("BOT_DIFFICULTY", int(wishes.difficulty));
  for (const int side : {HumanTeam, AlienTeam}) {
    UISettings::Set(Text("BOTS_WHEELS_", side), wishes.kinds.wheels);
    UISettings::Set(Text("BOTS_LEGS_", side), wishes.kinds.legs);
    UISettings::Set(Text("BOTS_HELI_", side), wishes.kinds.rotors);
    UISettings::Set(Text("BOTS_WINGS_", side), wishes.kinds.wings);
  }
  StartMatch(*this, start, Bots::Thinking);
  record = NetworkManager::Instance->Object().Add<FightRecord>();
  if (wishes.hasStandIn) Player::LocalPlayer->Object().Add<OfflinePlayer>();
}
