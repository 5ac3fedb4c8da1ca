/*
 * Plays an offline match with its HUD for a test. The constructor sets language and device before
 * the match starts; Deploy then brings the robots in, and Kill and End make things happen that the
 * HUD should show. Each of them runs a few frames at the end, so that the screen has caught up on
 * return.
 */
#include "support/test_hud.h"

#include <stdexcept>

#include "hud/hud.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "room/players.h"
#include "room/room_state.h"
#include "support/test_fight.h"

HUDMatch::HUDMatch(const DirectStart& start, DeviceKind device, const std::string& language) {
  if (!language.empty()) LanguageManager::Choose(language);
  Device::kind = device;
  HUD::PlaceEvenUnseen();
  StartMatch(*this, start);
  Run(0.2f);
}

void HUDMatch::StayOnSide() {
  if (IsOnScreen("ChooseTeam")) Click(Player::LocalPlayer->team == AlienTeam ? "Alien/Join" : "Human/Join");
}

Player& HUDMatch::Deploy() {
  Player& robot = SpawnIn(*this);
  Run(0.6f);
  return robot;
}

Player& HUDMatch::Other(bool onOwnSide, int number) {
  for (Player* robot : Players::All())
    if (!robot->isMine && robot->SameTeamAs(*Player::LocalPlayer) == onOwnSide && number-- == 0)
      return *robot;
  throw std::runtime_error("the match has no such robot");
}

void HUDMatch::Kill(Player& victim, Player& killer) {
  EndProtection(*this);
  Destroy(victim, killer, killer.activeWeaponType);
  Run(0.05f);
}

void HUDMatch::End(int winner) {
  RoomState::Set(&RoomState::MatchInProgress, false);
  if (Player::LocalPlayer->team == winner) Player::LocalPlayer->AddScore(MatchResult::WinBonus);
  MatchManager::Instance->RpcMatchFinished(winner, {"NEWMARS", "Rift", "NEWWINTER"});
  Run(0.05f);
}
