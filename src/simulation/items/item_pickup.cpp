/*
 * Keeps the list of dropped items on this machine and keeps it in step with the others in the
 * room. On the master, drops wait in an outbox and go out a few per frame by remote call; each
 * receiver checks them in PossibleDrop before Drop builds the item. Removal travels the same way
 * and ends in ClearItem or RpcClearAllDroppedItems. Update moves the items, clears expired local
 * ones, sends what waits and keeps closestItem fresh, which is what PickupItem takes.
 */
#include "items/item_pickup.h"

#include "base/clock.h"
#include "base/digest.h"
#include "base/log.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "core/screen_state.h"
#include "device/device.h"
#include "device/input.h"
#include "items/lost_parts.h"
#include "items/robot_items.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "robot/player.h"
#include "room/players.h"
#include "sound/sound_source.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

COMPONENT(ItemPickup);

void ItemPickup::Created() {
  Instance = this;
  audio = Object().Add<SoundSource>([](SoundSource& source) { source.spatialBlend = 0; });
  pickedUp.Subscribe(*this, [this](const Player& robot) {
    if (robot.isMine) audio->PlayOneShot(pickupSound);
  });
  Player::died.Subscribe(*this, [this](const Death& death) { DropPartsOf(death, *this); });
  MatchManager::playerJoined.Subscribe(*this, &ItemPickup::SendPlayerUpdatedObjects);
  MatchManager::roundEnded.Subscribe(*this, [this](int) { DespawnAll(); });
  // Mines from the wait would meet those who come in with their only life.
  MatchManager::roundStarted.Subscribe(*this, [this] {
    if (Gamemodes::CurrentGamemode().roundCount > 1) DespawnAll();
  });
}

std::string ItemPickup::GenerateRandomID() {
  std::string id = NewId();
  // Each place counts the dashes already put in, so the order must ascend. An id of 32 characters
  // falls into groups of 8, 4, 4, 4 and 12.
  for (const size_t dash : {8, 13, 18, 23}) id.insert(dash, 1, '-');
  return id;
}

void ItemPickup::Update() {
  constexpr float TimeBetweenDistanceChecks = 0.15f, TimeBetweenVisibilityChecks = 0.3f, LocalItemLasts = 20;
  // Collected first and cleared after the loop, because ClearItem erases from the list that is
  // being walked.
  std::vector<std::string> expired;
  for (const Ref<DroppedItem>& item : droppedItems) {
    if (!item->landed) item->Fall(Clock::FrameTime());
    if (item->localOnly && Clock::Since(item->timeInitialized) > LocalItemLasts)
      expired.push_back(item->uniqueID);
    // Skips the rest of the loop body, so whatever must happen in every frame belongs above it.
    if (Clock::Since(item->timeLastDistanceCheck) < TimeBetweenVisibilityChecks) continue;
    item->timeLastDistanceCheck = Clock::Now();
    item->CheckVisibility();
  }
  for (const std::string& id : expired) ClearItem(id);
  SendSome();
  if (Clock::Since(timeLastDistanceCheck) >= TimeBetweenDistanceChecks) CheckForCloseItem();
  const ScreenState& screens = ScreenState::Current();
  const bool isKeyMeant = Device::kind == DeviceKind::Desktop && !screens.typing && !screens.CoversMatch();
  if (isKeyMeant && Input::WasPressed(Key::G)) PickupItem();
}

void ItemPickup::CheckForCloseItem() {
  timeLastDistanceCheck = Clock::Now();
  const Player* robot = Player::LocalPlayer;
  // A dead or absent robot has no closest item, so PickupItem then does nothing.
  closestItem = robot && robot->IsAlive() ? GetClosestItem(*robot) : nullptr;
}

// The nearest of those that somebody may take. The earlier one of two that are as near.
static DroppedItem* NearestOf(const std::vector<Ref<DroppedItem>>& items, Vector3 place, float within,
                              auto&& isWanted) {
  DroppedItem* nearest = nullptr;
  for (DroppedItem* item : items) {
    const float distance = Distance(item->Object().Position(), place);
    if (distance >= within || !item->canPickUp || item->queuedForPickup || !isWanted(*item)) continue;
    // The range shrinks to the best distance so far: with a range of 10 and items at 6, 4 and 5,
    // the second replaces the first and the third is passed over.
    within = distance;
    nearest = item;
  }
  return nearest;
}

// Taking a chassis of the other side would only waste it.
DroppedItem* ItemPickup::GetClosestItem(const Player& robot) const {
  DroppedItem* item = NearestOf(droppedItems, robot.Object().Position(), ItemPickupRange,
                                [&](const DroppedItem& one) { return CanFit(robot, *one.customizable); });
  return item && item->customizable->enabledForUse ? item : nullptr;
}

DroppedItem* ItemPickup::GetMostNearItemFromPoint(Vector3 place,
                                                  const std::function<bool(const DroppedItem&)>& isWanted,
                                                  float within) const {
  return NearestOf(droppedItems, place, within, [&](const DroppedItem& item) {
    return MatchMode::Current().IsInPlay(item.Object().Position()) && isWanted(item);
  });
}

void ItemPickup::PickupItem() {
  Player* robot = Player::LocalPlayer;
  if (!robot || !closestItem) return;
  robot->Object().Find<RobotItems>()->PickedUpItem(*closestItem);
  // Looks again at once instead of waiting for the next check, as the item just asked for may no
  // longer be on offer.
  CheckForCloseItem();
}

DroppedItem& ItemPickup::Drop(const ItemDrop& drop) {
  SceneObject& object = Object().AddChild("Dropped " + drop.part.name);
  object.layer = Layers::Number("DroppedItem");
  // A drop that hardly moves has no useful direction to face, so it gets the default rotation.
  const bool hasWay = Length(drop.velocity) > 0.3f;
  object.MoveTo({drop.position, hasWay ? Along(drop.velocity) : Rotation()});
  DroppedItem& item = object.Add<DroppedItem>();
  // Filled in before it joins the list and is announced, so that listeners see a complete item.
  item.Take(drop);
  droppedItems.push_back(item);
  itemDropped.Raise(item);
  return item;
}

DroppedItem* ItemPickup::Find(std::string_view uniqueID) const {
  const auto found =
      std::ranges::find(droppedItems, uniqueID, [](const DroppedItem* item) { return item->uniqueID; });
  return found == droppedItems.end() ? nullptr : found->Get();
}

void ItemPickup::ClearItem(std::string_view uniqueID) {
  DroppedItem* item = Find(uniqueID);
  // An unknown ID is ignored, since the item may already have been cleared here when the call
  // arrives.
  if (!item) return;
  // Off the list before the event is raised, so a listener that searches for the ID no longer
  // finds it. Leave comes after the event, because it discards the object that listeners may still
  // look at.
  std::erase(droppedItems, item);
  item->onItemClear.Raise();
  item->Leave();
  if (closestItem == item) CheckForCloseItem();
}

void ItemPickup::SpawnItem(const ItemDrop& drop) {
  // Other machines may call this too, but there it does nothing; they get the item through the
  // master's call.
  if (IsMasterClient()) outbox.push_back(drop);
}

void ItemPickup::DespawnItem(const DroppedItem& item) {
  CallAll<&ItemPickup::RpcDespawnDroppedItem>(std::string(item.uniqueID));
}

void ItemPickup::DespawnAll() {
  // Drops that still wait would otherwise be sent after the clearing and appear in a world that
  // should be empty.
  outbox.clear();
  if (IsMasterClient()) CallAll<&ItemPickup::RpcClearAllDroppedItems>();
}

void ItemPickup::SendPlayerUpdatedObjects(Player& newcomer) {
  // Notes how many items lie here now. Later ones are added behind these and reach the newcomer
  // through the call to all.
  if (IsMasterClient() && !newcomer.IsSimulatedHere())
    newcomers.push_back({newcomer.playerID, droppedItems.size()});
}

// New items go to all before newcomers get what still lies there by then, and where it lies by then.
void ItemPickup::SendSome() {
  // One allowance per frame for both loops: if 7 new items go out, 3 calls are left for newcomers.
  int left = 10;
  for (; left > 0 && !outbox.empty(); left--) {
    const ItemDrop drop = std::move(outbox.front());
    outbox.pop_front();
    CallAll<&ItemPickup::RpcSpawnDroppedItem>(int(drop.part.customizationType), drop.part.customizationID,
                                              drop.position, drop.velocity, drop.uniqueID, drop.itemData);
  }
  while (left > 0 && !newcomers.empty()) {
    auto& [member, untold] = newcomers.front();
    // Items may have gone since the count was taken. With 12 untold and only 9 left, it goes on
    // from index 8 instead of reading past the end.
    untold = std::min(untold, droppedItems.size());
    // Done with this newcomer, or it has left the room; the next one has its turn within the same
    // allowance.
    if (untold == 0 || !RoomClient::FindMember(member)) {
      newcomers.pop_front();
      continue;
    }
    // Goes from the end to the front. If an earlier item is removed meanwhile, the rest move down
    // and one may be sent twice, but none is missed; the receiver drops an ID that it already has.
    const DroppedItem& item = *droppedItems[--untold];
    // Each machine makes its local items by itself. Skipping one costs no allowance, and the loop
    // still ends because untold has gone down.
    if (item.localOnly) continue;
    CallMember<&ItemPickup::RpcSpawnDroppedItem>(member, int(item.customizable->customizationType),
                                                 item.customizable->customizationID, item.Object().Position(),
                                                 item.velocity, item.uniqueID, item.itemData);
    left--;
  }
}

// Checks what came over the network before anything is built from it, and returns nothing if the
// item can't be placed.
std::optional<ItemDrop> ItemPickup::PossibleDrop(int customizationType, int customizationID, Vector3 position,
                                                 Vector3 velocity, std::string uniqueID,
                                                 std::vector<Value> objectData) {
  constexpr size_t LongestID = 64, MostData = 4, MostItems = 1500;
  constexpr float Far = 5000;
  const auto kind = EnumeratorOf<CustomizationType>(customizationType);
  const PlayerCustomizable* part = kind ? PlayerCustomizables::Find(*kind, customizationID) : nullptr;
  // Every value has to be readable as an int, or the whole drop is refused.
  const bool isWhole =
      std::ranges::all_of(objectData, [](const Value& one) { return one.As<int>().has_value(); });
  // The part is tested first, since an unknown kind or number leaves it null. A position or
  // velocity that is not a number fails too, because comparing it with Far is false.
  const bool isSound = part && isWhole && objectData.size() <= MostData && uniqueID.size() <= LongestID &&
                       Length(position) < Far && Length(velocity) < Far;
  if (!isSound) {
    Log::WarnOnce("ignored: a dropped part that can't be");
    return std::nullopt;
  }
  // No warning here, as a known ID can turn up in normal play when a newcomer is told of an item
  // twice.
  if (!Instance || Instance->Find(uniqueID) || Instance->droppedItems.size() >= MostItems)
    return std::nullopt;
  // Null for a part that is no mine and for a mine whose owner has left, so the limit below
  // doesn't apply to them.
  const Player* layer = LayerOf(*part, objectData);
  const auto isSameLayers = [&](const DroppedItem* item) {
    return LayerOf(*item->customizable, item->itemData) == layer;
  };
  if (layer && std::ranges::count_if(Instance->droppedItems, isSameLayers, &Ref<DroppedItem>::Get) >
                   GameSettings::General().maxMines) {
    Log::WarnOnce("ignored: more mines of member ", layer->playerID, " than it may lay");
    return std::nullopt;
  }
  return ItemDrop{.part = *part,
                  .position = position,
                  .velocity = velocity,
                  .uniqueID = std::move(uniqueID),
                  .itemData = std::move(objectData)};
}

void ItemPickup::RpcSpawnDroppedItem(int customizationType, int customizationID, Vector3 position,
                                     Vector3 velocity, std::string uniqueID, std::vector<Value> objectData) {
  // Neither localOnly nor slotNumber is sent, so an item from the network keeps the defaults: it
  // doesn't expire by itself and belongs to no particular slot.
  if (const auto drop = PossibleDrop(customizationType, customizationID, position, velocity,
                                     std::move(uniqueID), std::move(objectData)))
    Drop(*drop);
}

void ItemPickup::RpcDespawnDroppedItem(std::string uniqueID) {
  ClearItem(uniqueID);
}

void ItemPickup::RpcClearAllDroppedItems() {
  // A mine that was laid here while this was on its way is there to stay for all others.
  const auto underWay = static_cast<float>(RoomClient::Time() - Caller().sentAt);
  // Moves the items to keep to the front in their old order and returns the rest. If the call was
  // sent 0.2 s ago, an own mine that was placed 0.1 s ago stays, while one placed 0.5 s ago goes.
  const auto cleared = std::ranges::stable_partition(droppedItems, [&](const DroppedItem* item) {
    const Player* layer = LayerOf(*item->customizable, item->itemData);
    return layer && layer->isMine && Clock::Since(item->timeInitialized) < underWay;
  });
  // Runs before the erase, while the list still refers to the items. Unlike ClearItem, this
  // doesn't raise onItemClear.
  for (DroppedItem* item : cleared) item->Leave();
  droppedItems.erase(cleared.begin(), cleared.end());
  // The closest item may have been among those cleared.
  CheckForCloseItem();
}
