// What a game mode does in ways of its own; this base is a mode that has none. Its class is found by its name
// in Gamemode: that of Conquest is ConquestMode. One stands beside the MatchManager for as long as the map.
#pragma once
#include <optional>

#include "base/easing.h"
#include "catalogue/part_types.h"
#include "network/rooms/network_view.h"
#include "tuning/gamemode.h"

class Player;

// Idle is for bots without an enemy. An objective also draws
// those that care for it from a fight, and a duty draws all.
enum class GoalPriority { Idle, Objective, Duty };

// Where a bot is wanted.
struct BotGoal {
  Vector3 place;
  float radius = 0;  // within which it is there
  GoalPriority priority = GoalPriority::Idle;
};

class MatchMode : public NetworkComponent {
  MEMBERS(MatchMode);
  static MatchMode& Current();
  static void Begin(SceneObject& match);  // that of the room

  // On every machine.
  virtual void LayOut() {}  // adds to the map, whose places are known
  virtual std::optional<BotGoal> GoalFor(const Player&) const { return std::nullopt; }
  // None leaves it what it chose.
  virtual std::optional<MovementType> MovementOf(const Player&) const { return std::nullopt; }
  virtual bool FindsParts() const { return false; }  // everybody starts bare, and lives off what lies about
  virtual std::optional<int> HighestLevelOfBotParts() const { return std::nullopt; }
  virtual float FightingRange() const { return NoLimit; }  // beyond it bots only fight who hurts them
  virtual bool IsInPlay(Vector3) const { return true; }
  virtual bool SpawnsAtBases(int robotCount) const;  // each side at its own, and the bases are theirs

  // On the master. A round restarts, then opens, and ticks until it is decided.
  virtual bool WaitsForPlayers() const { return false; }
  virtual float Countdown() const { return 10; }
  virtual void RoundRestarts(float /*seconds*/) {}
  virtual bool LinesUp(Player&, float /*seconds*/) { return false; }  // else it comes in by itself
  virtual void RoundOpens() {}
  virtual void Tick() {}
  virtual std::optional<Vector3> SpawnPlace(const Player&) const { return std::nullopt; }
  virtual std::vector<std::string> NextMaps(int /*winner*/) const { return {}; }  // else a vote among all
};

// Stands for its COMPONENT: a name that no Gamemode has would never be found.
#define MATCH_MODE(Name)                       \
  static_assert(Gamemode::Name >= Gamemode{}); \
  COMPONENT(Name##Mode)
