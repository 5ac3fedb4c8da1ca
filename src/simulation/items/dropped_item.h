// A part that lies in the world: lost by a robot, spread over the map, or laid as a mine. ItemPickup places
// it, lets it fall and clears it away.
#pragma once
#include "base/event.h"
#include "base/value.h"
#include "objects/component.h"

struct PlayerCustomizable;
class Player;
class Visual;

constexpr int AnySlot = -1;  // an empty one first

// All that a machine needs to know to place one.
struct ItemDrop {
  const PlayerCustomizable& part;
  Vector3 position, velocity{};
  std::string uniqueID;           // the same on every machine
  std::vector<Value> itemData{};  // the part's own, such as WeaponData
  bool localOnly = false;         // every machine drops it by itself, and it is gone after a while
  int slotNumber = AnySlot;       // where it was fitted
};

// The robot that has laid it: none where it is no mine, or its owner has left.
Player* LayerOf(const PlayerCustomizable& part, const std::vector<Value>& data);

class DroppedItem : public Component {
  MEMBERS(DroppedItem);
  const PlayerCustomizable* customizable = nullptr;
  std::string uniqueID;
  std::vector<Value> itemData;
  int slotNumber = AnySlot;
  bool localOnly = false;
  bool canPickUp = true;         // a mine can't
  bool queuedForPickup = false;  // somebody here has asked for it, and waits for the master's word
  Vector3 velocity;              // until it lies
  bool landed = false;
  Event<> onItemClear;  // it was taken or removed; not when the map goes

  // Its name over the view.
  bool useUIItem = true;
  bool ShowsLabel() const;

 private:
  friend class ItemPickup;
  Ref<Visual> model, marker;
  bool seenByCamera = false;
  float timeInitialized = 0, timeLastDistanceCheck = 0;

  void Take(const ItemDrop& drop);
  void TakeModel();
  void Leave();
  void Fall(float seconds);
  void LieOn(Vector3 point, Vector3 normal);
  void CheckVisibility();
};
