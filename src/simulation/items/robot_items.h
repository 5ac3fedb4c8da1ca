// What a robot does with parts that lie about: it asks the master for one, and fits it. A mine layer drops
// its mines through here, and takes them away again.
#pragma once
#include "items/dropped_item.h"
#include "network/rooms/network_view.h"

class CustomizedPart;
class Player;

class RobotItems : public NetworkComponent {
  MEMBERS(RobotItems);
  Ref<Player> player;

  // On every machine. The others believe it of the master, and of a robot that lays mines.
  void DropItem(const ItemDrop& drop);
  void RemoveItem(const DroppedItem& item);

  // On the robot's own machine.
  void PickedUpItem(DroppedItem& item);
  void ShootMine(const DroppedItem& mine);  // the master takes it away, and pays for an enemy's
  void AttachItem(const PlayerCustomizable& part, int slotNumber);
  CustomizedPart* SlotFor(const PlayerCustomizable& part, int slotNumber) const;  // where that would go

  void RpcDroppedItem(int customizationType, int customizationID, Vector3 position, Vector3 velocity,
                      std::string uniqueID, std::vector<Value> objectData);
  REMOTE(RpcDroppedItem)
  void RpcRequestedPickup(std::string uniqueID);
  REMOTE(RpcRequestedPickup)
  void RpcShotMine(std::string uniqueID);
  REMOTE(RpcShotMine)
  void RpcPickedUpItem(std::string uniqueID);
  REMOTE(RpcPickedUpItem)

 private:
  Ref<DroppedItem> askedFor;
  void Created() override;
  void RenewAddon(const PlayerCustomizable& part, int slotNumber) const;
  void AttachItemDelayed(const PlayerCustomizable& part, int slotNumber);
};

// Whether it fits on the robot's side, and where a robot can carry it at all.
bool CanFit(const Player& robot, const PlayerCustomizable& part);
// What robots live off where they find their parts.
bool IsLoot(const PlayerCustomizable& part);
