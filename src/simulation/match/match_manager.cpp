// A match's life on its map: finding the places, taking up the room, and a change of master.
#include "match/match_manager.h"

#include "backend/account/account_manager.h"
#include "environment/map_scene.h"
#include "match/modes/match_mode.h"
#include "match/spawnpoint.h"
#include "match/zones.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "tuning/gamemodes.h"

COMPONENT(MatchManager);

constexpr float LeastHealthFactor = 0.01f, MostHealthFactor = 100;
constexpr float OpeningDelay = 3;  // lets the others arrive on the map before newcomers do

void MatchManager::Created() {
  Instance = this;
  ThisScene = Object().InScene()->name;
  RoomClient::masterChanged.Subscribe(*this, &MatchManager::MasterChanged);
  AccountManager::recordApplied.Subscribe(*this, &MatchManager::RefreshXPFactor);
  AccountManager::recordApplied.Subscribe(*this, &MatchManager::ShowWhatWasPaid);
}

void MatchManager::FirstFrame() {
  RefreshXPFactor();
  FindSpawnPlaces();
}

void MatchManager::Update() {
  if (!didRoomStuff || !RoomClient::InRoom() || goingToLoadNextMap) return;
  FollowClock();
  FollowLead();
  if (RoomClient::IsMaster()) RunClock();
}

// Groups in the order of their numbers, which may have gaps.
static std::vector<MatchPlaces::SpawnGroup> SpawnGroupsTagged(std::string_view tag) {
  std::map<int, MatchPlaces::SpawnGroup> numbered;
  for (const SceneObject* place : Scenes::WithTag(tag)) {
    const Spawnpoint* mark = place->Find<Spawnpoint>();
    numbered[mark ? mark->index : 0].push_back(place->World());
  }
  std::vector<MatchPlaces::SpawnGroup> groups;
  for (auto& [number, group] : numbered) groups.push_back(std::move(group));
  return groups;
}

static Vector3 MiddleOf(const MatchPlaces::SpawnGroup& group) {
  Vector3 sum;
  for (const Pose& place : group) sum += place.position;
  return sum / static_cast<float>(group.size());
}

// A baked map brings its places along; a scene that is put together by hand tags them.
void MatchManager::FindSpawnPlaces() {
  if (std::exchange(didFindPlaces, true)) return;
  const MapScene* map = MapScene::Current();
  if (map) ffaSpawns = map->FreeSpawns();
  for (const SceneObject* place : Scenes::WithTag(FFASpawnTag)) ffaSpawns.push_back(place->World());

  SpawnGroup all = ffaSpawns;
  for (const int team : {HumanTeam, AlienTeam}) {
    teamSpawns[team] = SpawnGroupsTagged(TeamSpawnTags[team]);
    for (int group = 0; map && !map->TeamSpawns(team, group).empty(); group++)
      teamSpawns[team].push_back(map->TeamSpawns(team, group));
    for (const SpawnGroup& group : teamSpawns[team]) {
      teamCenters[team].push_back(MiddleOf(group));
      all.insert(all.end(), group.begin(), group.end());
    }
  }
  if (!all.empty())
    lowestSpawnPointPos =
        std::ranges::min(all, {}, [](const Pose& place) { return place.position.y; }).position;
}

void MatchManager::RoomStuff() {
  if (!RoomClient::InRoom() || std::exchange(didRoomStuff, true)) return;
  FindSpawnPlaces();
  FindConquestPoints();
  MatchMode::Begin(Object());
  MatchMode::Current().LayOut();
  if (Zones::Instance) Zones::Instance->LayOut();
  const RoomState& room = RoomState::Current();
  PlayerHealthMultiplier = std::clamp(room.PlayerHealth, LeastHealthFactor, MostHealthFactor);
  // Who comes along with the room was told to load this map, whatever the room may say by now.
  cameToRoomsMap = Player::LocalPlayer || IsNamed(ThisScene, room.Map);
  // Who comes along from the last map still reads that one's start; in a new room there is none.
  staleStartTime = Player::LocalPlayer ? room.MatchStartTime : 0;
  if (RoomClient::IsMaster()) BeginMatch(true);
}

void MatchManager::BeginMatch(bool isNewMap) {
  HoldMapAndPace();
  RoomState::Set(&RoomState::PointsToWin, Gamemodes::CurrentGamemode().pointsToWin);
  RoomState::Set(&RoomState::CurrentRound, 0);
  RestartMatchInTime(StartDelay(), isNewMap);
  staleStartTime.reset();
  After(OpeningDelay, &MatchManager::OpenRoom);
}

void MatchManager::OpenRoom() {
  if (!RoomClient::IsOffline()) RoomClient::SetOpen(!matchFinished);
}

void MatchManager::MasterChanged(int) {
  // Whoever is the master now finds in the room that a round is due.
  newRoundQueued = false;
  Cancel(&MatchManager::RestartMatch);
  if (!RoomClient::IsMaster() || !didRoomStuff) return;
  // The old master may have gone before it began the match on this map, or opened the room again.
  if (staleStartTime == RoomState::Current().MatchStartTime)
    BeginMatch(true);
  else
    HoldRoomToRules();
  for (Player* player : Players::All())
    if (player->team == NoTeam) PlayerJoined(*player);
}

// A factor that held at some time in this match holds to its end.
void MatchManager::RefreshXPFactor() {
  if (AccountManager::secondsRemainingOnXPMultiplier() > 0)
    myXPFactorThisRound = std::max(AccountManager::xpMultiplierFactor(), 1.f);
}
