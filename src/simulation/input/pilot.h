// What the person at this machine wants of their robot. Keys, touch buttons and tests all steer through it.
#pragma once
#include <optional>

#include "base/space.h"
#include "robot/aim.h"

// x steers, y drives.
struct DrivingStick {
  Vector2 axis;
  bool isTouch = false;
};

class Pilot {
 public:
  static Pilot& Current();

  // Read by the robot in each frame.
  std::optional<Vector2>
      stick;  // x steers, y drives; while it is set, keys and the touch stick are not asked
  bool shootButtonDown = false, shootingToggled = false;
  bool jumpButtonDown = false, handbrakeButtonDown = false;
  bool firstPersonMode = false;
  bool attachingItem = false;  // the robot stands still while a part that it picked up is fitted
  float aimZoom = 0, aimZoomSliderValueSmooth = 0;  // from 0 to 1
  float aimZoomSpeed = 0;
  float timeToStopADS = -1;
  int selectedPointID = -1;  // where to come in: a conquest point, or from -1 down a base
  float timeLastRequestRespawn = -1;

  bool IsQueueStopADS() const { return timeToStopADS > 0; }

  // pilot_driving.cpp
  DrivingStick Stick() const;
  void ReadDrivingKeys();
  void Jump();
  void UseTurbo();
  void SetHandBrake(bool isPulled);

  // pilot_aiming.cpp
  void ToggleAiming();
  void SetActiveControlType(ActiveControlType type, bool force = false);
  void UpdateAiming();  // for the camera, in each frame: the aim key, the wheel's zoom, a delayed exit

  // pilot_weapons.cpp
  void SetShooting(bool isShooting);
  bool PullsTrigger(bool needsNewPress) const;
  void ReadWeaponKeys();
  void EquipWeapon(int slotNumber, bool couldReload, int switchDirection);

  // pilot_addons.cpp
  void UseAddon(int index);  // 0: the front one
  void AddonRelease(int index);
  void ReadAddonKeys(bool mayPress);  // letting go always counts

  // pilot_spawning.cpp
  void SelectConquestPointToSpawn(int pointID);  // one that the own side doesn't hold is refused
  void RequestRespawn();
  void RequestRespawnNoDelay();
  void Respawn();         // gives up the living robot
  void BringBack();       // the same for one that has left the world, where a pupil's is set down again
  bool TrySwitchTeams();  // a refusal is explained in the chat
};
