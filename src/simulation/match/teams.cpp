// Which side a newcomer is put on, and who is in the room.
#include "base/random.h"
#include "core/session.h"
#include "match/match_manager.h"
#include "match/room_state.h"
#include "matchmaking/network_manager.h"
#include "player/player.h"
#include "tuning/gamemodes.h"

static void PublishNamesWithout(const Player* leaver) {
  std::string names;
  for (const Player* robot : NetworkManager::Players())
    if (robot != leaver) names += robot->profileName + ",";
  RoomState::Set(&RoomState::PlayersOnline, names);
}

int MatchManager::GetBestTeamNumberForPlayer(const Player& player) {
  // The tutorial is for shooting, so it has more enemies than friends.
  const Player* learner = Session::Current().inTutorial ? Player::LocalPlayer.Get() : nullptr;
  if (learner && learner != &player && learner->team != NoTeam && Chance().Whole(0, 3) == 1)
    return 1 - learner->team;
  const auto sizeOf = [&](int team) {
    return std::ranges::count_if(NetworkManager::Players(), [&](const Player* robot) {
      return robot->team == team && robot->playerID != player.playerID;
    });
  };
  return sizeOf(AlienTeam) < sizeOf(HumanTeam) ? AlienTeam : HumanTeam;
}

void MatchManager::PlayerJoined(Player& player) {
  if (!NetworkManager::IsMasterClient()) return;
  if (player.team == NoTeam) {
    const bool isCampaign = Gamemodes::CurrentGamemode().gamemode == Gamemode::Campaign;
    player.PublishTeam(isCampaign && player.isMine ? HumanTeam : GetBestTeamNumberForPlayer(player));
  }
  PublishNamesWithout(nullptr);
}

void MatchManager::PlayerLeft(Player& player) {
  PublishNamesWithout(&player);
}
