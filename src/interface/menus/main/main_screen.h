// The main menu: what it asks the servers at each visit, and the ways from it into a match.
#pragma once
#include <optional>

#include "base/event.h"
#include "objects/component.h"
#include "objects/reference.h"
#include "tuning/gamemode.h"

class Image;
class Label;
class MapPicker;
class PanelGroup;
struct StartupRecord;
struct VersionVerdict;

class MainScreen : public Component {
  MEMBERS(MainScreen);
  FIELD(Ref<Label>, versionText);
  FIELD(Ref<Label>, networkStatusText);
  FIELD(Ref<SceneObject>, firstMatchNote);
  FIELD(Ref<PanelGroup>, modesAfterFirstMatch);
  FIELD(Ref<SceneObject>, searchingNote);
  FIELD(Ref<MapPicker>, botPracticeMapDropdown);
  FIELD(Ref<SceneObject>, communityButton);
  FIELD(Ref<SceneObject>, featuredCard);
  FIELD(Ref<Label>, featuredLinkText);
  FIELD(Ref<Image>, featuredLinkImage);
  FIELD(std::string, featuredMap);  // its picture stands in where the backend sends none
  FIELD(Ref<Label>, popupLinkText);
  FIELD(Ref<Image>, popupLinkImage);

  Event<> tryingToPlay;  // quick play is looking for a room

  // main_screen.cpp
  static MainScreen& Around(const Component& part) { return *part.Object().FindAbove<MainScreen>(); }
  void Quit();
  OPERATION(Quit)

  // play_buttons.cpp
  static bool ShouldPlayFirstGameOfflineMatch();
  void Play() { QuickPlay(std::nullopt); }
  OPERATION(Play)
  void PlayTDM() { QuickPlay(Gamemode::TeamDeathmatch); }
  OPERATION(PlayTDM)
  void PlayConquest() { QuickPlay(Gamemode::Conquest); }
  OPERATION(PlayConquest)
  void PlayFFA() { QuickPlay(Gamemode::FFA); }
  OPERATION(PlayFFA)
  void PlayRanked();
  OPERATION(PlayRanked)
  void BotPractice();
  OPERATION(BotPractice)
  void Campaign();
  OPERATION(Campaign)
  bool OfferTutorial();  // unless it has been completed or declined
  void DoTutorial();
  OPERATION(DoTutorial)
  void AlreadyPlayedTutorial();
  OPERATION(AlreadyPlayedTutorial)
  bool AdmitOnline(bool endsAmongBots = false);  // tells the player why not
  void Refuse(const std::string& reason);

  void ShowSkins();
  OPERATION(ShowSkins)

  // links.cpp
  void OpenPrivacyPolicy();
  OPERATION(OpenPrivacyPolicy)
  void OpenCommunityLink();
  OPERATION(OpenCommunityLink)
  void OpenFeaturedLink();
  OPERATION(OpenFeaturedLink)
  void OpenPopupLink();
  OPERATION(OpenPopupLink)
  void GoToUpdateGame();
  OPERATION(GoToUpdateGame)

 private:
  // main_screen.cpp
  float timeDisconnected = 0, timeLastTried = 0;
  bool gotPrivacyPolicy = false, checkedLuckyBox = false;  // at this visit
  void OfferLuckyBox();
  void Created() override;
  void FirstFrame() override;
  void Update() override;
  void Destroyed() override;
  void AskBackend();
  void RefreshUI();

  // play_buttons.cpp
  void QuickPlay(std::optional<Gamemode> gamemode);

  // links.cpp
  std::string updateURL;
  void ShowVersionVerdict(const VersionVerdict& verdict);
  void ShowLinks(const StartupRecord& record);
  void UnpackFeaturedMap();
};
