// What the person at this machine does with the buttons of their robot's addons.
#include "assembly/addon_on_vehicle.h"
#include "base/clock.h"
#include "core/screen_state.h"
#include "input/keybind_mapper.h"
#include "input/pilot.h"
#include "robot/player.h"

static AddonOnVehicle* AddonOfOwnRobot(int index) {
  const Player* robot = Player::LocalPlayer;
  return robot && !ScreenState::Current().arrangingHud ? robot->GetAddonOnSlot(index) : nullptr;
}

void Pilot::UseAddon(int index) {
  constexpr float GuardAfterSpawn = .5f;  // the key may still be down from the spawn screen
  AddonOnVehicle* addon = AddonOfOwnRobot(index);
  if (addon && Clock::Since(Player::LocalPlayer->timeLastRespawned) >= GuardAfterSpawn) addon->Use();
}

void Pilot::AddonRelease(int index) {
  if (AddonOnVehicle* addon = AddonOfOwnRobot(index)) addon->ReleaseButton();
}

void Pilot::ReadAddonKeys(bool mayPress) {
  for (int index = 0; const Controls control : {Controls::UseFrontAddon, Controls::UseBackAddon}) {
    if (mayPress && KeybindMapper::WasPressed(control)) UseAddon(index);
    if (Input::WasReleased(KeybindMapper::KeyOf(control))) AddonRelease(index);
    index++;
  }
}
