// A place that a side takes by standing in it. The master moves its state; all count who is inside.
#pragma once
#include <optional>
#include <vector>

#include "base/event.h"
#include "objects/component.h"

class Player;
struct GameGeneralSettings;

struct CaptureState {
  MEMBERS(CaptureState);
  static constexpr float Neutral = 0.5f;
  FIELD(float, ownerTeamValue) = Neutral;  // 0 is all team 0's, 1 all team 1's
  FIELD(int, OwnerTeam) = -1;              // from reaching its end until the value is back in the middle

  float Progress() const { return std::fabs(ownerTeamValue - Neutral) * 2; }
};

// With so many robots of each team inside for so long.
CaptureState Advanced(CaptureState state, int teamZero, int teamOne, float seconds,
                      const GameGeneralSettings& tuning);

class ConquestPoint : public Component, public CaptureState {
  MEMBERS(ConquestPoint);
  FIELD(int, pointID) = 0;
  FIELD(float, captureRadius) = 15;
  static inline Event<ConquestPoint&, int> ownerChanged;  // and the owner before; on every machine

  std::optional<Box> captureBounds;  // instead of the radius
  Vector3 offlinePlayerTarget;       // where bots drive, since its middle may lie inside a thing
  std::vector<Pose> spawns;          // in a scene, its children
  int teamZeroInRadius = 0, teamOneInRadius = 0;

  std::string Name() const { return {static_cast<char>('A' + pointID)}; }
  Vector3 TagPosition() const;  // where its marker floats
  bool PlayerInRadius(const Player& player) const;
  bool Counts(const Player& player) const;  // towards taking it
  bool IsSettled() const;                   // taken, in a mode where that is for good
  int InRadius(int team) const { return team == 0 ? teamZeroInRadius : teamOneInRadius; }
  int EnemiesInRadius() const;  // of the local robot
  int DominatingTeam() const;   // -1 where both are as many
  Color UIColor() const;        // of the side that it leans to, as friend or foe

  void Take(const CaptureState& state);

 private:
  void Created() override;
  void UpdatePlayersInRadius();
};
