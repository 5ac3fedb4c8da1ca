// Finds rooms, enters and leaves them with their maps, and knows the robots of the room.
#pragma once
#include <span>

#include "base/event.h"
#include "matchmaking/matchmaking_state.h"
#include "objects/component.h"

class Player;

class NetworkManager : public Component,
                       public GameVersions,
                       public RoomSearch,
                       public OfflinePlay,
                       public MatchEntry,
                       public SceneSwitch {
  MEMBERS(NetworkManager, GameVersions);
  static inline Ref<NetworkManager> Instance;
  static inline Event<> roomsChanged, playCancelled;

  // connection.cpp
  static void ConnectToServer();
  static bool IsMasterClient();
  static bool IsOffline();

  // robot_registry.cpp; it needs no manager
  static void Register(Player& player);
  static void Unregister(Player& player);
  static Player* Find(int playerID);
  static std::span<Player* const> Players();  // by their ids
  static Player* ClosestOrFocusPlayer();

  // room_search.cpp
  void TryJoinRoom();

  // offline_play.cpp
  void BotPractice(const std::string& map);
  void SpawnBots(int count);

  // match_entry.cpp
  static void LeaveRoomSafe();
  static void NotAFK();

  // scene_switch.cpp
  void LoadUpAndGetReadyGameToJoin(const std::string& map, bool hardcore);
  static bool IsGameScene(std::string_view scene);
};
