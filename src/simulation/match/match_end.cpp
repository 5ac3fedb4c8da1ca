// Who has won, what that pays, and what the backend is told.
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/account/match_report.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "base/store.h"
#include "bots/offline_player.h"
#include "core/session.h"
#include "device/partners.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "match/round_rules.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "tuning/gamemodes.h"

namespace {
constexpr size_t MapsOnOffer = 3;
constexpr const char* FirstGamesKey = "FirstOfflineGamesPlayed";

std::vector<std::string> MapsToOffer(int winner) {
  if (const std::vector<std::string> ownWay = MatchMode::Current().NextMaps(winner); !ownWay.empty())
    return ownWay;
  const RoomState& room = RoomState::Current();
  if (!room.MapVoting) return std::vector(MapsOnOffer, room.Map);
  return NetworkManager::GetRandomMapsToVote(room.Gamemode);
}

bool IsSoundOffer(const std::vector<std::string>& maps) {
  return maps.size() <= MapsOnOffer && std::ranges::all_of(maps, NetworkManager::IsPlayableMap);
}

bool HasWon(const Player& robot, int winner) {
  return winner != NoWinner && winner == (Gamemodes::TwoTeams() ? robot.team : robot.playerID);
}

// Or it would pay to look on while the bots win. In a battle royale the last one may have done nothing but
// hide, and among people a whole side wins.
int WinBonusOf(const Player& robot) {
  const bool hadPart =
      !RoomClient::IsOffline() || !Gamemodes::TwoTeams() || robot.score > 0 || robot.hasCarriedFlag;
  return hadPart ? MatchResult::WinBonus : 0;
}

MatchResult ResultFor(const Player& robot, int winner) {
  const bool hasTeams = Gamemodes::TwoTeams();
  return {.winner = winner,
          .winnerPlayer = hasTeams ? nullptr : Players::Find(winner),
          .won = HasWon(robot, winner),
          .xpBeforeIncrease = AccountManager::XP(),
          .creditsBefore = AccountManager::Credits()};
}

// By its owner's word, which must not spoil the reports of all others.
float RankedPointsOf(const Player& robot) {
  constexpr float Most = 1e6f;
  return Clamp(RoomClient::PropertiesOf(robot.playerID).Read("rankedPoints", 0.f), 0, Most);
}

// Owner and master each count the moments of a capture, and whose repairs were stopped, and one of them often
// comes to one more. The score stands, and the roundup's lines have to add up to it.
void SettleTallies(Player& robot) {
  int missing = robot.score;
  for (const auto& [category, tally] : robot.pointsForMatch) missing -= tally.pointsTotal;
  int& points = robot.pointsForMatch[robot.pointsForMatch.contains("objective") ? "objective" : "kills_extra"]
                    .pointsTotal;
  points = std::max(0, points + missing);
}

void NoteCompletion(const Player& robot, bool won) {
  Analytics::Note("match_completed",
                  {{"time", Clock::Now()},
                   {"fps", NetworkManager::Instance ? NetworkManager::Instance->AverageInGameFPS() : 0.f},
                   {"ping", RoomClient::RoundTrip()},
                   {"offline", RoomClient::IsOffline()},
                   {"playercount", static_cast<int>(RoomClient::Members().size())},
                   {"rank", AccountManager::Rank()},
                   {"won", won},
                   {"kills", robot.kills},
                   {"deaths", robot.deaths},
                   {"score", robot.score}});
}
}  // namespace

void MatchManager::FinishMatch(int winner) {
  RoomState::Set(&RoomState::MatchInProgress, false);
  // Before the call, so that everybody has the final score for the report. Bots have it too, or a person
  // would lead the table after each win, whoever has won it.
  for (Player* robot : Players::All()) {
    if (!HasWon(*robot, winner)) continue;
    const int bonus = WinBonusOf(*robot);
    robot->IsBot() ? robot->SetScore(robot->score + bonus) : robot->AddScore(bonus);
  }
  CallAll<&MatchManager::RpcMatchFinished>(winner, MapsToOffer(winner));
}

void MatchManager::OfferMaps(std::vector<std::string> maps) {
  if (!IsSoundOffer(maps)) return Log::Warning("ignored: a vote on maps that this game doesn't have");
  if (maps == mapsToVoteFor) return;
  mapsToVoteFor = std::move(maps);
  Player::LocalPlayer->Publish({{"votedmap", NoVote}});
}

void MatchManager::RpcMatchFinished(int winningTeamOrPlayer, std::vector<std::string> mapsToVote) {
  if (MatchStartingSoon()) return Log::WarnOnce("ignored: an end of the match before its start");
  const bool isKnown = std::exchange(matchFinished, true);
  Player* robot = Player::LocalPlayer;
  if (!robot) return;  // who is still on the way in looks whether it is over
  OfferMaps(std::move(mapsToVote));
  // A master may lose its role in the moment in which it ends the match: then the next one ends it for all.
  if (isKnown) return Log::WarnOnce("ignored: a second end of the same match");
  if (RoomClient::IsMaster()) OpenRoom();

  result = ResultFor(*robot, winningTeamOrPlayer);
  if (result.won)
    robot->TallyPoints("win", WinBonusOf(*robot));
  else if (result.winner >= 0)
    robot->TallyPoints("loss", 0);
  SettleTallies(*robot);
  result.xpEarned = static_cast<int>(Round(myXPFactorThisRound * static_cast<float>(robot->score)));
  NoteCompletion(*robot, result.won);
  GetMatchFinishedPoints(result.Outcome());

  if (RoomClient::IsOffline() && Session::Current().inFirstOfflineGames) {
    SealedStore().Write(FirstGamesKey, SealedStore().Read(FirstGamesKey, 0) + 1);
    After(SecondsToVote, &MatchManager::LeaveFirstOfflineGame);
  }
  After(SecondsToNextMap, &MatchManager::SelectNextMap);
  matchEnded.Raise(result);
}

// A quick win after another match brings only a part of its bonus, and just the backend knows how much.
void MatchManager::ShowWhatWasPaid() {
  const std::int64_t paid = AccountManager::XP() - result.xpBeforeIncrease;
  if (!matchFinished || !result.won || !Player::LocalPlayer || paid <= 0 || paid >= result.xpEarned) return;
  const float missing = static_cast<float>(result.xpEarned - paid) / myXPFactorThisRound;
  int& bonus = Player::LocalPlayer->pointsForMatch["win"].pointsTotal;
  bonus = std::max(0, bonus - static_cast<int>(Round(missing)));
  result.xpEarned = static_cast<int>(paid);
}

// A newcomer is shown the menu rather than a vote.
void MatchManager::LeaveFirstOfflineGame() {
  Session::Current().inFirstOfflineGames = false;
  NetworkManager::LeaveToMainMenu();
}

void MatchManager::ForgetFinishedMatch() {
  matchFinished = false;
  mapsToVoteFor.clear();
  Cancel(&MatchManager::SelectNextMap);
  if (!Player::LocalPlayer) return;
  Player::LocalPlayer->scoreForClasses = {};
  Player::LocalPlayer->timePlayerLoaded = Clock::Now();
}

void MatchManager::GetMatchFinishedPoints(MatchOutcome outcome) {
  const bool hasWon = outcome == MatchOutcome::Won;
  const Player* robot = Player::LocalPlayer;
  if (!Instance || !robot || robot->team == NoTeam) return;
  // A brain that stands in plays far faster than people do, and overnight.
  if (robot->Object().Find<OfflinePlayer>()) return;
  MatchReport report{
      .score = robot->score,
      .won = hasWon,
      .tied = outcome == MatchOutcome::Undecided || !robot->hasSpawned,  // who came too late only watched
      .playerCount = static_cast<int>(RoomClient::Members().size()),
      .rankedTier = RoomState::Current().RankPoints,
      .map = Instance->ThisScene,
      .xpMultiplier = Instance->myXPFactorThisRound,
      .player = {{.classScores = {robot->scoreForClasses.begin(), robot->scoreForClasses.end()},
                  .kills = robot->kills,
                  .deaths = robot->deaths,
                  .timeInMatch = Clock::Since(robot->timePlayerLoaded)}},
      .offlineMode = RoomClient::IsOffline(),
      .replacesOnlineMatch = RoomClient::IsOffline() && NetworkManager::ReplacesOnlineMatch(),
      .left = !Instance->matchFinished,
  };
  for (const Player* other : Players::All())
    ((other->team == robot->team) == hasWon ? report.winnerRankPoints : report.loserRankPoints) +=
        RankedPointsOf(*other);
  AccountRequests::MatchFinished(report);
}
