// The trigger, reloading, and the choice of gun.
#include "camera/free_spectator.h"
#include "core/math_utils.h"
#include "core/screen_state.h"
#include "device/device.h"
#include "input/keybind_mapper.h"
#include "input/pilot.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/recoil_recording.h"

namespace {
bool KeysFight() {
  const ScreenState& screens = ScreenState::Current();
  return Device::kind == DeviceKind::Desktop && !screens.typing && !screens.CoversMatch() &&
         !screens.arrangingHud && !FreeSpectator::Spectating();
}

int NextUsableSlot(const Player& robot, int direction) {
  const int count = std::ssize(robot.carGuns);
  int slot = robot.activeCarGunIndex;
  do slot = WrapValue(slot + direction, 0, count);
  while (slot != robot.activeCarGunIndex && !robot.carGuns[slot]->enabledForUse);
  return slot;
}
}  // namespace

void Pilot::SetShooting(bool isShooting) {
  shootButtonDown = isShooting && !ScreenState::Current().arrangingHud;
}

// A finger can't tap as fast as it clicks, so a held button fires every kind of gun.
bool Pilot::PullsTrigger(bool needsNewPress) const {
  if (shootButtonDown || shootingToggled) return true;
  // A click on the scoreboard is not meant for the gun, nor the one that has just closed the pause.
  return KeysFight() && Input::Cursor().isLocked &&
         (KeybindMapper::WasPressed(Controls::Shoot) ||
          (!needsNewPress && KeybindMapper::IsDown(Controls::Shoot)));
}

void Pilot::EquipWeapon(int slotNumber, bool couldReload, int switchDirection) {
  Player* robot = Player::LocalPlayer;
  if (!robot || ScreenState::Current().arrangingHud || slotNumber < 0 ||
      slotNumber >= std::ssize(robot->carGuns))
    return;
  if (couldReload && slotNumber == robot->activeCarGunIndex && Device::kind != DeviceKind::Desktop)
    robot->RechargeWeapon();
  robot->EquipWeapon(slotNumber, switchDirection);
}

void Pilot::ReadWeaponKeys() {
  using enum Controls;
  Player* robot = Player::LocalPlayer;
  if (!robot || !robot->IsAlive()) return;
  const bool keysFight = KeysFight();
  ReadAddonKeys(keysFight);
  if (!keysFight) return;
  for (int slot = 0; const Controls control : {SwitchToWeapon1, SwitchToWeapon2, SwitchToWeapon3}) {
    if (KeybindMapper::WasPressed(control)) EquipWeapon(slot, false, 0);
    slot++;
  }
  // In the sights the wheel zooms.
  if (Input::Wheel() != 0 && (!robot->aiming || IsQueueStopADS()) &&
      !RecoilRecording::IsMaking(*robot->ActiveCarGun())) {
    const int direction = Input::Wheel() > 0 ? 1 : -1;
    EquipWeapon(NextUsableSlot(*robot, direction), false, direction);
  }
  if (KeybindMapper::WasPressed(Controls::ReloadWeapon)) robot->RechargeWeapon();
}
