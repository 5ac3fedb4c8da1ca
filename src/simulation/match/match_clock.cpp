// From countdown to round to countdown. All that the master goes by stands in the room's properties, so that
// another one can carry on in any second.
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "core/colors.h"
#include "core/notices.h"
#include "core/session.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "match/points/conquest_point.h"
#include "match/round_rules.h"
#include "network/rooms/room_client.h"
#include "objects/per_game.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

namespace {
constexpr float WaitForPlayers = 99999;
constexpr float BreakBetweenRounds = 5;
// The time that remains is set to the first when a round ends, and falls on to the second if no map follows.
constexpr float RoundEnded = -5, NoNextMapCame = -35;

bool WaitsForPlayers() {
  return MatchMode::Current().WaitsForPlayers() || MatchManager::InRankedGame();
}

// Whoever still loads the map has no robot yet. Offline it is the person that the match waits for.
bool LacksPlayers() {
  return WaitsForPlayers() && !RoomClient::IsOffline() &&
         std::ssize(Players::All()) < MatchManager::PlayersNeeded();
}

bool IsDeserted(int team) {
  return !RoomClient::IsOffline() && Gamemodes::TwoTeams() &&
         std::ranges::count(Players::All(), team, &Player::team) == 0;
}

// Some may have left during the countdown.
bool LacksRivals() {
  return LacksPlayers() || (WaitsForPlayers() && (IsDeserted(HumanTeam) || IsDeserted(AlienTeam)));
}

// Whoever is still in the garage keeps nobody waiting who has come in.
bool HasEnoughPlayers() {
  const bool isSomebodyThere = RoomClient::IsOffline()
                                   ? Player::LocalPlayer && Player::LocalPlayer->IsAlive()
                                   : std::ranges::any_of(Players::All(), &Player::IsAlive);
  return isSomebodyThere && MatchManager::PlayersReady() >= MatchManager::PlayersNeeded();
}

void EndWarmupIfEnoughPlayers(MatchManager& match) {
  constexpr float Offline = 2, Least = 15;
  if (!MatchManager::Warmup() || !WaitsForPlayers() || !HasEnoughPlayers()) return;
  const float countdown = std::max(MatchMode::Current().Countdown(), Least);
  match.RestartMatchInTime(RoomClient::IsOffline() ? Offline : countdown, false);
}

float RoundLength() {
  constexpr float ForNewcomers = 300;
  const bool isFirstGame = RoomClient::IsOffline() && Session::Current().inFirstOfflineGames;
  return isFirstGame ? ForNewcomers : Gamemodes::CurrentGamemode().timeInMinutes * 60;
}

std::array<float, 2> Scores() {
  return {RoomState::Current().TeamZeroKills, RoomState::Current().TeamOneKills};
}

const Standing& StandingNow(float timeRemaining) {
  Standing& standing = PerGame<Standing>();  // keeps its list from frame to frame
  standing.scores = Scores();
  standing.pointsToWin = RoomState::Current().PointsToWin;
  standing.roundsPlayed = RoomState::Current().CurrentRound;
  standing.timeRemaining = timeRemaining;
  standing.timeSinceStart = MatchManager::TimeSinceMatchStart();
  standing.contenders.clear();
  for (const Player* robot : Players::All())
    standing.contenders.push_back({robot->playerID, robot->team, robot->kills, robot->IsAlive()});
  return standing;
}

void ClearCounters(Player& robot) {
  robot.kills = robot.deaths = 0;
  robot.SetScore(0);
  robot.PublishKillstreak(0);
  robot.Publish({{"kills", 0}, {"deaths", 0}, {"score", 0}});
}

void ShowInColour(Color colour, const char* text, float seconds) {
  Notices::centreText.Raise(Text("<color=#", Colors::RGBToHex(colour), ">", Translate(text), "</color>"),
                            seconds);
}

void ShowRoundResult(int team) {
  constexpr float Shown = 4;
  constexpr Color Grey{0.5f, 0.5f, 0.5f};
  if (team == NoWinner)
    ShowInColour(Grey, "ROUND TIE", Shown);
  else if (Player::LocalPlayer && Player::LocalPlayer->team == team)
    ShowInColour(Colors::Current().teamColor, "ROUND WON", Shown);
  else
    ShowInColour(Colors::Current().enemyColor, "ROUND LOST", Shown);
}

void ShowTeammatesRespawned(const ConquestPoint& point) {
  constexpr float Shown = 3;
  Notices::centreText.Raise(
      Text("<size=30><color=#", Colors::RGBToHex(Colors::Current().teamColor), ">",
           Translate("OBJECTIVE [[x]] CAPTURED - TEAMMATES RESPAWNED", point.Name()), "</color></size>"),
      Shown);
}
}  // namespace

float MatchManager::StartDelay() const {
  constexpr float ForTutorial = 1;
  if (Session::Current().inTutorial) return ForTutorial;
  const float countdown = MatchMode::Current().Countdown();
  if (!WaitsForPlayers()) return countdown;
  return RoomClient::IsOffline() || LacksPlayers() ? WaitForPlayers : countdown;
}

void MatchManager::RestartMatch() {
  constexpr float Offline = 2;
  if (LacksPlayers()) return MatchInProgress() ? EndDeserted() : BeginMatch(false);
  const bool isQuick = RoomClient::IsOffline() && !WaitsForPlayers();
  RestartMatchInTime(isQuick ? std::min(Offline, StartDelay()) : StartDelay(), false);
}

void MatchManager::TakeOut(Player& robot) {
  robot.health = robot.shield = 0;
  robot.PublishVitals();
}

void MatchManager::RestartMatchInTime(float seconds, bool fromStart) {
  newRoundQueued = false;
  Cancel(&MatchManager::RestartMatch);
  if (!RoomClient::IsMaster()) return;
  const bool isNewMatch = RoomState::Current().CurrentRound == 0;
  SetTimeRemaining(RoundLength());
  if (isNewMatch) {
    RoomState::Set(&RoomState::TeamZeroKills, 0);
    RoomState::Set(&RoomState::TeamOneKills, 0);
    RoomState::Set(&RoomState::MatchInProgress, false);
  }
  RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time() + seconds);
  for (ConquestPoint* point : conquestPoints) point->Take({});
  MatchMode::Current().RoundRestarts(seconds);

  // All leave the field before any comes back, or old places would decide the new ones.
  std::vector<Player*> returning;
  for (Player* robot : Players::All()) {
    if (isNewMatch) ClearCounters(*robot);
    if (MatchMode::Current().LinesUp(*robot, seconds)) continue;
    if (!fromStart && (robot->IsAlive() || RoomClient::IsOffline()))
      returning.push_back(robot);
    else
      TakeOut(*robot);
  }
  for (Player* robot : returning) robot->health = 0;
  AutobalanceTeams();
  for (Player* robot : returning) robot->RespawnThisPlayer(true);
}

void MatchManager::RespawnEveryone() {
  for (Player* robot : Players::All())
    if (!robot->IsAlive()) robot->RespawnThisPlayer(true);
}

void MatchManager::SetTimeRemaining(float seconds) {
  timeRemaining = timeRemainingInRoom = seconds;
  timeLastUpdatedTimeRemaining = Clock::Now();
  RoomState::Set(&RoomState::TimeRemaining, seconds);
}

// The master before may have written anything, and the match must be able to go on and to end.
void MatchManager::HoldMapAndPace() {
  constexpr float SlowestTime = 0.25f, FastestTime = 4;
  const RoomState& room = RoomState::Current();
  if (!IsNamed(room.Map, ThisScene)) RoomState::Set(&RoomState::Map, ThisScene);
  if (room.TimeScale < SlowestTime || room.TimeScale > FastestTime) RoomState::Set(&RoomState::TimeScale, 1);
}

void MatchManager::HoldRoomToRules() {
  constexpr double LongestCountdown = 30;
  constexpr int MostOvertimes = 4;
  HoldMapAndPace();
  const RoomState room = RoomState::Current();
  const GamemodeRules& rules = Gamemodes::CurrentGamemode();
  if (room.MatchStartTime - RoomClient::Time() > (WaitsForPlayers() ? WaitForPlayers : LongestCountdown))
    RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time() + StartDelay());
  RoomState::Set(&RoomState::PointsToWin,
                 std::clamp(room.PointsToWin, rules.pointsToWin, rules.pointsToWin * MostOvertimes));
  const auto mostPoints = static_cast<float>(std::max(RoomState::Current().PointsToWin, rules.roundCount));
  RoomState::Set(&RoomState::TeamZeroKills, Clamp(room.TeamZeroKills, 0, mostPoints));
  RoomState::Set(&RoomState::TeamOneKills, Clamp(room.TeamOneKills, 0, mostPoints));

  const bool isOver = matchFinished && !MatchStartingSoon();
  if (isOver) RoomState::Set(&RoomState::MatchInProgress, false);
  // One that makes sense stays untouched, since a full clock says that the round has yet to be opened.
  const float most = isOver ? RoundEnded : RoundLength();
  if (room.TimeRemaining > most) SetTimeRemaining(most);
  OpenRoom();
}

void MatchManager::FollowClock() {
  constexpr float Jitter = 0.3f;  // of the line: a clock that followed it would go back and forth
  const float inRoom = RoomState::Current().TimeRemaining;
  const bool isNews = std::exchange(timeRemainingInRoom, inRoom) != inRoom;
  if (isNews && std::fabs(timeRemaining - inRoom) > Jitter) timeRemaining = inRoom;

  const bool isStartingSoon = MatchStartingSoon();
  if (isNews || isStartingSoon) timeLastUpdatedTimeRemaining = Clock::Now();
  if (isStartingSoon && matchFinished) ForgetFinishedMatch();
  // A learner may take all the time of the world.
  if (!isStartingSoon && !Session::Current().inTutorial) timeRemaining -= Clock::FrameTime();
  if (!std::exchange(wasStartingSoon, isStartingSoon) || isStartingSoon) return;
  roundStarted.Raise();
}

bool MatchManager::IsNeglected() {
  constexpr float Patience = 6;
  return Instance && Clock::Since(Instance->timeLastUpdatedTimeRemaining) > Patience;
}

void MatchManager::FollowLead() {
  if (!MatchInProgress() || MatchStartingSoon()) {
    winningTeam = NoWinner;
    return;
  }
  const int leader = LeaderOf(Scores());
  if (leader == NoWinner || !Gamemodes::TwoTeams() ||
      Gamemodes::CurrentGamemode().winType == WinType::PlayersEliminated)
    return;
  if (std::exchange(winningTeam, leader) != leader) leadChanged.Raise(leader);
}

void MatchManager::RunClock() {
  constexpr float ReportInterval = 1;
  if (Clock::Since(timeLastSkillBalanced) >= GameSettings::General().timeBetweenSkillBalance) {
    timeLastSkillBalanced = Clock::Now();
    SkillBalanceTeams();
  }
  if (MatchStartingSoon()) return EndWarmupIfEnoughPlayers(*this);

  if (timeRemainingInRoom > RoundEnded)
    RunRound();
  else if (MatchInProgress())
    QueueNextRound();
  else if (timeRemaining <= NoNextMapCame)
    GoOnAfterMatch();
  if (Clock::Since(timeLastUpdatedTimeRemaining) >= ReportInterval) SetTimeRemaining(timeRemaining);
}

// A master that has only just taken over may not have counted the votes yet.
void MatchManager::GoOnAfterMatch() {
  SelectNextMap();
  if (!goingToLoadNextMap) BeginMatch(false);
}

// Goes by the room's clock, which stands full until a master has done this: the last one may have hung.
void MatchManager::OpenRound() {
  MatchMode::Current().RoundOpens();
  SetTimeRemaining(timeRemaining);
}

void MatchManager::RunRound() {
  const GamemodeRules& rules = Gamemodes::CurrentGamemode();
  const bool hasYetToOpen = timeRemainingInRoom == RoundLength();
  if ((hasYetToOpen || !MatchInProgress()) && LacksRivals()) return RestartMatch();
  if (hasYetToOpen) OpenRound();
  MatchMode::Current().Tick();
  ExtendCloseMatch();
  const Standing& standing = StandingNow(timeRemaining);
  // While a battle royale has no two robots, latecomers may still drop in, and nobody has won.
  if (!MatchInProgress() && (Gamemodes::TwoTeams() || !IsWonOutright(rules, standing)))
    RoomState::Set(&RoomState::MatchInProgress, true);
  if (MatchInProgress() && IsRoundOver(rules, standing) && !Session::Current().inTutorial) EndRound(standing);
}

void MatchManager::ExtendCloseMatch() {
  const std::optional<int> goal =
      OvertimeGoal(Gamemodes::CurrentGamemode(), Scores(), RoomState::Current().PointsToWin);
  if (!goal) return;
  RoomState::Set(&RoomState::PointsToWin, *goal);
  CallAll<&MatchManager::RpcOvertime>();
}

void MatchManager::EndRound(const Standing& standing) {
  constexpr int MostRounds = 1000;  // an earlier master may have written anything
  const RoundOutcome outcome = DecideRound(Gamemodes::CurrentGamemode(), standing);
  if (outcome.scoringTeam != NoWinner) AddPoints(outcome.scoringTeam, 1);
  SetTimeRemaining(RoundEnded);
  RoomState::Set(&RoomState::CurrentRound, std::clamp(standing.roundsPlayed, 0, MostRounds) + 1);
  if (outcome.endsMatch) return FinishMatch(outcome.winner);
  CallAll<&MatchManager::RpcAnnouncement>(int(AnnouncementType::TeamWin), outcome.winner);
  QueueNextRound();
}

// Whoever is left of a series has won it and is paid for it, and the next who comes enters a new one.
void MatchManager::EndDeserted() {
  const auto left = Players::All();
  SetTimeRemaining(RoundEnded);
  FinishMatch(left.empty() ? NoWinner : left.front()->team);
}

// Nobody is moved to the empty side so late, and nobody could get the last points from it.
void MatchManager::EndIfDeserted() {
  if (RoomClient::IsMaster() && IsNearGoal() && (IsDeserted(HumanTeam) || IsDeserted(AlienTeam)))
    EndDeserted();
}

void MatchManager::QueueNextRound() {
  if (!std::exchange(newRoundQueued, true)) After(BreakBetweenRounds, &MatchManager::RestartMatch);
}

void MatchManager::RpcAnnouncement(int announcementType, int data) {
  const AnnouncementType type{announcementType};
  if (type == AnnouncementType::TeamWin) {
    ShowRoundResult(data);
    roundEnded.Raise(data);
  } else if (type == AnnouncementType::TeammatesRespawned && data >= 0 && data < std::ssize(conquestPoints)) {
    ShowTeammatesRespawned(*conquestPoints[data]);
  } else {
    Log::WarnOnce("ignored: an announcement that means nothing here");
  }
}

void MatchManager::RpcOvertime() {
  const GamemodeSettings& modes = GameSettings::Modes();
  Notices::centreText.Raise(modes.overtimeAnnounceText, modes.overtimeAnnounceTime);
}
