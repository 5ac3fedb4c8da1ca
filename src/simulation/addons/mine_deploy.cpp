// Lays a mine where its robot stands. One too many takes the oldest away.
#include "addons/mine.h"
#include "addons/usable.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

class MineDeploy : public Usable {
  MEMBERS(MineDeploy, Usable);

  void Use() override {
    Usable::Use();
    // Only the machine that acts for this robot drops the item, or there would be several mines
    // for one press.
    if (!ActsHere() || !ItemPickup::Instance) return;
    RobotItems& items = *owner->Object().Find<RobotItems>();
    const std::vector<DroppedItem*> mines = Mine::LaidBy(*owner);
    // With maxMines at 3 and three lying, the oldest goes first, so the count stays at three.
    if (std::ssize(mines) >= GameSettings::General().maxMines) items.RemoveItem(*mines.front());
    // The playerID in itemData is what Mine::Created finds the owner by.
    items.DropItem({.part = PlayerCustomizables::Get(WeaponType::Mine),
                    .position = Object().Position(),
                    .uniqueID = ItemPickup::GenerateRandomID(),
                    .itemData = {1, owner->playerID}});
  }
};
COMPONENT(MineDeploy);
