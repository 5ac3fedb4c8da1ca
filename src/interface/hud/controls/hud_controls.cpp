// What the HUD's buttons and keys do.
#include "addons/airstrike.h"
#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "device/partners.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "input/pilot.h"
#include "matchmaking/network_manager.h"
#include "robot/player.h"
#include "room/players.h"
#include "tutorial/tutorial.h"

// Carries out what the HUD's buttons and keys ask for, mostly by handing it to the Pilot, the
// spectator cameras or the airstrike, and keeps the flags for pausing and for the scores.
// SetPaused tells the Portal only when the flag really changes, so other methods here can call it
// with false without asking first. Both ways of watching end through TryComeIn, which is given the
// stage that would hold if the player no longer watched.
void HUD::SetPaused(bool isPaused) {
  if (std::exchange(ScreenState::Current().paused, isPaused) == isPaused) return;
  isPaused ? Portal::GameplayStop() : Portal::GameplayStart();
}

void HUD::TogglePause() {
  if (!ScreenState::Current().arrangingHud) SetPaused(!ScreenState::Current().paused);
}

// While the HUD is being arranged the result is false whatever it was before, so a press can then
// close the scores but not open them.
void HUD::ToggleScoreboardVisiblity() {
  wantsScores = !wantsScores && !ScreenState::Current().arrangingHud;
}

void HUD::LeaveToMainMenu() {
  if (Session::Current().inTutorial) {
    SetPaused(false);
    if (Tutorial::NeedsCursor() && Tutorial::TutorialCompleted())
      return Tutorial::Instance->TextPopupPressed();  // which leads there
    Notices::chatLine.Raise("You must finish the tutorial before exiting to the main menu.");
  }
  NetworkManager::LeaveToMainMenu();
}

float HUD::SecondsUntilRobotIsReady() {
  return PlayerCustomizables::Get(SavedLoadout::GetSavedBodyTypeForTeam(OwnTeam())).DelayUntilNextRespawn();
}

void HUD::RequestRespawn() {
  TryComeIn(stage);
}

// True means that the request has gone out, not that the robot is there. A wait of exactly 0
// seconds passes.
bool HUD::TryComeIn(HUDStage from) {
  if (from != HUDStage::ChoosingSpawn || SecondsUntilRobotIsReady() > 0) return false;
  Pilot::Current().RequestRespawn();
  return true;
}

void HUD::Respawn() {
  SetPaused(false);
  Pilot::Current().Respawn();
}

void HUD::SwitchTeamsHUD() {
  if (Pilot::Current().TrySwitchTeams()) SetPaused(false);
}

// Whoever can come in at once watches on until the robot is there.
void HUD::ToggleSpectating() {
  CarSmoothFollow& view = CarSmoothFollow::Provide();
  if (!view.isSpectator) {
    if (Players::All().size() > 1) view.StartSpectating();
    return;
  }
  // Only this copy of the facts is changed. If the request is refused, the view stops watching but
  // the player still has no robot from here.
  StageFacts afterwards = Facts();
  afterwards.choseToWatch = false;
  if (!TryComeIn(StageOf(afterwards))) view.isSpectator = false;
}

void HUD::ToggleFreeSpectate() {
  SetPaused(false);
  if (!FreeSpectator::Spectating()) {
    FreeSpectator::SetSpectating(true);
    if (Player::LocalPlayer && Player::LocalPlayer->IsAlive()) Pilot::Current().Respawn();
    return;
  }
  // As in ToggleSpectating: the camera flies on after a request that went out, and is ended here
  // only if there was none.
  StageFacts afterwards = Facts();
  afterwards.fliesCamera = false;
  if (!TryComeIn(StageOf(afterwards))) FreeSpectator::SetSpectating(false);
}

void HUD::SetShooting(bool isShooting) {
  Pilot::Current().SetShooting(isShooting);
}

void HUD::ToggleAiming() {
  Pilot::Current().ToggleAiming();
}

void HUD::JumpDown(bool isDown) {
  Pilot::Current().jumpButtonDown = isDown;
  // The flag is set before Jump runs, so Jump already finds the button down. Letting go only
  // clears the flag.
  if (isDown) Pilot::Current().Jump();
}

void HUD::UseTurbo() {
  Pilot::Current().UseTurbo();
}

void HUD::SetHandBrake(bool isPulled) {
  Pilot::Current().SetHandBrake(isPulled);
}

void HUD::UseAbility() {
  if (Player::LocalPlayer && !ScreenState::Current().arrangingHud) Player::LocalPlayer->UseAbility();
  // Raised even with no robot or while the HUD is being arranged, so listeners such as FrameReport
  // hear of every press.
  pressedAbility.Raise();
}

void HUD::UseAirstrike() {
  if (Airstrike::Instance && !ScreenState::Current().arrangingHud) Airstrike::Instance->UseAirstrike();
}
