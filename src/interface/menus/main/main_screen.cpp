#include "menus/main/main_screen.h"

#include "backend/account/account_manager.h"
#include "backend/known_backend.h"
#include "backend/menu_requests.h"
#include "base/clock.h"
#include "base/content.h"
#include "base/store.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "device/input.h"
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "menus/garage/customize_screen.h"
#include "menus/lucky_box/lucky_box.h"
#include "menus/main/consent.h"
#include "menus/main/map_picker.h"
#include "menus/main/menu_pages.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/tuning_download.h"
#include "widgets/controls/pressable.h"
#include "widgets/image.h"
#include "widgets/label.h"

COMPONENT(MainScreen);

constexpr float SecondsBeforeReconnecting = 0.2f, SecondsBetweenTries = 5, SecondsForUpdate = 60,
                SecondsBeforeAskingAgain = 10;

void MainScreen::Created() {
  ScreenState::Current().mainMenuVisible = true;
  Notices::statusLine.Subscribe(*this, [this](const std::string& status) { networkStatusText->Say(status); });
  Notices::menuNotice.Subscribe(
      *this, [this](const std::string& text) { MenuPages::Around(*this).ShowNotice(Translate(text)); });
  // Another version stays one until somebody updates, and until then the player should read so.
  RoomClient::disconnected.Subscribe(*this, [this](Disconnection reason) {
    if (reason == Disconnection::WrongVersion) timeDisconnected = -SecondsForUpdate;
  });
  AccountManager::recordApplied.Subscribe(*this, &MainScreen::RefreshUI);
  TuningDownload::valuesChanged.Subscribe(*this, &MainScreen::RefreshUI);
  LanguageManager::changed.Subscribe(*this, &MainScreen::RefreshUI);
  tryingToPlay.Subscribe(*this, [this] { searchingNote->SetActive(true); });
  NetworkManager::playCancelled.Subscribe(*this, [this] { searchingNote->SetActive(false); });
  Pressable::refused.Subscribe(*this, [this](const Pressable& control) {
    const bool waitsForFirstMatch = control.OwnPanel().IsWithin(modesAfterFirstMatch->OwnPanel());
    if (waitsForFirstMatch && !control.isOff)
      Refuse(Translate("Your first matches are against bots. Press Play: this opens after them."));
  });
}

void MainScreen::Destroyed() {
  ScreenState::Current().mainMenuVisible = false;
}

void MainScreen::FirstFrame() {
  // Managers that are new fetch the tuning themselves.
  if (NetworkManager::Instance) TuningDownload::DownloadAllScriptables();
  NetworkManager::Open();
  Input::Cursor() = {};
  Session::Current().inFirstOfflineGames = false;
  Session::Current().inTutorial = false;  // however its match was left
  if (std::exchange(Session::Current().testsRobot, false)) CustomizeScreen::SetVisible(true);
  if (RoomClient::State() == Connection::None) Notices::statusLine.Raise("Connecting to server...");
  NetworkManager::ConnectToServer();
  AskBackend();
  RefreshUI();
  if (!StoresLast())
    MenuPages::Around(*this).ShowNotice(
        Translate("Nothing will be saved: the game's folder is full or can't be written."));
}

void MainScreen::AskBackend() {
  const NetworkManager& manager = *NetworkManager::Instance;
  MenuRequests::GetLatestVersion(*this, manager.GameUpToDateVersion,
                                 manager.IsTestVersion ? manager.TestVersion : "",
                                 [this](const VersionVerdict& verdict) { ShowVersionVerdict(verdict); });
  MenuRequests::GetPrivacyPolicy(*this, [this](const std::optional<StartupRecord>& record) {
    if (!record) return After(SecondsBeforeAskingAgain, &MainScreen::AskBackend);
    gotPrivacyPolicy = true;
    ShowLinks(*record);
    // What was accepted elsewhere doesn't count here.
    KnownBackend::Meet([this, life = OwnHandle(), record](const WebAnswer&) {
      if (!life.IsOver()) Object().Find<Consent>()->AskUnlessAccepted(*record);
    });
  });
  MenuRequests::GetPrices(*this);
}

void MainScreen::Update() {
  networkStatusText->Object().SetActive(!ScreenState::Current().garageVisible);
  timeDisconnected = RoomClient::State() == Connection::None ? timeDisconnected + Clock::FrameTime() : 0;
  // A host whose name is unknown fails at once, and must not be looked up in every frame.
  if (timeDisconnected > SecondsBeforeReconnecting && Clock::Since(timeLastTried) > SecondsBetweenTries) {
    timeLastTried = Clock::Now();
    NetworkManager::ConnectToServer();
  }
  if (gotPrivacyPolicy && AccountManager::LoggedIn() && !std::exchange(checkedLuckyBox, true))
    OfferLuckyBox();
}

void MainScreen::OfferLuckyBox() {
  MenuPages& pages = MenuPages::Around(*this);
  if (LuckyBox::LuckyBoxAvailable() && AccountManager::Info().kills > 0 &&
      GameSettings::General().showLuckyBoxScreen && pages.IsShown("Home"))
    pages.Show("LuckyBox");
}

void MainScreen::RefreshUI() {
  const bool isNewcomer = ShouldPlayFirstGameOfflineMatch();
  firstMatchNote->SetActive(isNewcomer);
  modesAfterFirstMatch->isPressable = !isNewcomer;
  if (NetworkManager::Instance)
    versionText->text = Text(Translate("VERSION: [x]", NetworkManager::Instance->MultiplayerVersion), "--",
                             Trimmed(Content::All().Find("app_build_time.txt").value_or("")));
}

void MainScreen::Quit() {
  Game::Quit();
}
