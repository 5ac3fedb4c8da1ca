#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "base/store.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "matchmaking/play_report.h"
#include "menus/garage/customize_screen.h"
#include "menus/main/main_screen.h"
#include "menus/main/map_picker.h"
#include "menus/main/menu_pages.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tutorial/tutorial.h"

bool MainScreen::ShouldPlayFirstGameOfflineMatch() {
  return AccountManager::Info().kills == 0 &&
         SealedStore().Read("FirstOfflineGamesPlayed", 0) <
             GameSettings::General().offlineGamesToPlayBeforeCanPlayOnline;
}

bool MainScreen::AdmitOnline(bool endsAmongBots) {
  if (AccountManager::RegistrationRequired() && !endsAmongBots) {
    MenuPages::Around(*this).Open("ForceRegister");
    return false;
  }
  if (!AccountManager::Banned()) return true;
  const std::string reason = AccountManager::BanNotice();
  Notices::statusLine.Raise(reason);
  Refuse(reason);
  AccountLogin::RedownloadAccountInfo();  // whoever has been pardoned meanwhile gets in with the next try
  return false;
}

void MainScreen::Refuse(const std::string& reason) {
  MenuPages::Around(*this).ShowNotice(reason);
}

void MainScreen::QuickPlay(std::optional<Gamemode> gamemode) {
  if (ShouldPlayFirstGameOfflineMatch()) return BotPractice();
  if (!AdmitOnline(NetworkManager::WouldStayAlone())) return;
  ReportPlay("play_button_pressed");
  tryingToPlay.Raise();
  NetworkManager::Open().PlayGame({.gamemode = gamemode});
}

void MainScreen::PlayRanked() {
  if (!AdmitOnline()) return;
  ReportPlay("play_ranked_pressed");
  NetworkManager::Open().PlayGame({.ranked = true});
}

void MainScreen::BotPractice() {
  ReportPlay("offline_practice_pressed");
  Session::Current().inFirstOfflineGames = ShouldPlayFirstGameOfflineMatch();
  Session::Current().testsRobot = ScreenState::Current().garageVisible;
  NetworkManager::Open().BotCount = static_cast<int>(UISettings::Current().botCount);
  NetworkManager::Open().BotPractice(botPracticeMapDropdown->Map());
}

void MainScreen::Campaign() {
  ReportPlay("campaign_pressed");
  NetworkManager::Open().BotCount = 0;
  NetworkManager::Open().Campaign();
}

void MainScreen::ShowSkins() {
  CustomizeScreen::ShowSkins();
}

bool MainScreen::OfferTutorial() {
  if (Tutorial::TutorialCompleted()) return false;
  MenuPages::Around(*this).Open("Tutorial");
  return true;
}

void MainScreen::DoTutorial() {
  ReportPlay("tutorial_started_loading_scene");
  NetworkManager::RefreshNickName();
  NetworkManager::Open().DoTutorial();
}

void MainScreen::AlreadyPlayedTutorial() {
  MenuPages::Around(*this).Close("Tutorial");
  Tutorial::SetTutorialCompleted();
}
