// LABELS real_time
#include <doctest/doctest.h>

#include "assembly/accessory_on_bot.h"
#include "assembly/player_customization.h"
#include "base/store.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "objects/scene.h"
#include "picture/visual.h"
#include "support/test_clients.h"
#include "support/test_robots.h"
#include "weapons/guns/car_gun.h"

using Kind = CustomizationType;

// Dresses a robot from properties as a peer does. Parts are read key by key, but an accessory is
// spread over several keys, so ReadAccessories gets the whole set at once.
static void Fit(Player& robot, const Properties& properties) {
  for (const auto& [key, value] : properties) robot.playerCustomization->FitFromProperty(key, value);
  robot.playerCustomization->ReadAccessories(properties);
}

// Compared as a whole on both clients, so place, turn and size have to come through the properties
// unchanged.
static const AccessoryInfo Hat{11, {0, 0.9f, 0}, {0, 90, 0}, 1.25f, Kind::Turret, 0};

// Fills the local store with a full loadout. The parts are saved under the Mammoth and the human
// team, so they are found only when that body and team are asked for. The RPG goes to slot 2, the
// third gun, which a Mammoth has with the Heavy turret.
static void SaveATank() {
  SavedLoadout::SaveBodyTypeForTeam(HumanTeam, BodyType::Mammoth);
  const auto save = [](auto id, int slot) {
    SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(id), slot, HumanTeam, BodyType::Mammoth);
  };
  save(TurretType::Heavy, 0);
  save(MovementType::Walker, 0);
  save(WeaponType::RPG, 2);
  save(CamoType::Frost, 0);
  SavedLoadout::SaveAsSelected(
      *PlayerCustomizables::GetCustomization(BodyClassCustomizationType::Perk1, int(Perk1Type::Tanked)),
      PlayerCustomizables::Get(BodyType::Mammoth));
  RobotAccessory::SaveAccessoryInfo(int(BodyType::Mammoth), 9, Hat);
}

TEST_CASE("a loadout that is saved and published is the same robot on a second client") {
  // The same function runs for both clients, and me.number tells them apart: client 0 owns and
  // publishes the robot, client 1 only receives it. What each one reports comes back in healths.
  const std::vector<std::string> healths = TestClients().Run(2, [](TestClient& me) {
    me.EnterRoom();
    if (me.number == 0) {
      SaveATank();
      RoomClient::SetMemberProperty(1, "color", "#00FF00");
      // The clan tag and the markup have to be gone from the name that the robot shows, which is
      // checked as plain "Ada" below.
      RoomClient::SetOwnName("[CLAN]<b>Ada</b>");
      Player& own = *NetworkView::Place("Player", {})->Object().Find<Player>();
      own.team = HumanTeam;
      // The robot has to wear the saved loadout before LoadoutProperties is called, as the
      // properties are taken from the robot and not from the store.
      own.playerCustomization->ResetToSaved(HumanTeam);
      RoomClient::SetMemberProperties(1, own.playerCustomization->LoadoutProperties());
    }
    // Waits for both the robot and the accessory's key. Without the robot the next line would
    // index an empty list, and without the key client 1 would dress it from an incomplete loadout.
    me.Await([] { return RoomClient::PropertiesOf(1).Has("acc_9_id") && !Scenes::AllOf<Player>().empty(); });
    Player& robot = *Scenes::AllOf<Player>()[0];
    // Client 0 has dressed its robot from the store already; only the copy is dressed from what
    // came over the network.
    if (me.number == 1) Fit(robot, RoomClient::PropertiesOf(1));
    me.Run(0.1f);

    CHECK(robot.isMine == (me.number == 0));
    CHECK(robot.IsSimulatedHere() == robot.isMine);
    CHECK(robot.playerID == 1);
    CHECK(robot.username == "Ada");
    CHECK(robot.body->TypeOfBody == BodyType::Mammoth);
    CHECK(robot.movement->TypeOfMovement == MovementType::Walker);
    CHECK((robot.carGuns[2]->enabledForUse && robot.carGuns[2]->weaponType == WeaponType::RPG));
    CHECK(robot.BodyClassCustomizationEquipped(Perk1Type::Tanked));
    CHECK(robot.figure->coat.camo == "camo_frost");
    CHECK(robot.figure->coat.color == Color{0, 1, 0, 1});
    CHECK(robot.playerCustomization->accessoryInfos[9] == Hat);
    CHECK(robot.playerCustomization->spawnedAccessories[9]);
    // The two healths are compared as text after both clients are done, so a difference that
    // survives the shortest notation fails the test.
    me.Report(Shortest(robot.maxHealthCached));
    me.Meet();
  });
  CHECK(healths[0] == healths[1]);
}

TEST_CASE("what makes no sense in a peer's loadout is ignored piece by piece") {
  TestGame game;
  Player& robot = PlaceRobot();
  // The loadout from before the bad data is what must remain, but for the turret: that is the one
  // sound entry in what is sent.
  Properties expected = robot.playerCustomization->LoadoutProperties();
  expected["customization_10_00"] = TurretType::Square;
  // Scale, kind and slot of an accessory travel together in one vector, in this order: {1, 3, 0}
  // is scale 1, kind 3, slot 0.
  const auto accessory = [](int slot, int id, Vector3 position, Vector3 scaleTypeSlot) {
    return Properties{{RobotAccessory::Key_ID(slot), id},
                      {RobotAccessory::Key_Position(slot), position},
                      {RobotAccessory::Key_Scale_CustType_Slot(slot), scaleTypeSlot}};
  };
  // Mixes numbers out of range, a name where a number belongs, slots that do not exist and a key
  // that is cut short. The Square turret among them must still be fitted, which shows that one bad
  // entry does not spoil the rest.
  Properties sent{
      {"customization_03_00", 999}, {"customization_02_00", -1}, {"customization_00_00", "Sniper"},
      {"customization_00_03", 5},   {"customization_03_01", 2},  {"customization_11_00", 1},
      {"customization_01_-1", 1},   {"customization_", 1},       {"3_0_0", 424242},
      {"3_7_0", Perk1Type::Tanked}, {"acc_4_id", "one"},         {"customization_10_00", TurretType::Square}};
  // Each accessory is wrong in one respect only: an unknown id, a position that is no number, an
  // endless scale, an unknown kind and a slot that is too high. So each check has to work by
  // itself.
  for (const Properties& bad : {accessory(0, 999, {}, {1, 3, 0}), accessory(1, 1, {NAN, 0, 0}, {1, 3, 0}),
                                accessory(2, 1, {}, {INFINITY, 3, 0}), accessory(3, 1, {}, {1, 40, 0}),
                                accessory(5, 1, {}, {1, 1, 7})})
    sent.insert(bad.begin(), bad.end());
  Fit(robot, sent);
  game.Run(0.1f);

  // Accessory keys are left out here, since the bad accessories are covered by the check that none
  // was put on the robot.
  for (const auto& [key, value] : robot.playerCustomization->LoadoutProperties())
    if (!key.starts_with("acc_")) CHECK_MESSAGE(value == expected[key], key);
  CHECK(robot.selectedCustomizations.empty());
  CHECK(robot.Object().AllBelow<AccessoryOnBot>().empty());
  CHECK(robot.renderersShown);
  // A NaN or an infinity that had slipped through to any drawn piece would show in the bounds.
  CHECK(IsFinite(robot.figure->Bounds().Size()));
}

TEST_CASE("a save that is broken or for the other side is repaired once") {
  TestGame game;
  // The aliens' store names a body that they are not to have. It is written directly, past
  // SavedLoadout.
  PlainStore().Write(LoadoutKeys::IdentifierSavedBody(AlienTeam), int(BodyType::Mammoth));
  const BodyType repaired = BodyType::Standard;
  // The parts are stored under the body that the repair arrives at, because that is where they are
  // looked up once the Mammoth is turned down.
  PlainStore().Write(LoadoutKeys::GetIdentifierKeyWithSlot(Kind::Turret, 0, AlienTeam, repaired), 9);
  SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(MovementType::HugeWheels), 0, AlienTeam, repaired);
  SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(WeaponType::Doom), 0, AlienTeam, repaired);

  Player& robot = PlaceOwnRobot(Robots::Tank, {}, AlienTeam);
  robot.playerCustomization->ResetToSaved(AlienTeam, 400);
  CHECK(robot.body->TypeOfBody == repaired);
  CHECK(robot.movement->alien);
  // The repair is no wholesale reset: the gun was fine for this side and stays, while turret and
  // movement are replaced.
  CHECK(robot.carGuns[0]->weaponType == WeaponType::Doom);
  // From here on the store itself is read, not the robot. The replacements have to be written
  // back, or the same repair would be due at each load.
  CHECK(SavedLoadout::GetSavedBodyTypeForTeam(AlienTeam) == repaired);
  CHECK(SavedLoadout::GetSavedCustomizable(Kind::Turret, 0, AlienTeam, repaired) == 0);
  CHECK(SavedLoadout::GetSavedCustomizable(Kind::Movement, 0, AlienTeam, repaired) ==
        robot.movement->customizationID);
}
