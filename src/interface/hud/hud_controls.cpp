// What the HUD's buttons and keys do.
#include "device/input.h"
#include "hud/hud.h"
#include "player/pilot.h"
#include "widgets/focus.h"

void HUD::RequestRespawn() {
  // A press during any other stage is dropped here, so callers such as the Space key need not
  // check the stage.
  if (stage == HUDStage::ChoosingSpawn) Pilot::Current().RequestRespawn();
}

void HUD::SwitchTeamsHUD() {
  Pilot::Current().TrySwitchTeams();
}

void HUD::ReadKeys() {
  if (KeyboardFocus::IsTyping()) return;
  if (Input::WasPressed(Key::Space) && !choosesTeam) RequestRespawn();
}
