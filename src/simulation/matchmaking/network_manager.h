// Finds rooms, and enters and leaves them with their maps. What it is doing is said through
// Notices::statusLine. The robots of the room are in room/players.h.
#pragma once
#include <vector>

#include "base/event.h"
#include "matchmaking/matchmaking_state.h"
#include "network/rooms/room_failures.h"
#include "objects/routine.h"

class Player;
class Scene;
enum class MatchOutcome;
struct ListedRoom;
struct PlayFacts;
struct RoomMember;
struct RoomWish;

class NetworkManager : public Component,
                       public GameVersions,
                       public RoomSearch,
                       public OfflinePlay,
                       public MatchEntry,
                       public SceneSwitch {
  MEMBERS(NetworkManager, GameVersions);
  static inline Ref<NetworkManager> Instance;
  static inline Event<> roomsChanged, playCancelled;
  static inline Event<const std::string&, bool> loadingMap;  // and whether the match is hardcore
  static inline Event<> enteredMatch;                        // on each map, before the robot is placed
  static inline Event<const MatchOpening&> gamePrepared;
  static inline Event<Player&> botPlaced;  // before its first frame

  // network_manager.cpp
  static NetworkManager& Open();  // the one that is there, or a new one with the game's other managers
  static void SetTimeScale(float scale);  // offline, and as the master of a private room
  float AverageInGameFPS() const;

  // connection.cpp
  static void ConnectToServer();  // does nothing while connected, or on the way into an offline room
  static void RefreshNickName();

  // room_search.cpp; the records are in room_judgement.h and room_wish.h
  void PlayGame(const PlayRequest& request = {});
  void TryJoinRoom();                     // with the search that is under way, once there is a connection
  static bool WouldStayAlone();           // so that an ordinary search ends in a match against bots
  std::vector<ListedRoom> Rooms() const;  // of this version, judged for this player
  void LoadMapButJoinRoomAfter(const std::string& roomName);
  void JoinPrivateRoom(const std::string& roomName, const std::string& password);  // and load its map then
  void CreateRoom(const RoomWish& wish);
  static std::string GetRandomMap(Gamemode mode);  // empty where there is none
  static std::vector<std::string> GetRandomMapsToVote(Gamemode mode);

  // offline_play.cpp
  void BotPractice(const std::string& map);  // against BotCount bots
  void Campaign();
  void DoTutorial();
  // In the campaign, a negative count is added to that of the bots' places, and superfluous ones leave.
  void SpawnBots(int count);
  static std::string GetRandomBotName();
  static bool IsPractice();  // offline by choice: what happens there is on no record
  // Then the bots are nobody's choice, and those of the last practice would be a surprise.
  static bool ReplacesOnlineMatch() { return Instance && Instance->replacesOnlineMatch; }

  // direct_start.cpp
  void StartDirectly(const DirectStart& start);  // its map is loaded already

  // match_entry.cpp
  static void LeaveRoomSafe();
  static void LeaveToMainMenu();  // the same, except in the tutorial
  static void NotAFK();

  // scene_switch.cpp
  void LoadNextMap(const std::string& map);  // within the room; its messages wait until the map is there
  static bool IsGameScene(std::string_view scene);
  static bool IsRegularScene(std::string_view scene);
  static bool IsPlayableMap(const std::string& map);  // asked of every name that comes from a room

 private:
  // network_manager.cpp
  void Created() override;
  void Update() override;
  void Destroyed() override;
  void CheckFewSecStuff();
  void ApplyVolume();
  void AddFacts(PlayFacts& facts);

  // connection.cpp
  std::string failure;  // kept for the menu while that loads
  void ListenToRooms();
  void Connected();
  void Disconnected(Disconnection reason);
  void Refused(RoomRefusal reason);
  void Say(const std::string& status);
  void GiveUp(const std::string& status);

  // room_search.cpp
  void RoomsListed();
  std::vector<ListedRoom> RoomsWorthTrying();
  void SearchForAndJoinOrCreateRoom();
  void LoadMapFirst(const ListedRoom& room);
  void PassOver(Flaw flaw);
  bool LacksCompany() const;
  void LookForCompany();
  void MoveToCompany();
  void SearchElsewhere(const std::string& news);
  void ReturnToRoom();

  // offline_play.cpp
  void PlayOffline(const RoomWish& wish);
  void PlayBotsInstead(Gamemode gamemode);

  // direct_start.cpp
  void RetryDirectStart(RoomRefusal reason);

  // match_entry.cpp
  Routine entry;
  void JoinedRoom();
  Routine LoadMapOfRoom();
  void LeftRoom();
  Routine EnterMatch();
  bool InstantiateLocalPlayer();
  void PrepGame();
  void LeaveTrap();
  Routine ShowPlayerJoined(int member);
  void KickIfIdle();
  static void BookUnfinishedMatch(MatchOutcome outcome);  // whichever way the player goes

  // scene_switch.cpp
  Routine sceneSwitch;
  void LoadUpAndGetReadyGameToJoin(const std::string& map, bool hardcore);
  void LoadMap(const std::string& map, bool hardcore, float delay);
  void ReturnToMenu();
  void LoadSceneToBeActive(const std::string& scene, float delay);
  Routine SwitchScene(std::string scene, float delay);
  void FollowLoading();
  void SceneLoaded(Scene& scene);
  void ShowLoadingScreen(bool isShown);
};
