// What has been played and not yet reported to the backend. It outlasts the run.
#pragma once
#include <string>
#include <vector>

#include "catalogue/part_types.h"
#include "network/web/web.h"

struct PlayerCustomizable;

// Figures that were cleared for a request. If that fails they are put back, on top of what has come since.
class SentStatistics {
 public:
  WebForm fields;
  void PutBack() const;

 private:
  friend class PlayStatistics;
  int kills = 0, deaths = 0;
  float seconds = 0;
};

class PlayStatistics {
 public:
  static void CountKill();
  static void CountDeath();
  static int HighestStreak();  // here or on the account
  static void SetHighestStreak(int streak);

  static void TrackWeaponDamage(WeaponType weapon, float damage);  // in memory, so cheap enough for each hit
  static float GetTrackedWeaponDamage(WeaponType weapon);
  static void SaveTrackedWeaponDamage();
  static void TrackAndSaveTimeUsingCustomizable(const PlayerCustomizable& part, float seconds);
  static void SaveTimePlayed();

  static SentStatistics TakeCounters();  // kills, deaths, time; without consent they are dropped instead
  static WebForm TakePartUse();          // damage by weapon, time by part
};
