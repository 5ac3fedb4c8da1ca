// The manager's life, and the housekeeping of each frame.
#include "matchmaking/network_manager.h"

#include "backend/analytics/play_facts.h"
#include "base/clock.h"
#include "base/store.h"
#include "catalogue/saved_loadout.h"
#include "core/graphics_settings.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "device/input.h"
#include "match/match_manager.h"
#include "matchmaking/first_run.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/scene.h"
#include "objects/template.h"
#include "physics/world.h"
#include "picture/display.h"
#include "robot/player.h"
#include "room/room_state.h"
#include "sound/mixer.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/graphics_setting.h"

COMPONENT(NetworkManager);

constexpr float CheckInterval = 3, TimeBetweenLooksForCompany = 5;
constexpr float FastestTime = 10;
constexpr float LowestGoodFrameRate = 40, SecondsToJudgeFrameRate = 20;
constexpr float GoodShareOfWantedRate = 2 / 3.f;
constexpr float LongestFrame = 1;  // what takes longer is a stopped process
constexpr const char* DowngradedKey = "autoset_graphics";

NetworkManager& NetworkManager::Open() {
  if (!Instance)
    for (const char* name : {"Managers", "NetworkManager"}) Assets::Find<Template>(name)->Place({});
  return *Instance;
}

void NetworkManager::Created() {
  Instance = this;
  Scenes::Keep(Object());
  HandleDefaults();
  SavedLoadout::ownerChanged.Subscribe(*this, HandleDefaults);
  ListenToRooms();
  Game::quitting.Subscribe(*this, [] { BookUnfinishedMatch(MatchOutcome::Lost); });
  Scenes::loaded.Subscribe(*this, &NetworkManager::SceneLoaded);
  PlayFacts::gathering.Subscribe(*this, &NetworkManager::AddFacts);
  UISettings::changed.Subscribe(*this, [this](const std::string&) {
    ApplyVolume();
    framesCaptured = 0;  // with other settings, they would have come at another rate
    totalFrameTime = 0;
  });
  ApplyVolume();
  CheckFewSecStuff();
  Every(CheckInterval, &NetworkManager::CheckFewSecStuff);
  Every(TimeBetweenLooksForCompany, &NetworkManager::LookForCompany);
}

void NetworkManager::Destroyed() {
  Clock::timeScale = Mixer::volume = Mixer::VolumeOf(SoundGroup::Music) = 1;
}

void NetworkManager::Update() {
  const RoomState& room = RoomState::Current();
  if (!RoomClient::IsOffline()) timeScale = std::clamp(room.TimeScale, 0.f, FastestTime);
  // Entering a match takes game time, which a room may have stopped, and so does the way to the next map.
  const bool isOnItsWay =
      gameLoadingScreenShowing || (MatchManager::Instance && MatchManager::Instance->goingToLoadNextMap);
  if (!Scenes::IsLoading()) Clock::timeScale = isOnItsWay ? 1 : timeScale;
  Clock::SetStepTime(GameSettings::General().fixedUpdateTime);
  FollowLoading();

  if (Player::LocalPlayer && !gameLoadingScreenShowing && Clock::UnscaledFrameTime() < LongestFrame) {
    framesCaptured++;
    totalFrameTime += Clock::UnscaledFrameTime();
  }
  KickIfIdle();
  LeaveTrap();
  if (Device::kind == DeviceKind::Desktop && Input::WasPressed(Key::F11))
    Display::SetFullScreen(!Display::IsFullScreen());
}

void NetworkManager::SetTimeScale(float scale) {
  if (!Instance || !(scale >= 0) || !(RoomClient::IsOffline() || RoomState::Current().IsPrivate())) return;
  Instance->timeScale = std::min(scale, FastestTime);
  RoomState::Set(&RoomState::TimeScale, Instance->timeScale);
}

float NetworkManager::AverageInGameFPS() const {
  return totalFrameTime > 0 ? static_cast<float>(framesCaptured) / totalFrameTime : -1;
}

void NetworkManager::CheckFewSecStuff() {
  World::gravity = GameSettings::General().gravityForNaturalThings;

  const float slowest = std::min(LowestGoodFrameRate, GoodShareOfWantedRate * Game::targetFrameRate);
  const bool isTooSlow = totalFrameTime > SecondsToJudgeFrameRate && AverageInGameFPS() < slowest;
  if (isTooSlow && !GraphicsSettings::IsSetForThisRun() && PlainStore().Read(DowngradedKey, 0) == 0) {
    PlainStore().Write(DowngradedKey, 1);
    UISettings::Set("GRAPHICS", static_cast<int>(GraphicsSetting::Low));
  }
}

// Silent while a map begins, when everything on it starts to sound at once.
void NetworkManager::ApplyVolume() {
  const UISettings& chosen = UISettings::Current();
  Mixer::volume = IsPending(&NetworkManager::ApplyVolume) ? 0 : chosen.soundVolume;
  Mixer::VolumeOf(SoundGroup::Music) = chosen.musicVolume;
}

void NetworkManager::AddFacts(PlayFacts& facts) {
  facts.version = GameUpToDateVersion;
  facts.averageInGameFPS = AverageInGameFPS();
  facts.ping = RoomClient::RoundTrip();
  facts.isOffline = RoomClient::IsOffline();
  if (RoomClient::State() != Connection::None) facts.connectionState = NameOf(RoomClient::State());
  if (RoomClient::InRoom()) facts.playerCount = static_cast<int>(RoomClient::Members().size());
  if (const Player* robot = Player::LocalPlayer)
    facts.player = {robot->kills,  robot->deaths,
                    robot->score,  TimesLocalPlayerInstantiated,
                    robot->health, Clock::Since(robot->timeLastKilled)};
}
