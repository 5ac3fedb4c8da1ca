// What has been played and not yet reported to the backend. It outlasts the run.
#pragma once
#include <string>
#include <vector>

#include "catalogue/part_types.h"
#include "network/web/web.h"

struct PlayerCustomizable;

// Figures on their way to the backend. They are kept until it has them, also if the game ends meanwhile.
struct SentStatistics {
  WebForm fields;
  bool isReport = false;  // or else another request has them
  void Settle(bool areDoneWith) const;
};

class PlayStatistics {
 public:
  static void CountKill();
  static void CountDeath();
  static bool GotFirstKill();  // of this player's games, on this machine
  static void SetGotFirstKill();
  static int HighestStreak();  // here or on the account
  static void SetHighestStreak(int streak);
  static void ChangePlayer(const std::string& before, const std::string& now);

  static void TrackWeaponDamage(WeaponType weapon, float damage);  // in memory, so cheap enough for each hit
  static float GetTrackedWeaponDamage(WeaponType weapon);
  static void SaveTrackedWeaponDamage();
  static void TrackAndSaveTimeUsingCustomizable(const PlayerCustomizable& part, float seconds);
  static void SaveTimePlayed();

  static SentStatistics SendCounters();  // kills, deaths, time; without consent they are dropped instead
  static float GetSavedWeaponDamage(WeaponType weapon, bool clear);
  static float GetTimeUsingCustomizable(const PlayerCustomizable& part, bool clear);
  static WebForm TakePartUse();  // damage by weapon, time by part
};
