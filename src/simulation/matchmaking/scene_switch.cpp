// Between the menu and the maps. One switch runs at a time, and the last wish wins.
#include "backend/analytics/tavik_analytics.h"
#include "base/clock.h"
#include "base/log.h"
#include "core/frame_context.h"
#include "core/notices.h"
#include "core/scene_names.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_messages.h"
#include "objects/scene.h"
#include "objects/template.h"
#include "picture/display.h"
#include "room/room_state.h"
#include "tuning/gamemodes.h"

constexpr float SecondsToLeaveMenu = 0.65f;  // the loading screen fades in meanwhile
constexpr float ProgressBeforeLoad = 0.2f, ProgressAfterLoad = 0.75f;

bool NetworkManager::IsRegularScene(std::string_view scene) {
  return !IsNamed(scene, StartupScene) && !IsNamed(scene, GameLoadingScene);
}

bool NetworkManager::IsGameScene(std::string_view scene) {
  return IsRegularScene(scene) && !IsNamed(scene, MainScene) && !IsNamed(scene, GarageScene);
}

bool NetworkManager::IsPlayableMap(const std::string& map) {
  return (Gamemodes::MapNamed(map) || (Instance && map == Instance->firstLoadedScene)) && Scenes::Exists(map);
}

void NetworkManager::LoadUpAndGetReadyGameToJoin(const std::string& map, bool hardcore) {
  RefreshNickName();
  LoadMap(map, hardcore, SecondsToLeaveMenu);
}

void NetworkManager::LoadNextMap(const std::string& map) {
  if (!RoomClient::InRoom()) return;
  if (!IsPlayableMap(map)) {
    Log::Warning("the room goes on to a map that this game doesn't have: ", Quoted(map));
    return LeaveRoomSafe();
  }
  RoomClient::SendNow();
  RoomClient::Pause();
  LoadMap(map, RoomState::Current().HardcoreMode, 0);
}

void NetworkManager::LoadMap(const std::string& map, bool hardcore, float delay) {
  FrameContext::Current().mapNumber++;
  mainMenuLoading = false;
  levelLoadingProgress = ProgressBeforeLoad;
  ShowLoadingScreen(true);
  loadingMap.Raise(map, hardcore);
  TavikAnalytics::AnalyticsTrackEvent(RoomClient::IsOffline() ? "loadingNewMapOffline" : "loadingNewMap");
  LoadSceneToBeActive(map, delay);
}

void NetworkManager::ReturnToMenu() {
  ShowLoadingScreen(false);
  mainMenuLoading = Scenes::Active().name != MainScene || Scenes::IsLoading();
  if (mainMenuLoading) return LoadSceneToBeActive(MainScene, 0);
  sceneSwitch.Stop();
  if (visit.stage != Visit::Stage::Search) playCancelled.Raise();
}

void NetworkManager::ShowLoadingScreen(bool isShown) {
  gameLoadingScreenShowing = FrameContext::Current().isLoading = isShown;
  Display::SetCovered(isShown);
}

void NetworkManager::LoadSceneToBeActive(const std::string& scene, float delay) {
  entry.Stop();
  sceneSwitch.Stop();
  sceneSwitch = SwitchScene(scene, delay);
}

// Scenes load right after the end of a frame, so no other wish can come between the last wait and the load.
Routine NetworkManager::SwitchScene(std::string scene, float delay) {
  const double due = Clock::Unscaled() + delay;
  co_await NextFrame();  // the frame that stays on the screen must show that something is loading
  if (gameLoadingScreenShowing) Display::WarmUp();  // most shaders are the same on every map
  co_await UnscaledSeconds(due - Clock::Unscaled());
  co_await FrameEnd();
  Scenes::Load(scene, InSteps);
  Clock::timeScale = 0;  // or what outlasts the old map would fall before the new one is there
}

void NetworkManager::FollowLoading() {
  if (!Scenes::IsLoading()) return;
  levelLoadingProgress = std::lerp(ProgressBeforeLoad, ProgressAfterLoad, Scenes::LoadProgress());
}

void NetworkManager::SceneLoaded(Scene& scene) {
  if (scene.isLasting || &scene != &Scenes::Active()) return;
  timeScale = Clock::timeScale = 1;
  timeSceneLoaded = Clock::Now();
  timePlayerInstantiated = MatchEntry().timePlayerInstantiated;
  mainMenuLoading = false;
  Assets::DropUnused();

  if (!IsGameScene(scene.name)) {
    if (RoomClient::State() == Connection::Lobby && !RoomClient::IsOffline())
      Notices::statusLine.Raise(failure.empty() ? "Joined lobby. Game ready." : failure);
    if (!failure.empty()) Notices::menuNotice.Raise(std::exchange(failure, ""));
    // The answer tells what the player waits for.
    if (visit.stage == Visit::Stage::WayBack) RoomClient::RequestList();
    return;
  }
  levelLoadingProgress = ProgressAfterLoad;
  Display::WarmUp();
  if (RoomClient::InRoom())
    entry = EnterMatch();
  else if (RoomClient::State() == Connection::Lobby && !visit.room.empty())
    RoomClient::Join(visit.room);
}
