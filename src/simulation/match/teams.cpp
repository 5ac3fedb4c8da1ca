// Who is on which side, how the sides are kept even, and what they score.
#include "backend/account/rank_tables.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"
#include "core/session.h"
#include "match/match_manager.h"
#include "match/skill_balance.h"
#include "network/rooms/room_client.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_notices.h"
#include "room/room_state.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

static void PublishNamesWithout(const Player* leaver) {
  std::string names;
  for (const Player* robot : Players::All())
    if (robot != leaver) names += robot->profileName + ",";
  RoomState::Set(&RoomState::PlayersOnline, names);
}

static std::vector<Player*> MembersOf(int team) {
  std::vector<Player*> members;
  for (Player* robot : Players::All())
    if (robot->team == team) members.push_back(robot);
  return members;
}

int MatchManager::GetBestTeamNumberForPlayer(const Player& player) {
  if (Gamemodes::CurrentGamemode().cooperative && player.isMine) return HumanTeam;
  // The tutorial is for shooting, so it has more enemies than friends.
  const Player* learner = Session::Current().inTutorial ? Player::LocalPlayer.Get() : nullptr;
  if (learner && learner != &player && learner->team != NoTeam && Chance().Whole(0, 3) == 1)
    return 1 - learner->team;
  const auto sizeOf = [&](int team) {
    return std::ranges::count_if(Players::All(), [&](const Player* robot) {
      return robot->team == team && robot->playerID != player.playerID;
    });
  };
  return sizeOf(AlienTeam) < sizeOf(HumanTeam) ? AlienTeam : HumanTeam;
}

void MatchManager::PlayerJoined(Player& player) {
  playerJoined.Raise(player);
  if (!IsMasterClient()) return;
  if (player.team == NoTeam) player.PublishTeam(GetBestTeamNumberForPlayer(player));
  PublishNamesWithout(nullptr);
}

void MatchManager::PlayerLeft(Player& player) {
  PublishNamesWithout(&player);
  // Those who are left may all be on one side, where nobody would ever die and so be moved.
  After(0, [this] {
    if (RoomClient::IsMaster() && !matchFinished && MayComeIn() && !IsNearlyDecided()) AutobalanceTeams();
  });
  // Only the last of a side leaves the others without an enemy. Who goes later keeps nobody waiting.
  if (player.team == NoTeam || MembersOf(player.team).size() > 1) return;
  constexpr float LongestWayBack = 30;  // after a lost line
  Cancel(&MatchManager::EndIfDeserted);
  After(LongestWayBack, &MatchManager::EndIfDeserted);
}

void MatchManager::AddPoints(int team, float points) {
  if (matchFinished) return;
  const auto score = team == HumanTeam ? &RoomState::TeamZeroKills : &RoomState::TeamOneKills;
  RoomState::Set(score, RoomState::Current().*score + points);
}

// The result of a ranked match goes by the side at its end.
static bool AreSidesSettled() {
  return MatchManager::InRankedGame() && MatchManager::MatchInProgress();
}

// Moves whoever has least to lose: the one with the lowest score of those who wait to come back. Where there
// is no enemy, also somebody who doesn't wait.
void MatchManager::AutobalanceTeams() {
  constexpr int BearableLead = 2;
  if (Session::Current().inTutorial || !Gamemodes::HasEvenTeams() || AreSidesSettled()) return;
  const auto humans = std::ssize(MembersOf(HumanTeam)), aliens = std::ssize(MembersOf(AlienTeam));
  const bool hasNoEnemy = std::min(humans, aliens) == 0 && humans + aliens > 1;
  if (std::abs(humans - aliens) <= BearableLead && !hasNoEnemy) return;
  std::vector<Player*> waiting = MembersOf(humans > aliens ? HumanTeam : AlienTeam);
  if (!hasNoEnemy) std::erase_if(waiting, &Player::IsAlive);
  if (waiting.empty()) return;
  Player& moved = *std::ranges::min(
      waiting, {}, [](const Player* robot) { return std::pair(robot->IsAlive(), robot->score); });
  const bool comesInAnew = moved.IsAlive();
  moved.health = 0;  // or its old place would count when the new one is chosen
  moved.PublishTeam(1 - moved.team);
  if (comesInAnew) moved.RespawnThisPlayer(false);
  Log::Info("Player ", moved.profileName, " was autobalanced to a different team");
  moved.view->Call<&RoomNotices::RpcGlobalChatMessage>(
      To::Owner, "You were switched to the other team to balance it out");
}

void MatchManager::PlayerKilled(Player* killer, Player& killed) {
  if (!IsMasterClient()) return;
  if (Gamemodes::CurrentGamemode().killAddsToScore && killer && killer != &killed && killer->team != NoTeam &&
      killed.team != NoTeam)
    AddPoints(killer->team, 1);
  if (!IsNearlyDecided()) AutobalanceTeams();
}

static std::vector<float> SkillsOf(const std::vector<Player*>& robots) {
  std::vector<float> skills;
  for (const Player* robot : robots)
    skills.push_back(GameSettings::General().skillPointsInTeamBalanceVSRank.At(
        static_cast<float>(RankTables::GetRankForXP(robot->xp))));
  return skills;
}

void MatchManager::SkillBalanceTeams() {
  constexpr float NoticeShown = 10;
  const GameGeneralSettings& tuning = GameSettings::General();
  if (RoomClient::IsOffline() || !Gamemodes::HasEvenTeams() || InPrivateRoom() || matchFinished) return;
  // Nobody's only life is spent among new enemies.
  if (AreSidesSettled() || IsNearlyDecided() || !MayComeIn()) return;
  if (Clock::Since(timeLastSucessfulSkillBalance) < tuning.skillBalanceCooldown) return;
  const std::vector<Player*> humans = MembersOf(HumanTeam), aliens = MembersOf(AlienTeam);
  const auto swap = FairestSwap(SkillsOf(humans), SkillsOf(aliens), tuning.minSkillDifferenceToBalanceTeams);
  if (!swap) return;

  Player *human = humans[swap->first], *alien = aliens[swap->second];
  const auto wasMovedLast = [&](const Player* robot) {
    return std::ranges::count(lastPlayersSkillbalanced, robot, &Ref<Player>::Get) > 0;
  };
  if (wasMovedLast(human) && wasMovedLast(alien))
    return Log::Info("SKIP SKILLBALANCE - ", human->profileName, " AND ", alien->profileName,
                     " SWITCHED LAST TIME");
  timeLastSucessfulSkillBalance = Clock::Now();
  lastPlayersSkillbalanced = {human, alien};
  for (Player* robot : {human, alien}) {
    robot->PublishTeam(1 - robot->team);
    RoomNotices& notices = *robot->Object().Find<RoomNotices>();
    notices.SendCenterTextToPlayer("AUTOBALANCE: You were moved teams", NoticeShown);
    notices.SendGlobalChatMessage("Moved " + robot->profileName + " for autobalance");
    // The countdown must not leave it at the other side's base.
    if (robot->IsAlive() && MatchStartingSoon()) robot->RespawnThisPlayer(true);
  }
}
