// The match on the screen: content/layouts/hud/HUD.json. This class only says which layers and screens show,
// and is the door for their buttons. Each section is a component with a layout of its own, which reads the
// match for itself and hands the player's wishes to the Pilot.
#pragma once
#include "base/easing.h"
#include "base/event.h"
#include "catalogue/part_types.h"
#include "core/screen_state.h"
#include "hud/hud_stage.h"
#include "hud/later_pictures.h"
#include "objects/component.h"
#include "objects/reference.h"
#include "objects/update_order.h"

struct Death;
struct MatchOpening;
class Canvas;
class PanelGroup;
class PanelMotion;
class Player;

struct LastDeath {
  Ref<Player> killer;
  WeaponType weaponType{};
  float time = -1000, secondsShown = 0;

  float SecondsAgo() const;
  float SecondsLeft() const { return std::max(secondsShown - SecondsAgo(), 0.f); }
};

class HUD : public Component {
  MEMBERS(HUD);
  static constexpr int order = UpdateOrder::Screens;
  static inline Ref<HUD> Instance;
  static inline Event<> pressedAbility;  // whether it is ready or not

  // Layers. Their sections run on while they are hidden, and so miss no event.
  FIELD(Ref<Canvas>, matchLayers);   // all but the chat, which the garage shows too
  FIELD(Ref<Canvas>, worldLayer);    // about the others: whenever the match can be seen
  FIELD(Ref<Canvas>, vehicleLayer);  // about the own robot: while it is driven
  FIELD(Ref<Canvas>, statusLayer);   // clock and points
  FIELD(Ref<Canvas>, screensLayer);  // gives way to the pause
  FIELD(Ref<PanelGroup>, vehicleFade);

  // Screens. Each is active only while it shows.
  FIELD(Ref<PanelMotion>, spawnScreen);
  FIELD(Ref<SceneObject>, chooseTeamOverlay);
  FIELD(Ref<SceneObject>, killedScreen);
  FIELD(Ref<SceneObject>, spectatingScreen);
  FIELD(Ref<SceneObject>, freeCameraNote);
  FIELD(Ref<SceneObject>, scoreboard);
  FIELD(Ref<SceneObject>, matchEndScreen);
  FIELD(Ref<SceneObject>, pauseScreen);
  FIELD(Ref<SceneObject>, fadeFromBlack);
  FIELD(Ref<SceneObject>, blackFade);  // over the view, below the screens

  FIELD(bool, firstPersonMode) = false;  // aims from within the robot
  FIELD(float, whiteGlowSize) = 1.5f;    // of the glow behind other robots, in their own size

  // hud.cpp
  // A map places it only where there is a display; tests without one ask for it before the match begins.
  static void PlaceEvenUnseen();
  HUDStage Stage() const { return stage; }
  float SecondsOnStage() const;
  static float SecondsUntilRobotIsReady();  // the body that is chosen; none or less once it may come in
  bool ShowsScores() const { return scoreboard->IsActive(); }
  bool IsFightCovered() const;
  LastDeath lastDeath;
  int classLevelOnSpawn = 0;
  bool choosesTeam = false;

  // hud_controls.cpp: the screens' buttons
  void TogglePause();
  OPERATION(TogglePause)
  void ToggleScoreboardVisiblity();
  OPERATION(ToggleScoreboardVisiblity)
  void LeaveToMainMenu();
  OPERATION(LeaveToMainMenu)
  void RequestRespawn();
  OPERATION(RequestRespawn)
  void Respawn();  // gives up the living robot
  OPERATION(Respawn)
  void SwitchTeamsHUD();
  OPERATION(SwitchTeamsHUD)
  void ToggleSpectating();
  OPERATION(ToggleSpectating)
  void ToggleFreeSpectate();
  OPERATION(ToggleFreeSpectate)

  // hud_controls.cpp: the robot's buttons
  void SetShooting(bool isShooting);
  OPERATION(SetShooting)
  void ToggleAiming();
  OPERATION(ToggleAiming)
  void JumpDown(bool isDown);
  OPERATION(JumpDown)
  void UseTurbo();
  OPERATION(UseTurbo)
  void SetHandBrake(bool isPulled);
  OPERATION(SetHandBrake)
  void UseAbility();
  OPERATION(UseAbility)
  void UseAirstrike();
  OPERATION(UseAirstrike)

 private:
  // hud.cpp
  HUDStage stage = HUDStage::Waiting;
  float timeStageBegan = 0;
  bool isPrepared = false, dropsIn = false, wantsScores = false, wantsGarage = false;
  int accentTeam = -1;
  LaterPictures laterPictures;
  void Created() override;
  void LateUpdate() override;
  void Destroyed() override;
  void GamePrepared(const MatchOpening& opening);
  void Died(const Death& death);
  void Respawned(Player& robot);
  StageFacts Facts() const;
  void Enter(HUDStage next);
  void LeaveSpawnScreen();
  void FollowTeam();
  void ShowLayers();
  void ShowScreens();
  bool IsBlack() const;

  // hud_controls.cpp
  void SetPaused(bool isPaused);
  static bool TryComeIn(HUDStage from);
};
