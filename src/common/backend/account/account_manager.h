// The player's account: balances, level and standing. Everything can be asked before anybody is logged in.
// The record itself is in AccountState, and AccountLogin and AccountRequests talk to the backend.
#pragma once
#include "backend/account/account_state.h"
#include "backend/account/rank_tables.h"
#include "base/event.h"
#include "objects/component.h"

class AccountManager : public Component, public RankTables {
  MEMBERS(AccountManager);

  static const AccountInfo& Info() { return AccountState::Current().accountInfo; }
  static const std::string& Username() { return AccountState::Current().loggedInUsername; }
  static bool LoggedIn() { return !Username().empty(); }
  static bool HasRecord() { return Info().id != 0; }  // before that nobody can say what is owned
  static bool Banned() { return !Info().banReason.empty(); }
  static std::string BanNotice();
  static bool RegistrationRequired();  // of a guest who has played enough

  // As of the last record, also one of an earlier run.
  static int Gold();
  static int Credits();
  static std::int64_t XP();
  static int Rank() { return GetRankForXP(XP()); }

  static int PlayerAge();
  static void SetPlayerAge(int age);
  static float xpMultiplierFactor() { return Info().xpMultiplierFactor; }
  static double timespanRemainingOnXPMultiplier();  // seconds, below 0 once it has ended
  static float secondsRemainingOnXPMultiplier();    // the same, but 0 without a boost

  static void ResetAccountInfo();  // to that of nobody

  static void ApplyAccountInfoToGame();
  static inline Event<> recordApplied;

 private:
  void Created() override;
  void KeepSale();
  void ReportQuitting();
};
