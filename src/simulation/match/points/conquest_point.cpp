/*
 * Counts the robots inside a conquest point ten times a second and moves the point's value between
 * the two teams' ends. Each machine counts, but past that step only the master goes on: it passes
 * the counts to Advanced, which works on a copy, and hands the result to Take. Take stores it and
 * reports a new owner. A settled point keeps its value and counts nobody.
 */
#include "match/points/conquest_point.h"

#include "base/easing.h"
#include "core/colors.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

COMPONENT(ConquestPoint);

constexpr float TimeBetweenChecks = 0.1f;

// The comparison yields 0 or 1, which serves as the team's number.
static int SideOf(float value) {
  return value == CaptureState::Neutral ? NoTeam : value > CaptureState::Neutral;
}

// First the larger team pulls the value towards its end, at a speed read from the curve by its
// lead: 3 against 1 is read at 2. Equal teams leave it where it is.
CaptureState Advanced(CaptureState state, int teamZero, int teamOne, float seconds,
                      const GameGeneralSettings& tuning) {
  float& value = state.ownerTeamValue;
  const int majority = teamOne > teamZero ? AlienTeam : teamZero > teamOne ? HumanTeam : NoTeam;
  if (majority != NoTeam) {
    const float lead = static_cast<float>(std::abs(teamOne - teamZero));
    value = Toward(value, static_cast<float>(majority),
                   seconds * tuning.conquestCaptureSpeedVsPlayersCurve.At(lead));
  }
  // Ownership is won only at the very end but outlasts a partial loss. Team 1 still owns the point
  // at 0.6, and loses it at 0.5 or below.
  if (value == 0 || value == 1)
    state.OwnerTeam = SideOf(value);
  else if (SideOf(value) != state.OwnerTeam)
    state.OwnerTeam = NoTeam;

  // An empty point drifts back to its owner's end, or to the middle if it has none. An owner in
  // the majority gets this step on top of the one above.
  const bool isHeld = state.OwnerTeam != NoTeam;
  if (teamZero + teamOne == 0 || (isHeld && majority == state.OwnerTeam))
    value = Toward(value, isHeld ? static_cast<float>(state.OwnerTeam) : CaptureState::Neutral,
                   seconds * tuning.conquestCaptureSpeedPerPlayer);
  return state;
}

void ConquestPoint::Created() {
  offlinePlayerTarget = Object().Position();
  for (const auto& child : Object().Children()) spawns.push_back(child->World());
  Every(TimeBetweenChecks, &ConquestPoint::UpdatePlayersInRadius);
}

Vector3 ConquestPoint::TagPosition() const {
  constexpr float Height = 8;
  return Object().Position() + Up * Height;
}

bool ConquestPoint::PlayerInRadius(const Player& player) const {
  const Vector3 place = player.Object().Position();
  return captureBounds ? captureBounds->Holds(place) : Distance(place, Object().Position()) <= captureRadius;
}

bool ConquestPoint::IsSettled() const {
  return OwnerTeam != NoTeam && Gamemodes::CurrentGamemode().pointsStayCaptured;
}

int ConquestPoint::EnemiesInRadius() const {
  return Player::LocalPlayer ? InRadius(Player::LocalPlayer->team == HumanTeam ? AlienTeam : HumanTeam) : 0;
}

int ConquestPoint::DominatingTeam() const {
  return teamZeroInRadius == teamOneInRadius ? NoTeam : teamOneInRadius > teamZeroInRadius;
}

Color ConquestPoint::UIColor() const {
  const int side = SideOf(ownerTeamValue);
  if (side == NoTeam || !Player::LocalPlayer) return {};
  return side == Player::LocalPlayer->team ? Colors::Current().teamColor : Colors::Current().enemyColor;
}

void ConquestPoint::Take(const CaptureState& state) {
  ownerTeamValue = state.ownerTeamValue;
  // The new owner is stored before the event is raised, so listeners find it in the point and get
  // the old one beside it.
  const int before = std::exchange(OwnerTeam, state.OwnerTeam);
  if (OwnerTeam != before) ownerChanged.Raise(*this, before);
}

// A robot that is still protected at its spawn point takes nothing.
bool ConquestPoint::Counts(const Player& player) const {
  return player.IsOnMap() && player.movedSinceSpawned && PlayerInRadius(player);
}

void ConquestPoint::UpdatePlayersInRadius() {
  // Cleared before the early return, so a point that has just been settled doesn't keep its last
  // counts.
  teamZeroInRadius = teamOneInRadius = 0;
  if (IsSettled() || !MatchManager::Instance) return;
  for (const Player* robot : Players::All())
    if (Counts(*robot)) (robot->team == HumanTeam ? teamZeroInRadius : teamOneInRadius)++;
  if (!IsMasterClient()) return;

  Take(Advanced(*this, teamZeroInRadius, teamOneInRadius, TimeBetweenChecks, GameSettings::General()));
}
