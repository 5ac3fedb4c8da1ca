// The player's side against the machines that keep a level, each from its own home.
#include "base/store.h"
#include "catalogue/saved_loadout.h"
#include "match/match_manager.h"
#include "match/modes/campaign/bot_spawn_point.h"
#include "match/modes/match_mode.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "tuning/gamemodes.h"

namespace {
constexpr const char* LevelKey = "CAMPAIGN_LEVEL";

int LevelNow() {
  const std::vector<std::string>& levels = Gamemodes::CampaignMaps();
  const auto found = std::ranges::find(levels, RoomState::Current().Map);
  return found == levels.end() ? -1 : static_cast<int>(found - levels.begin());
}
}  // namespace

class CampaignMode : public MatchMode {
  MEMBERS(CampaignMode);

 private:
  std::vector<Ref<BotSpawnPoint>> homes;

  void LayOut() override;
  std::optional<BotGoal> GoalFor(const Player& bot) const override;
  std::optional<MovementType> MovementOf(const Player& bot) const override;
  void Tick() override;
  std::optional<int> HighestLevelOfBotParts() const override;
  bool SpawnsAtBases(int) const override { return true; }
  std::optional<Vector3> SpawnPlace(const Player& player) const override;
  std::vector<std::string> NextMaps(int winner) const override;

  void Created() override;
  const BotSpawnPoint* HomeOf(const Player& player) const;
};

MATCH_MODE(Campaign);

// The level after this one is open once it is won. After the last, all can be chosen, and it begins anew.
void CampaignMode::Created() {
  MatchManager::matchEnded.Subscribe(*this, [](const MatchResult& result) {
    const int next = LevelNow() + 1;
    if (result.won && next > SavedLoadout::ReadOwn(PlainStore(), LevelKey, 0))
      PlainStore().Write(SavedLoadout::KeyHere(LevelKey),
                         next < std::ssize(Gamemodes::CampaignMaps()) ? next : 0);
  });
}

std::vector<std::string> CampaignMode::NextMaps(int winner) const {
  const std::vector<std::string>& levels = Gamemodes::CampaignMaps();
  const int level = LevelNow();
  if (level < 0) return {};
  if (winner != HumanTeam) return {levels[level]};
  return level + 1 < std::ssize(levels) ? std::vector{levels[level + 1]} : levels;
}

void CampaignMode::LayOut() {
  BotSpawnPoint::PlaceThoseOfMap(Object());
  for (BotSpawnPoint* home : Scenes::AllOf<BotSpawnPoint>()) homes.push_back(home);
}

// The player's score is the share of the machines that are gone.
// Not each of them falls to the player, but none comes back.
void CampaignMode::Tick() {
  constexpr float ArrivedBy = 5;
  float gone = 0, all = 0;
  for (const Player* robot : Players::All()) {
    if (robot->team == HumanTeam) continue;
    all++;
    gone += robot->hasSpawnedForFirstTime && !robot->IsAlive();
  }
  if (all == 0 || MatchManager::TimeSinceMatchStart() < ArrivedBy) return;
  const RoomState& room = RoomState::Current();
  const float earned = std::floor(static_cast<float>(room.PointsToWin) * gone / all);
  if (earned > room.TeamZeroKills) MatchManager::Instance->AddPoints(HumanTeam, earned - room.TeamZeroKills);
}

// Each level's machines are better armed than the last one's.
std::optional<int> CampaignMode::HighestLevelOfBotParts() const {
  constexpr int First = 2, MoreEachLevel = 2;
  return First + MoreEachLevel * std::max(LevelNow(), 0);
}

const BotSpawnPoint* CampaignMode::HomeOf(const Player& player) const {
  constexpr int FirstBotID = 2;
  const int home = player.playerID - FirstBotID;
  return home >= 0 && home < std::ssize(homes) ? homes[home].Get() : nullptr;
}

std::optional<BotGoal> CampaignMode::GoalFor(const Player& bot) const {
  constexpr float PostRadius = 16;
  const BotSpawnPoint* home = HomeOf(bot);
  if (!home || !home->guardArea) return std::nullopt;
  return BotGoal{.place = home->target, .radius = PostRadius};
}

std::optional<MovementType> CampaignMode::MovementOf(const Player& bot) const {
  const BotSpawnPoint* home = HomeOf(bot);
  return home ? home->movementType : std::nullopt;
}

std::optional<Vector3> CampaignMode::SpawnPlace(const Player& player) const {
  constexpr float Height = 3;
  const BotSpawnPoint* home = HomeOf(player);
  return home ? std::optional(home->Object().Position() + Up * Height) : std::nullopt;
}
