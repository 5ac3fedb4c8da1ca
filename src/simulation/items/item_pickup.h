// All parts that lie about, as this machine has them. Those that everybody shares come from the master, or as
// mines from who lays them (robot_items.h); what flies off a wreck is dropped by each machine for itself,
// under an id that all of them work out alike.
#pragma once
#include <deque>

#include "items/dropped_item.h"
#include "network/rooms/network_view.h"
#include "sound/sound.h"

class Player;
class SoundSource;
struct Death;

class ItemPickup : public NetworkComponent {
  MEMBERS(ItemPickup);
  static inline Ref<ItemPickup> Instance;  // none outside a match
  FIELD(Asset<Sound>, pickupSound);        // of the robot of this machine
  static constexpr float ItemPickupRange = 5;
  // On every machine, once it stands there: what a mine does besides lying is added then.
  static inline Event<DroppedItem&> itemDropped;
  static inline Event<Player&> pickedUp;  // by a robot of this machine, or a bot

  std::vector<Ref<DroppedItem>> droppedItems;  // the oldest first
  Ref<DroppedItem> closestItem;                // that the robot of this machine may take

  static std::string GenerateRandomID();

  // On this machine alone.
  DroppedItem& Drop(const ItemDrop& drop);
  DroppedItem* Find(std::string_view uniqueID) const;
  void ClearItem(std::string_view uniqueID);
  DroppedItem* GetClosestItem(const Player& robot) const;  // that it can use, within reach
  static constexpr float WholeMap = 1000;
  DroppedItem* GetMostNearItemFromPoint(Vector3 place,
                                        const std::function<bool(const DroppedItem&)>& isWanted,
                                        float within = WholeMap) const;
  void PickupItem();  // the closest, for the robot of this machine

  // By the master, on every machine.
  void SpawnItem(const ItemDrop& drop);
  void DespawnItem(const DroppedItem& item);
  void DespawnAll();
  void SendPlayerUpdatedObjects(Player& newcomer);

  void RpcSpawnDroppedItem(int customizationType, int customizationID, Vector3 position, Vector3 velocity,
                           std::string uniqueID, std::vector<Value> objectData);
  REMOTE(RpcSpawnDroppedItem)
  void RpcDespawnDroppedItem(std::string uniqueID);
  REMOTE(RpcDespawnDroppedItem)
  void RpcClearAllDroppedItems();
  REMOTE(RpcClearAllDroppedItems)

  // Of what a peer tells: none, with a line in the log, unless such an item can be.
  static std::optional<ItemDrop> PossibleDrop(int customizationType, int customizationID, Vector3 position,
                                              Vector3 velocity, std::string uniqueID,
                                              std::vector<Value> objectData);

 private:
  struct Newcomer {
    int member;
    size_t untold;  // so many of the oldest items
  };
  // A few each frame, so that a map full of items chokes no line.
  std::deque<ItemDrop> outbox;
  std::deque<Newcomer> newcomers;
  float timeLastDistanceCheck = 0;
  Ref<SoundSource> audio;

  void Created() override;
  void Update() override;
  void CheckForCloseItem();
  void SendSome();
};
