#include "matchmaking/room_judgement.h"

#include <algorithm>
#include <cmath>

#include "backend/account/account_manager.h"
#include "base/log.h"
#include "base/text.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

constexpr int MostPlacesOfListedRoom = 30;
constexpr float WidestRankGap = RankTables::totalRankTiers * RankTables::levelsPerRankTier;
constexpr const char* RequiredKeys[] = {"Version", "Map", "Gamemode", "RoomName", "Password", "RankPoints"};

RoomSeeker RoomSeeker::Local(const std::string& version) {
  return {version, AccountManager::Rank(), AccountManager::Info().rankedPoints,
          Device::kind == DeviceKind::Phone, UISettings::Current().onlyMobileRoomsVisible};
}

static std::optional<RoomState> ReadableState(const Properties& properties, const std::string& version) {
  RoomState state;
  const bool isWhole =
      std::ranges::all_of(RequiredKeys, [&](const char* key) { return properties.Has(key); });
  if (!isWhole || !state.Take(properties) || state.Version != version) return std::nullopt;
  if (!NetworkManager::IsPlayableMap(state.Map) || !Gamemodes::GetGamemode(state.Gamemode))
    return std::nullopt;
  return state;
}

static RoomResults Judge(const RoomInfo& room, const RoomState& state, const RoomSeeker& seeker) {
  RoomResults results{.roomFull = room.members >= room.places, .roomClosed = !room.isOpen};
  if (state.IsRanked()) {
    results.isRankTooFar = std::abs(seeker.rankedPoints - state.RankPoints) > WidestRankGap;
    return results;
  }
  if (!room.properties.Has("PlayersOnline")) return results;
  if (room.properties.Has("MaxLevel")) {
    const GameGeneralSettings& tuning = GameSettings::General();
    results.playerLevelTooHigh = seeker.rank > state.MaxLevel;
    results.playerLevelTooLow = tuning.forceNoobsToNotPlayWithPros &&
                                seeker.rank <= tuning.noobMatchMaxLevel &&
                                state.MaxLevel > tuning.noobMatchMaxLevel;
  }
  if (room.properties.Has("MobileOnly"))
    results.isMismatchPlatformToShowRoom =
        state.MobileOnly ? !seeker.isOnPhone : seeker.isOnPhone && seeker.wantsOnlyMobileRooms;
  results.canShowInRoomList =
      !results.roomClosed && !results.playerLevelTooHigh && !results.isMismatchPlatformToShowRoom;
  return results;
}

std::optional<ListedRoom> GetRoomResults(const RoomInfo& room, const RoomSeeker& seeker) {
  if (room.places > MostPlacesOfListedRoom) return std::nullopt;
  const std::optional<RoomState> state = ReadableState(room.properties, seeker.version);
  if (!state) return std::nullopt;
  return ListedRoom{Judge(room, *state, seeker), room.name, room.members, room.places, *state};
}

bool ListedRoom::CanJoinRoom(bool requireRanked) const {
  return !roomFull && !roomClosed && state.IsRanked() == requireRanked && !isRankTooFar &&
         !playerLevelTooHigh && !playerLevelTooLow;
}

std::vector<std::string> ListedRoom::PlayerNames() const {
  std::vector<std::string> names = FilledParts(state.PlayersOnline, ",");
  if (std::ssize(names) > members) names.resize(members);  // the master writes what it likes there
  return names;
}

const ListedRoom* BestRoom(const std::vector<ListedRoom>& rooms, const PlayRequest& request) {
  const auto weight = [](const ListedRoom& room) {
    return GameSettings::General().roomPlayerCountVsWeight.At(static_cast<float>(room.members));
  };
  const ListedRoom* best = nullptr;
  int candidates = 0;
  for (const ListedRoom& room : rooms) {
    if (!room.CanJoinRoom(request.ranked) || room.isMismatchPlatformToShowRoom || room.state.IsPrivate())
      continue;
    if (request.gamemode && room.state.Gamemode != request.gamemode) continue;
    candidates++;
    if (!best || weight(room) > weight(*best)) best = &room;
  }
  Log::Info("Valid room count: ", candidates);
  return best;
}
