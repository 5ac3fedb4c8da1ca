// Lets a robot's addons be used: by the person or the bot that drives it, and by peers for theirs.
#pragma once
#include <map>

#include "catalogue/part_types.h"
#include "network/rooms/network_view.h"

class AddonOnVehicle;
class Player;

class RobotAddons : public NetworkComponent {
  MEMBERS(RobotAddons);
  void RpcUseAddon(int slotNumber);
  REMOTE(RpcUseAddon)
  void Throw(AddonType type, Vector3 position, Vector3 direction);  // by the robot of this machine
  void RpcThrowThrowable(int addonType, Vector3 position, Vector3 direction);
  REMOTE(RpcThrowThrowable)

 private:
  Ref<Player> player;
  std::map<std::pair<int, AddonType>, double> heardOfUseAt;  // by slot, on the watch; kills set it back
  bool isRenewed = false;                                    // for a life that has yet to begin here

  void Created() override;
  void Update() override;
  void TryUse(AddonOnVehicle& slot);
  const char* WhyNotUsed(const AddonOnVehicle* slot);
  const char* WhyNotThrown(AddonType type, Vector3 position, Vector3 direction) const;
  void Run(AddonOnVehicle& slot);
  void StopAll();
  void ResetAll();
  template <class Action>
  void ForEachSlot(Action action);
};
