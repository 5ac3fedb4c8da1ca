// LABELS real_time
#include <doctest/doctest.h>

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "catalogue/addon.h"
#include "catalogue/customization.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "input/pilot.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "objects/template.h"
#include "player/network/fire_limits.h"
#include "robot/player.h"
#include "room/players.h"
#include "support/test_fight.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

namespace {
// Dereferences the instance without a null check, so a test may call this and the helpers below
// only once its match exists.
ItemPickup& Items() {
  return *ItemPickup::Instance;
}

// Identifies a part by the address of its catalogue entry, not by its values. The first match in
// the list wins, and the result is null when nothing of that kind lies around, so callers check it
// before use.
DroppedItem* Dropped(const PlayerCustomizable& part) {
  const auto& items = Items().droppedItems;
  const auto found =
      std::ranges::find(items, &part, [](const DroppedItem* item) { return item->customizable; });
  return found == items.end() ? nullptr : found->Get();
}

const PlayerCustomizable& Gun(WeaponType type) {
  return PlayerCustomizables::Get(type);
}

// The part starts one Up above the given place and falls from there. A fresh ID for each call
// keeps several parts of the same kind apart.
void SpawnAt(Vector3 place, const PlayerCustomizable& part) {
  Items().SpawnItem({.part = part, .position = place + Up, .uniqueID = ItemPickup::GenerateRandomID()});
}

void SpawnGunAt(Vector3 place, WeaponType type) {
  SpawnAt(place, Gun(type));
}
}  // namespace

TEST_CASE("a fallen robot's gun can be taken and fitted, in any mode") {
  OfflineMatch match({.bots = 1});
  constexpr int Perk = int(WeaponCustomizationType::Perk2), Stealth = int(Accessory2Type::StealthMode);
  // Saved before the robot spawns, and for the minigun in particular: the perk has to come along
  // when that gun is taken from the ground later, which the check of selectedCustomizations
  // proves.
  SavedLoadout::SaveAsSelected(
      *PlayerCustomizables::GetCustomization(CustomizationType::Weapon, Perk, Stealth),
      Gun(WeaponType::Minigun));
  Player& own = SpawnForFight(match);
  Player& enemy = *Players::Find(2);
  enemy.playerCustomization->SetCustomization(Gun(WeaponType::Minigun), 0);
  enemy.FinishAssembly();
  PutAt(enemy, {own.Object().Position() + Vector3{12, 0, 0}});
  match.Run(0.5f);
  Destroy(enemy, own);
  match.Run(3);
  const DroppedItem* gun = Dropped(Gun(WeaponType::Minigun));
  REQUIRE(gun);
  CHECK(gun->landed);

  PutAt(own, {gun->Object().Position() + Up * 1.5f});
  // The offer is worked out while the match runs, not at the moment of placing, so PickupItem has
  // to wait until closestItem is set.
  REQUIRE(match.RunUntil([] { return Items().closestItem; }, 1));
  Items().PickupItem();
  // Fitting takes time: the flag is up as soon as the pickup is asked for and must be down again
  // within a second.
  CHECK(Pilot::Current().attachingItem);
  match.Run(1);
  CHECK(!Pilot::Current().attachingItem);
  CHECK(HasAsGun(own, WeaponType::Minigun));
  CHECK(own.ActiveWeapon() == &Gun(WeaponType::Minigun));
  // The slot is read from the gun now in hand, because the test does not prescribe which slot a
  // picked-up gun goes to.
  const std::tuple perkOfGun{CustomizationType::Weapon, own.ActiveCarGun()->slotNumber, Perk};
  CHECK_MESSAGE(own.selectedCustomizations[perkOfGun] == Stealth, "others know of its perks");
  // After twenty more seconds the list must be empty, so neither the taken gun nor anything else
  // left by the wreck may stay behind.
  match.Run(20);
  CHECK(Items().droppedItems.empty());
}

TEST_CASE("in a battle royale a wreck also leaves its turret, and whoever takes it keeps a gun in hand") {
  OfflineMatch match({.gamemode = Gamemode::BattleRoyale, .bots = 1});
  Player& own = SpawnForFight(match);
  // The robot gets a heavy turret first, so that finding the mini turret on it at the end can only
  // come from the pickup.
  own.playerCustomization->Fit({.bodyType = BodyType::Mammoth, .turretType = TurretType::Heavy});
  own.FinishAssembly();
  own.EquipWeapon(2, 0);
  Player& enemy = *Players::Find(2);
  const PlayerCustomizable& turret = PlayerCustomizables::Get(TurretType::Mini);
  enemy.playerCustomization->SetCustomization(turret, 0);
  enemy.FinishAssembly();
  PutAt(enemy, {own.Object().Position() + Vector3{6, 0, 0}});
  match.Run(0.5f);
  Destroy(enemy, own);
  match.Run(3);
  DroppedItem* dropped = Dropped(turret);
  REQUIRE(dropped);
  // Hands the part straight to the robot, past closestItem and PickupItem. Only the fitting is
  // tested here, not the offer.
  own.Object().Find<RobotItems>()->PickedUpItem(*dropped);
  match.Run(1);
  CHECK(own.turret == &turret);
  CHECK(own.ActiveCarGun()->enabledForUse);
}

TEST_CASE("a chassis of the other side is not offered, and hides nothing else") {
  OfflineMatch match({.gamemode = Gamemode::BattleRoyale});
  const Player& own = SpawnForFight(match);
  // The alien tracks belong to the other side only for a human robot, so the test means nothing on
  // another team.
  REQUIRE(own.team == HumanTeam);
  SpawnAt(own.Object().Position(), PlayerCustomizables::Get(MovementType::TracksAlien));
  match.Run(1);
  CHECK(!Items().closestItem);
  // The gun lies two units off while the tracks lie at the robot's own place. If the nearest part
  // were picked first and its side checked afterwards, the tracks would win and the gun would
  // never be offered.
  SpawnGunAt(own.Object().Position() + Right * 2, WeaponType::Minigun);
  match.Run(1);
  REQUIRE(Items().closestItem);
  CHECK(Items().closestItem->customizable == &Gun(WeaponType::Minigun));
}

TEST_CASE("whoever picks up an addon like their own can use it anew at once, also as peers see it") {
  // Both clients run this same body. Player 2 is the guest on either machine, and guest.isMine
  // decides which one acts and which one only watches.
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    Player& guest = *Players::Find(2);
    const Addon& boom = PlayerCustomizables::Get(AddonType::SonicBoom);
    if (guest.isMine) {
      guest.playerCustomization->SetCustomization(boom, 0);
      guest.FinishAssembly();
      guest.PlayerCustomizationSync();
    }
    me.Await([&] { return guest.GetAddonOnSlot(0)->playerCustomizable == &boom; });
    me.Run(5);  // its protection is over
    // Meet holds each client until the other has arrived, so the addon is not used before both
    // have seen it fitted.
    me.Meet();
    AddonOnVehicle& slot = *guest.GetAddonOnSlot(0);
    if (guest.isMine) slot.Use();
    me.Await([&] { return slot.usesRemaining == boom.usesPerLife - 1; });
    me.Meet();
    // The client that doesn't own the guest spawns the part, so the guest has to learn of it over
    // the network before it can take it.
    if (!guest.isMine) SpawnAt(guest.Object().Position(), boom);
    me.Await([&] { return Items().closestItem || !guest.isMine; });
    if (guest.isMine) Items().PickupItem();
    // The count goes back to usesPerLife and not beyond. With two uses per life it runs 2, 1, 2, 1
    // on both clients.
    me.Await([&] { return slot.usesRemaining == boom.usesPerLife; });
    me.Run(1);
    me.Meet();
    if (guest.isMine) slot.Use();
    // The limit of three seconds gives "at once" its meaning: a longer wait left over from the
    // first use would fail here.
    me.Await([&] { return slot.usesRemaining == boom.usesPerLife - 1; }, 3);
  });
}

TEST_CASE("a part that was still being fitted when a match was left holds no robot in the next one") {
  OfflineMatch match;
  // Setting the flag by hand stands for leaving a match in the middle of a fitting. Spawning has
  // to clear it, or the pilot's wishes would stay blocked.
  Pilot::Current().attachingItem = true;
  SpawnForFight(match);
  CHECK(!Pilot::Current().attachingItem);
}

TEST_CASE("a box of charges flies to a robot near it, and fills both guns") {
  OfflineMatch match;
  Player& own = SpawnForFight(match);
  // Returns a Ref because the boxes are expected to vanish: it tests false once its object is
  // gone, where a plain pointer would dangle.
  const auto box = [](Vector3 place) -> Ref<SceneObject> {
    return Assets::Find<Template>("ChargeBox")->Place({place});
  };
  const Ref<SceneObject> near = box(own.centerPosition + Vector3{4, 3, 0}), far = box({60, 3, 60});
  // Both guns are emptied first, so what they store afterwards came from the box alone.
  for (const int slot : {0, 1}) own.carGuns[slot]->shotsStored = 0;
  match.Run(2);
  CHECK(!near);
  REQUIRE(far);
  CHECK(far->Position().y < 0.1f);
  // Each gun gets two full charges of its own size; the box is not shared out between them. A gun
  // with 10 shots per charge must hold 20.
  for (const int slot : {0, 1})
    CHECK(own.carGuns[slot]->shotsStored == 2 * own.carGuns[slot]->ShotsPerCharge());
  // The box that nobody reached doesn't lie there for ever: it is gone about a minute after it was
  // placed.
  match.Run(60);
  CHECK(!far);
}

TEST_CASE("a part that newcomers are told of stays on the ground where it lies") {
  OfflineMatch match({.map = "NEWMARS"});
  const auto drop = [](Vector3 place) {
    return Ref<DroppedItem>(Items().Drop(
        {.part = Gun(WeaponType::Minigun), .position = place, .uniqueID = ItemPickup::GenerateRandomID()}));
  };
  // Forty places on a line across the map, from x -180, z -140 to x 171, z 133, so that many
  // different slopes are tried.
  for (int i = 0; i < 40; i++) {
    const Ref<DroppedItem> known = drop({i * 9.f - 180, 40, i * 7.f - 140});
    REQUIRE(match.RunUntil([&] { return known->landed; }, 10));
    const Vector3 place = known->Object().Position();
    // A newcomer gets the resting place rather than the height it was dropped from. A second part
    // put exactly there must neither sink nor be pushed away.
    const Ref<DroppedItem> told = drop(place);
    match.Run(0.1f);
    CHECK(Distance(told->Object().Position(), place) < 0.1f);
  }
}

TEST_CASE("who joins after many have come and gone hears of all parts at once") {
  constexpr int Parts = 100, Visits = 100;
  TestClients({}, 1.5f).Run(3, [](TestClient& me) {
    const auto enter = [&] { StartMatch(me, {.room = TestClient::RoomName}); };
    // Clients 0 and 1 enter one after the other, with a meeting after each turn. Client 2 only
    // keeps the meetings and stays outside until later.
    for (int turn = 0; turn < 2; turn++) {
      if (me.number == turn) enter();
      me.Meet();
    }
    if (me.number == 0) {
      for (int i = 0; i < Parts; i++) SpawnGunAt({float(i), 0, 0}, WeaponType::Minigun);
      me.Await([] { return Items().droppedItems.size() == Parts; });
      // A hundred updates sent to the same player stand in for a hundred visitors. What they leave
      // behind must not delay or swell what the real newcomer hears.
      for (int i = 0; i < Visits; i++) Items().SendPlayerUpdatedObjects(*Players::Find(2));
    }
    me.Meet();
    if (me.number == 1) me.Die();
    if (me.number == 0) me.Await([] { return RoomClient::Members().size() == 1; });
    me.Meet();
    if (me.number == 2) {
      enter();
      // Waits for exactly 100 parts, so a part told twice and listed twice would fail just like
      // one that is missing.
      me.Await([] { return Items().droppedItems.size() == Parts; }, 3);
    }
    me.Meet();
  });
}

TEST_CASE("not even the master lays more mines in somebody's name than they may lay") {
  OfflineMatch match;
  // Calls the RPC directly instead of SpawnItem, so the limit has to hold where the message is
  // received. The local player's ID goes along with each of the hundred mines.
  for (int i = 0; i < 100; i++)
    Items().CallAll<&ItemPickup::RpcSpawnDroppedItem>(
        int(CustomizationType::Weapon), int(WeaponType::Mine), Vector3{float(i), 0, 0}, Vector3{},
        ItemPickup::GenerateRandomID(), std::vector<Value>{1, Player::LocalPlayer->playerID});
  // One mine above the limit is tolerated: with maxMines at 5, up to 6 may lie there.
  CHECK(std::ssize(Items().droppedItems) <= GameSettings::General().maxMines + 1);
}

TEST_CASE("of two who want a part one gets it, and what lies there outlasts the master") {
  TestClients({}, 1.5f).Run(3, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    if (me.number == 0)
      for (const float z : {0.f, 30.f}) SpawnGunAt({0, 0, z}, WeaponType::Minigun);
    me.Await([] { return Items().droppedItems.size() == 2; });
    me.Meet();
    // Clients 1 and 2 stand three units to either side of the first gun. The second gun, 30 units
    // on, is kept for the loser.
    if (me.number > 0) PutAt(own, {{me.number == 1 ? -3.f : 3.f, 1.5f, 0}});
    me.Await([&] { return me.number == 0 || Items().closestItem; });
    // Both rivals have the offer before either goes on, so their two requests compete for the same
    // gun.
    me.Meet();
    if (me.number > 0) Items().PickupItem();
    me.Await([] { return Items().droppedItems.size() == 1; });
    const auto carriers = [] {
      return std::ranges::count_if(Players::All(),
                                   [](const Player* robot) { return HasAsGun(*robot, WeaponType::Minigun); });
    };
    me.Await([&] { return carriers() == 1; });
    // A second grant that arrives late would show up within this extra second as two carriers.
    me.Run(1);
    CHECK(carriers() == 1);
    me.Meet();

    if (me.number == 0) me.Die();
    me.Await([] { return RoomClient::Members().size() == 2; });
    me.Meet();
    // From here the roles depend on who won: the winner waits until the remaining gun is taken,
    // the loser goes to fetch it at z 30.
    if (HasAsGun(own, WeaponType::Minigun)) {
      me.Await([] { return Items().droppedItems.empty(); });
      return;
    }
    PutAt(own, {{0, 1.5f, 28}});
    me.Await([] { return Items().closestItem; });
    me.Run(1);  // the master must see it there, too
    Items().PickupItem();
    me.Await([&] { return HasAsGun(own, WeaponType::Minigun); });
  });
}
