/*
 * Carries a part from the ground onto a robot, and mines to and from the ground. A pickup goes in
 * three steps: the robot's machine asks, the master checks life and distance, and its answer makes
 * every machine clear the item. Only the machine that simulates the robot then fits the part and
 * publishes the new loadout. Mines are laid and removed by a call straight to all, where each
 * receiver checks the sender unless it was the master. SlotFor decides the place for both the
 * renewal of an addon and the fitting.
 */
#include "items/robot_items.h"

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/log.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/notices.h"
#include "input/pilot.h"
#include "items/item_pickup.h"
#include "language/language_manager.h"
#include "network/rooms/properties.h"
#include "objects/component_entry.h"
#include "player/network/fire_limits.h"
#include "player/network/lag_allowance.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/guns/car_gun.h"

COMPONENT(RobotItems);

namespace {
const char* WhyNotLaid(const Player& robot, const ItemDrop& drop) {
  constexpr float Slack = 15;
  if (LayerOf(drop.part, drop.itemData) != &robot) return "a part that is no mine of its own";
  // The allowance grows by the way that the robot may have gone unseen, so lag alone does not
  // refuse a mine.
  if (Distance(robot.WhereItIsOrWillBe(), drop.position) > Slack + UnseenWay(robot)) return "a mine far away";
  // Each shakes the view of all around as it goes, also of its layer's own side.
  return SpendAddonUse(robot, AddonType::MineDeploy) ? nullptr : "a mine without a use of its addon";
}

bool IsBelow(const SceneObject& object, const SceneObject& root) {
  // The root counts as below itself, so a collider on the slot's own object is found too.
  return &object == &root || (object.Parent() && IsBelow(*object.Parent(), root));
}
}  // namespace

bool IsLoot(const PlayerCustomizable& part) {
  using enum CustomizationType;
  const CustomizationType kind = part.customizationType;
  // Mines are told apart by address, as the catalogue entry itself is compared and not its id.
  return (kind == Weapon || kind == Addon || kind == Movement || kind == Turret) && part.enabledForUse &&
         !part.isNone() && &part != &PlayerCustomizables::Get(WeaponType::Mine);
}

bool CanFit(const Player& robot, const PlayerCustomizable& part) {
  return part.customizationType != CustomizationType::Movement || robot.team == NoTeam ||
         part.SuitsTeam(robot.team);
}

// Guns are of sorts, and some places take them all.
static bool TakesSort(const CustomizedPart& slot, const PlayerCustomizable& part) {
  // A slot with extraID 2 takes only guns with extraID 2, and one with -1 takes every gun. Other
  // kinds of part are not sorted here.
  return part.customizationType != CustomizationType::Weapon || slot.extraID < 0 ||
         slot.extraID == part.extraID;
}

void RobotItems::Created() {
  player = Object().Find<Player>();
  // What the last life, or a match that was left, was still fitting must not hold this one.
  Player::respawned.Subscribe(*this, [this](const Player& robot) {
    // The flag belongs to the pilot of this machine, so the respawn of a bot or of another's robot
    // must leave it alone.
    if (&robot == player && robot.isMine) Pilot::Current().attachingItem = false;
  });
}

void RobotItems::DropItem(const ItemDrop& drop) {
  CallAll<&RobotItems::RpcDroppedItem>(int(drop.part.customizationType), drop.part.customizationID,
                                       drop.position, drop.velocity, drop.uniqueID, drop.itemData);
}

void RobotItems::RemoveItem(const DroppedItem& item) {
  CallAll<&RobotItems::RpcPickedUpItem>(item.uniqueID);
}

void RobotItems::RpcDroppedItem(int customizationType, int customizationID, Vector3 position,
                                Vector3 velocity, std::string uniqueID, std::vector<Value> objectData) {
  const std::optional<ItemDrop> drop = ItemPickup::PossibleDrop(
      customizationType, customizationID, position, velocity, std::move(uniqueID), std::move(objectData));
  if (!drop) return;
  // What the master sends, or what arrives where the robot is simulated, skips WhyNotLaid and so
  // spends no use of the addon there.
  const bool isTrusted = player->IsSimulatedHere() || Caller().wasMaster;
  if (const char* why = isTrusted ? nullptr : WhyNotLaid(*player, *drop))
    return Log::WarnOnce("dropped from member ", player->playerID, ": ", why);
  ItemPickup::Instance->Drop(*drop);
}

// It stays where it lies until the master has chosen between those who want it.
void RobotItems::PickedUpItem(DroppedItem& item) {
  constexpr float AnswerComesWithin = 1;
  // The pilot's robot has one request open at a time, and none while a part is being fitted.
  if (player->isMine && (Pilot::Current().attachingItem || (askedFor && askedFor->queuedForPickup))) return;
  askedFor = item;
  item.queuedForPickup = true;
  // The master sends no refusal, so the mark is lifted after a second and the item can be asked
  // for again.
  item.After(AnswerComesWithin, [&item] { item.queuedForPickup = false; });
  CallMaster<&RobotItems::RpcRequestedPickup>(std::string(item.uniqueID));
}

void RobotItems::RpcRequestedPickup(std::string uniqueID) {
  constexpr float Slack = 10;  // it may have fallen a little differently over there
  const DroppedItem* item = ItemPickup::Instance ? ItemPickup::Instance->Find(uniqueID) : nullptr;
  if (!IsMasterClient() || !item || !item->canPickUp || !player->IsAlive()) return;
  // A robot may be 5 + 10 = 15 from the item as the master sees it, plus the way it may have gone
  // unseen.
  if (Distance(player->centerPosition, item->Object().Position()) >
      ItemPickup::ItemPickupRange + Slack + UnseenWay(*player))
    return Log::WarnOnce("dropped from member ", player->playerID, ": a part picked up from afar");
  if (item->customizable->customizationType == CustomizationType::Movement)
    player->timeLastFoundChassis = Clock::Now();
  CallAll<&RobotItems::RpcPickedUpItem>(uniqueID);
}

void RobotItems::ShootMine(const DroppedItem& mine) {
  CallMaster<&RobotItems::RpcShotMine>(std::string(mine.uniqueID));
}

void RobotItems::RpcShotMine(std::string uniqueID) {
  const DroppedItem* item = ItemPickup::Instance ? ItemPickup::Instance->Find(uniqueID) : nullptr;
  const Player* layer = item ? LayerOf(*item->customizable, item->itemData) : nullptr;
  // Only an item with a layer can be shot. The layer may shoot its own mine, but its team mates
  // may not.
  if (IsMasterClient() && layer && (layer == player || !layer->SameTeamAs(*player)))
    CallAll<&RobotItems::RpcPickedUpItem>(uniqueID);
}

void RobotItems::RpcPickedUpItem(std::string uniqueID) {
  constexpr int ForMine = 50;
  const DroppedItem* item = ItemPickup::Instance ? ItemPickup::Instance->Find(uniqueID) : nullptr;
  // Once the item is cleared, a repeated message ends here, so nothing is fitted or paid twice.
  if (!item) return;
  const Player* layer = LayerOf(*item->customizable, item->itemData);
  // Without the master, a robot may only take away the mines that it laid itself, as RemoveItem
  // does.
  if (!Caller().wasMaster && layer != player)
    return Log::WarnOnce("dropped from member ", player->playerID, ": a part taken without asking");
  const PlayerCustomizable& part = *item->customizable;
  const int slotNumber = item->slotNumber;
  // This is settled while the item still exists; after ClearItem only the copied slot number and
  // the catalogue's part are used. A part that does not suit the team is cleared all the same.
  const bool isFitted = item->canPickUp && player->IsSimulatedHere() && CanFit(*player, part);
  // This must come before AttachItem: afterwards the slot holds the part in any case, and a newly
  // fitted addon would pass for a renewed one.
  if (item->canPickUp) RenewAddon(part, slotNumber);
  if (layer && layer != player) player->AwardPoints({Translate("MINE DESTROYED"), ForMine});
  ItemPickup::Instance->ClearItem(uniqueID);
  if (!isFitted) return;
  Log::Info(player->profileName, " picked up item ", part.name);
  ItemPickup::pickedUp.Raise(*player);
  player->isMine ? AttachItemDelayed(part, slotNumber) : AttachItem(part, slotNumber);
}

// Fitting what is there already changes nothing, but its uses are new.
void RobotItems::RenewAddon(const PlayerCustomizable& part, int slotNumber) const {
  auto* addon = dynamic_cast<AddonOnVehicle*>(SlotFor(part, slotNumber));
  if (addon && addon->playerCustomizable == &part) AddonOnVehicle::renewed.Raise(*addon);
}

void RobotItems::AttachItemDelayed(const PlayerCustomizable& part, int slotNumber) {
  const float seconds = part.customizationType == CustomizationType::Movement ? 3 : 0.5f;
  Pilot::Current().attachingItem = true;
  Notices::centreText.Raise(Translate("ATTACHING [x]<br>PLEASE WAIT...", Translate(part.name)), seconds);
  After(seconds, [this, &part, slotNumber, life = player->respawnID] {
    // In a new life the flag was already reset by the handler in Created, and may by now stand for
    // another fitting, so it is left as it is.
    if (player->respawnID != life) return;
    // A robot that died while waiting gets nothing, but the flag must still fall.
    Pilot::Current().attachingItem = false;
    if (player->IsAlive()) AttachItem(part, slotNumber);
  });
}

// What comes from no place of its own goes to an empty one, and a gun else in place of the one in hand.
CustomizedPart* RobotItems::SlotFor(const PlayerCustomizable& part, int slotNumber) const {
  // An addon goes to the slot it names, else to one that already holds the same part, else to an
  // empty one, else to the last that fits. A gun skips the first two steps, so a second copy of a
  // gun can fill an empty mount.
  std::vector<CustomizedPart*> fitting;
  const bool isGun = part.customizationType == CustomizationType::Weapon;
  for (CustomizedPart* slot : player->playerCustomization->Slots())
    if (slot->customizationType == part.customizationType && slot->enabledForUse && TakesSort(*slot, part))
      fitting.push_back(slot);
  const auto first = [&](auto&& isWanted) -> CustomizedPart* {
    const auto found = std::ranges::find_if(fitting, isWanted);
    return found == fitting.end() ? nullptr : *found;
  };
  CustomizedPart* named = first([&](const CustomizedPart* slot) { return slot->slotNumber == slotNumber; });
  if (!isGun && named) return named;
  // Most addons work only once on a robot, so another one renews it.
  CustomizedPart* same = first([&](const CustomizedPart* slot) { return slot->playerCustomizable == &part; });
  if (!isGun && same) return same;
  if (CustomizedPart* empty =
          first([](const CustomizedPart* slot) { return slot->playerCustomizable->isNone(); }))
    return empty;
  // The gun in hand is passed over if its mount is of another sort, as it is then not among the
  // fitting ones.
  if (CustomizedPart* inHand =
          first([&](const CustomizedPart* slot) { return slot == player->ActiveCarGun(); }))
    return inHand;
  return fitting.empty() ? nullptr : fitting.back();
}

void RobotItems::AttachItem(const PlayerCustomizable& part, int slotNumber) {
  player->forceFieldActive = false;
  CustomizedPart* slot = SlotFor(part, slotNumber);
  if (!slot) return;
  slot->SetCustomization(part);
  player->FinishAssembly();
  Properties changes{
      {LoadoutKeys::GetIdentifierKeyWithSlotForProperties(slot->customizationType, slot->slotNumber),
       part.customizationID}};
  // A found gun has the options that its finder has saved for it, not those of the gun before.
  for (int optionKind = 0; optionKind < 3; optionKind++)
    changes[LoadoutKeys::MultiplayerIdentifier(slot->customizationType, slot->slotNumber, optionKind)] =
        player->GetSelectedCustomizationIDForCustomization(*slot, optionKind);
  // What it replaces may have been shot to pieces.
  for (const auto& [index, collider] : player->playerPartColliders)
    if (collider && IsBelow(collider->Object(), slot->Object())) {
      player->TakePartHealth(index, collider->startHealth);
      changes[Text("health_", index)] = collider->startHealth;
    }
  player->Publish(changes);
  if (slot->customizationType == CustomizationType::Movement) player->SetMaxHealth();
  if (!player->ActiveCarGun()->enabledForUse) player->EquipWeapon(0, 0);  // a turret may have fewer mounts
  // For a part that is no gun the search finds nothing, and the work ends there. Otherwise its
  // position in carGuns is the number that EquipWeapon takes.
  const auto gun = std::ranges::find(player->carGuns, slot, [](const Ref<CarGun>& one) { return one.Get(); });
  if (gun == player->carGuns.end()) return;
  Log::Info("PICKED UP WEAPON ", part.name, " PART SET: ", slot->Object().name);
  (*gun)->FillAmmo();
  (*gun)->RechargeNow();
  player->EquipWeapon(static_cast<int>(gun - player->carGuns.begin()), 0);
}
