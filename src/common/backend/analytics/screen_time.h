// How long the player has spent on each kind of screen in this run.
#pragma once
#include "objects/component.h"

ENUMERATION(ScreenType, None, MainMenu, PlayingGame, HangarInGame, HangarInMainMenu, DeathScreen,
            RankUpScreen, EndOfGameScoreboard, VoteMapScreen, LoadingScreen, Startup, HangarAddons,
            HangarPrimaryWeapon, HangarSecondaryWeapon, HangarTertiaryWeapon, HangarAesthetics,
            HangarMovements, HangarTurrets, MainMenuRooms, PlayingGameOffline, MainMenuOfflineScreen,
            HangarAccessories, MainMenuLeaderboard, MainMenuCreateRoom, MainMenuLuckyBox, MainMenuRegister,
            MainMenuLogin, MainMenuForgotPass, MainMenuLoggedInStats, MainMenuSettings, MainMenuClans,
            MainMenuMail, MainMenuProvideFeedback, MainMenuRateGame, Paused);

class AnalyticsManager : public Component {
  MEMBERS(AnalyticsManager);

  // Said in each update by what shows; in a layout, the component AnalyticsScreen does it. The frame goes to
  // the first of the highest priority, or where the last one went.
  static void OnScreen(ScreenType screenType, int priority);
  static float GetScreenTime(ScreenType screenType);

 private:
  void LateUpdate() override;
};
