// The room's properties, typed: RoomState::Current().TeamZeroKills.
// The fields' names are the keys on the wire.
#pragma once
#include <string>

#include "base/event.h"
#include "base/members.h"
#include "tuning/gamemode.h"

class Properties;

struct RoomState {
  MEMBERS(RoomState);
  FIELD(float, TimeRemaining) = -1;  // of the round; below 0 once it has ended
  FIELD(float, TeamZeroKills) = 0;   // points, or rounds won
  FIELD(float, TeamOneKills) = 0;
  FIELD(bool, MatchInProgress) = false;
  FIELD(::Gamemode, Gamemode){};
  FIELD(std::string, Version);
  FIELD(std::string, Map);
  FIELD(double, MatchStartTime) = 0;  // network time
  FIELD(int, PointsToWin) = 0;
  FIELD(std::string, RoomName);  // as the list shows it
  FIELD(std::string, Password);  // says only that there is one, which the server keeps to itself
  FIELD(bool, MapVoting) = true;
  FIELD(float, RankPoints) = -1;  // from 0 on, the room is ranked
  FIELD(int, MaxLevel) = 1000;
  FIELD(float, PlayerHealth) = 1;  // a factor
  FIELD(int, FlagHolder) = -1;
  FIELD(int, CurrentRound) = 0;
  FIELD(std::string, PlayersOnline);  // names, each followed by a comma
  FIELD(bool, HardcoreMode) = false;
  FIELD(int, CurrentCTFZones) = 0;
  FIELD(bool, MobileOnly) = false;
  FIELD(float, TimeScale) = 1;

  bool IsRanked() const { return RankPoints >= 0; }
  bool IsPrivate() const { return !Password.empty(); }

  // Entries of the wrong kind are skipped, and then the answer is false.
  bool Take(const Properties& properties);
  Properties AsProperties() const;

  // Of the room that this client is in, and the defaults outside of one.
  static const RoomState& Current();
  // Set(&RoomState::CurrentRound, 2) reads back at once. It does nothing except on the master.
  template <class T>
  static void Set(T RoomState::*property, const std::type_identity_t<T>& value);
  // On every client, the writer too. The room's mode has become the current one by then.
  static inline Event<> changed;
};
