// In each list the first row that fits holds. A call that peers may make more or less often than the usual
// ten times a second, on one robot, says so.
#include "room/room_rights.h"

using enum Allowed;
using Kind = PropertyKind;

static const RoomRight RoomProperties[] = {
    {"TimeRemaining", Master, Kind::Float},
    {"TeamZeroKills", Master, Kind::Float},
    {"TeamOneKills", Master, Kind::Float},
    {"MatchInProgress", Master, Kind::Bool},
    {"Map", Master, Kind::Text},
    {"MatchStartTime", Master, Kind::Double},
    {"PointsToWin", Master, Kind::Int},
    {"FlagHolder", Master, Kind::Int},
    {"CurrentRound", Master, Kind::Int},
    {"PlayersOnline", Master, Kind::Text},
    {"CurrentCTFZones", Master, Kind::Int},
    {"TimeScale", Master, Kind::Float},
    {"*", Nobody},  // settled when the room is created
};

static const RoomRight MemberProperties[] = {
    // The master keeps these, and the owner resets them with each map.
    {"team", OwnerOrMaster, Kind::Int},
    {"health_#", OwnerOrMaster, Kind::Float},

    {"health", Master, Kind::Float},
    {"score", Master, Kind::Int},
    {"kills", Master, Kind::Int},
    {"deaths", Master, Kind::Int},
    {"killstreak", Master, Kind::Int},
    {"abilities_in_use", Master, Kind::List},
    {"shield", Master, Kind::Float},
    {"burnerPlayerID", Master, Kind::Int},
    {"ability_start_times", Master, Kind::List},
    {"ability_starters", Master, Kind::List},

    {"respawnID", Owner, Kind::Int},
    {"xp", Owner, Kind::Long},
    {"class_xp", Owner, Kind::List},
    {"matchWins", Owner, Kind::Int},
    {"rankedPoints", Owner, Kind::Float},
    {"color", Owner, Kind::Text},
    {"platform", Owner, Kind::Text},
    {"testversion", Owner, Kind::Text},
    {"botname", Owner, Kind::Text},
    {"votedmap", Owner, Kind::Int},

    // The loadout.
    {"customization_#_#", Owner, Kind::Int},
    {"#_#_#", Owner, Kind::Int},
    {"acc_#_id", Owner, Kind::Int},
    {"acc_#_*", Owner, Kind::Vector},
    {"*", Nobody},
};

static const RoomRight Templates[] = {
    {.name = "Player", .allowed = Owner, .eachSecond = 0.5f, .standing = 1},
    {"*", Nobody},
};

// For a whole map's items, for each hit or shot of the quickest
// gun, and for what costs a machine much or makes it answer.
constexpr float InHeaps = 1000, Often = 100, Seldom = 1, Rarely = 0.1f;

static const RoomRight Calls[] = {
    {.name = "RpcMatchFinished", .allowed = Master, .eachSecond = Rarely, .isForAll = true},
    {.name = "RpcOvertime", .allowed = Master, .isForAll = true},
    {"RpcAnnouncement", Master},
    {.name = "RpcLoadNextMap", .allowed = Master, .eachSecond = Rarely, .isForAll = true},
    {.name = "RpcCTFEvent", .allowed = Master, .isForAll = true},
    {"RpcSpawnDroppedItem", Master, Kind::Any, InHeaps},
    {.name = "RpcDespawnDroppedItem", .allowed = Master, .eachSecond = InHeaps, .isForAll = true},
    {.name = "RpcClearAllDroppedItems", .allowed = Master, .isForAll = true},
    {"RpcDownloadScriptable", Master, Kind::Any, Rarely},
    {"RpcShowCenterText", Master},
    {"RpcLog", Master, Kind::Any, Seldom},
    {"RpcGlobalChatMessage", Master},
    {"RpcUpdateServerData", Master, Kind::Any, Rarely},
    {.name = "RpcRespawn", .allowed = Master, .eachSecond = Seldom, .isForAll = true},
    {"RpcShowSpawnScreen", Master},
    {"RpcGotPoints", Master, Kind::Any, Often},
    {.name = "PlayerKilled", .allowed = Master, .eachSecond = Seldom, .isForAll = true},
    {"DamagedPlayer", Master, Kind::Any, Often},
    {"RpcGotKillAssist", Master},
    {.name = "RpcPartDestroyed", .allowed = Master, .isForAll = true},

    {"RpcRequestedRespawn", OwnerOrMaster, Kind::Any, Seldom},
    {"RpcRequestedPickup", OwnerOrMaster},
    {"RpcShotMine", OwnerOrMaster, Kind::Any, Often},
    // Who lays mines does both with its own.
    {"RpcDroppedItem", OwnerOrMaster},
    {"RpcPickedUpItem", OwnerOrMaster},
    {"RpcUseAbility", Owner},
    {"RpcUseAddon", Owner},
    {"RpcThrowThrowable", Owner},
    {"RpcSentChatMessage", Owner},
    {"RpcFlip", Owner},
    {"RpcDidSuperTurbo", Owner},
    {"RpcDidStunt", Owner},
    {"RpcFireExplosive", Owner, Kind::Any, Often},
    {"LatencySend", Owner},
    {"BecomeNewMasterClient", Owner},

    // Made on another's robot. Their receivers judge the sender.
    {"PlayerGotHitByPlayer", Anyone, Kind::Any, Often},
    {"RpcBecameSpotted", Anyone},
    {"RpcRefreshPunishment", Anyone, Kind::Any, Rarely},
    {"LatencyReceive", Anyone},

    // On the map's own props. Whoever runs into one says so.
    {"RpcDestructibleObjectDestroyed", Anyone, Kind::Any, Often},
    {"UpdateDestructibleObjects", Master, Kind::Any, Often},
    {"*", Nobody},  // so a new REMOTE operation needs a row
};

RoomRights MatchRights() {
  const auto all = [](const auto& rows) { return std::vector<RoomRight>(std::begin(rows), std::end(rows)); };
  return {all(RoomProperties), all(MemberProperties), all(Templates), all(Calls)};
}
