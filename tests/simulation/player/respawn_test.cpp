/*
 * Starts robots in offline matches, kills some of them and brings them back, and checks where they
 * stand and with what hull, guns and health. Many tests begin with SpawnIn; later starts come from
 * the pilot's request or from a direct call of a respawn method. Places are judged by the robot's
 * position, or by the stored respawn position where robots may since have moved. Tests about
 * distance or sight first put the robots at known places, because the choice of a start depends on
 * where the enemy is.
 */
#include <doctest/doctest.h>

#include "assembly/accessory_on_bot.h"
#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/robot_accessory.h"
#include "catalogue/saved_loadout.h"
#include "device/input.h"
#include "effects/decal_manager.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "room/players.h"
#include "support/physics_yard.h"
#include "support/test_match.h"
#include "weapons/guns/car_gun.h"

// Counts over all players in the room, so the local player is included along with the bots.
static int SizeOfTeam(int team) {
  return int(std::ranges::count(Players::All(), team, &Player::team));
}

TEST_CASE("robots get even sides, wait unseen, and come in whole and apart") {
  OfflineMatch match({.gamemode = Gamemode::Conquest, .bots = 5});
  Player& robot = *Player::LocalPlayer;
  match.Run(0.2f);
  // Five bots and the local player make six, so an even split is three on each side. The side's
  // own list has three entries too, which shows that a robot is in its own teamList.
  CHECK(SizeOfTeam(HumanTeam) == 3);
  CHECK(SizeOfTeam(AlienTeam) == 3);
  CHECK(robot.teamList.size() == 3);
  CHECK(!robot.IsAlive());
  CHECK(!robot.figure->IsEnabled());

  SpawnIn(match);
  match.Run(1);
  CHECK(robot.figure->IsEnabled());
  CHECK(robot.handBraking);  // until it is driven
  for (const Player* one : Players::All()) {
    const Vector3 place = one->Object().Position();
    CHECK(one->health == one->maxHealthCached);
    CHECK(one->respawnID == 1);
    CHECK(std::fabs(place.y) < 0.5f);
    // The bases lie at z = -60 and z = 60, and a start may be up to 20 off along z. The first
    // start sets respawnID to 1.
    CHECK(std::fabs(place.z - (one->team == HumanTeam ? -60 : 60)) < 20);
    for (const Player* other : Players::All())
      if (other != one) CHECK(Distance(other->Object().Position(), place) > 2.5f);
  }
}

TEST_CASE("a robot jumps as high just after it has come in as later") {
  OfflineMatch match({.gamemode = Gamemode::Conquest});
  const Player& robot = SpawnIn(match);
  // The first height belongs to a jump one second after the start, the second to one more than
  // five seconds later. Both begin at zero because the loop keeps the maximum.
  float heights[2]{};
  for (float& highest : heights) {
    match.Run(1);
    Input::Feed({{.kind = InputEvent::KeyDown, .key = Key::Space}});
    for (int i = 0; i < 50; i++) {
      match.Run(0.1f);
      highest = std::max(highest, robot.Object().Position().y);
    }
    // The key has to come up again, or the second pass would have no new press to jump by.
    Input::Feed({{.kind = InputEvent::KeyUp, .key = Key::Space}});
  }
  CHECK(heights[0] > 1);
  CHECK(heights[0] == doctest::Approx(heights[1]).epsilon(0.05));
}

TEST_CASE("a side that starts together stands abreast, with nobody between a robot and its camera") {
  OfflineMatch match({.gamemode = Gamemode::Conquest, .bots = 3});
  const Player& first = SpawnIn(match);
  match.Run(1);
  // The list holds the local robot too, so it is skipped to get at the bot.
  const Player& mate = **std::ranges::find_if(first.teamList, [](const auto& one) { return !one->isMine; });
  // One good answer could be luck, so the same question is asked thirty times.
  for (int attempt = 0; attempt < 30; attempt++) {
    const Vector3 place = MatchManager::Instance->GetSpawnPointForPlayer(mate, false, -1);
    const Vector3 seen = first.Object().ToLocal(place);
    // Measured in the first robot's own frame: the mate's place has to be more than 2.5 to the
    // side, or more than 12 ahead or behind, where it doesn't come between robot and camera. A
    // place 1 to the side and 5 behind would fail.
    CHECK((std::fabs(seen.x) > 2.5f || std::fabs(seen.z) > 12));
  }
}

TEST_CASE("in a full room, too, nobody comes in inside another") {
  OfflineMatch match({.map = "MarsBase", .gamemode = Gamemode::TeamDeathmatch, .bots = 19});
  match.Run(0.2f);
  int starts = 0, inOthers = 0;
  for (int round = 0; round < 20; round++)
    for (Player* robot : Players::All()) {
      // The robots come in one after another while the others stay where they are, so a new place
      // is compared with those of this round and with those left from the round before.
      robot->RespawnThisPlayer();
      starts++;
      inOthers += std::ranges::any_of(Players::All(), [&](const Player* other) {
        // Respawn positions are compared, not present ones, and the dead are left out since they
        // take up no room.
        return other != robot && other->IsAlive() &&
               Distance(other->lastRespawnPosition, robot->lastRespawnPosition) < 4;
      });
    }
  // Twenty robots in twenty rounds. The count proves that the loop really had a full room, without
  // which the zero below would mean little.
  CHECK(starts == 400);
  CHECK(inOthers == 0);
}

TEST_CASE("in a full room where everybody fights everybody, nobody starts beside an enemy") {
  for (const char* map : {"Leviathan", "Deserted"}) {
    CAPTURE(std::string(map));
    OfflineMatch match({.map = map, .gamemode = Gamemode::FFA, .bots = 15});
    SpawnIn(match, Countdown::Kept);
    // Ends as the smallest distance between any two starts, so one close pair is enough to fail
    // the map.
    float nearest = NoLimit;
    for (const Player* one : Players::All())
      for (const Player* other : Players::All())
        if (one != other)
          nearest = std::min(nearest, Distance(one->lastRespawnPosition, other->lastRespawnPosition));
    CHECK(nearest > 30);
  }
}

TEST_CASE("whoever changes sides during the countdown doesn't stay in the old base") {
  OfflineMatch match({.bots = 3});
  const Player& own = SpawnIn(match, Countdown::Kept);
  // The switch has to happen while movement is still frozen; later it would be a different case.
  REQUIRE(MatchManager::FreezeMovement());
  REQUIRE(Pilot::Current().TrySwitchTeams());
  match.Run(0.1f);
  CHECK(!own.IsAlive());
}

TEST_CASE("a dead robot is put away, and comes back as it was saved meanwhile, facing its enemy") {
  OfflineMatch match({.gamemode = Gamemode::TeamDeathmatch, .bots = 1});
  Player& robot = SpawnIn(match);
  robot.health = 0;
  // At 0.9 seconds the robot is hidden but still where it died, and at 1.1 seconds it has been
  // moved away. The move therefore has to come between the two checks.
  match.Run(0.9f);
  CHECK(!robot.visible);
  CHECK(robot.Object().Position().y > -1);
  match.Run(0.2f);
  CHECK(robot.Object().Position() == Vector3{0, -100, 0});

  // A hull that belongs to the robot's side, saved while it is dead, so that the respawn has to
  // read the loadout anew.
  const BodyType tank = robot.team == HumanTeam ? BodyType::Mammoth : BodyType::SquareBot;
  SavedLoadout::SaveBodyTypeForTeam(robot.team, tank);
  Pilot::Current().RequestRespawn();
  Pilot::Current().RequestRespawn();  // a double click
  // The first start gave 1 and this one gives 2. If the second request counted as well, it would
  // be 3.
  CHECK(robot.respawnID == 2);
  CHECK(robot.body->TypeOfBody == tank);
  CHECK(robot.health == robot.maxHealthCached);
  CHECK(robot.BaseOfWheelPosition().y == doctest::Approx(1).epsilon(0.01));
  const Vector3 toEnemy = robot.enemyList.at(0)->Object().Position() - robot.Object().Position();
  CHECK(Angle(robot.Object().Ahead(), toEnemy) < 2);
  CHECK(Length(toEnemy) > 65);
}

TEST_CASE("on other machines, too, a robot comes back with full guns and without the flames it died in") {
  OfflineMatch match({.bots = 1});
  Player& robot = *SpawnIn(match).enemyList.at(0);
  CarGun& gun = *robot.carGuns[0];
  // Leaves the gun nearly empty, so that a refill can be told from a gun that was full anyway.
  gun.shotsRemainingInCharge = 1;
  DecalManager::AddFire(robot.Object().Position());
  // The distance is stored in the robot. No frame runs between the respawn and the last check, so
  // HandleNonLocalRespawn itself has to reset it.
  const auto isInFire = [&] { return robot.closestFireDistance < 1; };
  REQUIRE(match.RunUntil(isInFire, 1));
  robot.health = 0;
  match.Run(2);
  // The health is set by hand before the call, in place of the news that would come from the
  // robot's owner.
  robot.health = robot.maxHealthCached;
  robot.HandleNonLocalRespawn();
  CHECK(gun.shotsRemainingInCharge == gun.ShotsPerCharge());
  CHECK(!isInFire());
}

TEST_CASE("in battle royale a robot drops in by itself, with nothing but a hammer, also if it is late") {
  OfflineMatch match({.gamemode = Gamemode::BattleRoyale});
  // Takes the local player away for 1.2 seconds, so that the match begins without one. It is put
  // back below, and has to come in then without any request.
  Player& robot = *std::exchange(Player::LocalPlayer, nullptr);
  const BodyType usual = SavedLoadout::GetSavedBodyTypeForTeam(robot.team);
  // Saved for the usual hull. The robot comes in as BodyType::Bot, so this accessory must not
  // appear on it.
  RobotAccessory::SaveAccessoryInfo(int(usual), 0, {1, Up, {}, 1, CustomizationType::Body, 0});
  match.Run(1.2f);
  CHECK(!robot.visible);
  Player::LocalPlayer = robot;
  REQUIRE(match.RunUntil([&] { return robot.visible; }, 2));
  match.Run(0.1f);
  CHECK(robot.body->TypeOfBody == BodyType::Bot);
  CHECK(robot.activeWeaponType == WeaponType::Hammer);
  CHECK_MESSAGE(robot.Object().AllBelow<AccessoryOnBot>().empty(), "they were placed on another hull");
}

TEST_CASE("a robot comes in where no enemy sees it, and one that flies high above that") {
  OfflineMatch match({.gamemode = Gamemode::FFA, .bots = 1});
  Player& robot = SpawnIn(match);
  Player& enemy = *robot.enemyList.at(0);
  PutAt(enemy, {});
  // A wall halfway between the enemy at the origin and x = 100, the place behind it where the
  // robot is expected.
  PlaceBlock({{50, 0, 0}}, {2, 30, 20});
  match.Run(0.1f);
  robot.RespawnThisPlayer();
  CHECK(Distance(robot.Object().Position(), {100, 1, 0}) < 1.5f);

  PutAt(robot, {{0, 0, 30}});
  enemy.playerCustomization->Fit({.movementType = MovementType::HelicopterHuman});
  // The start is asked for at a height of 4 and the flyer ends up at about 19, so 15 are added for
  // it.
  enemy.LocalRespawn({0, 4, 0});
  CHECK(enemy.Object().Position().y == doctest::Approx(19).epsilon(0.03));
}

TEST_CASE("whoever flies comes in far from an enemy that flies, where a few on the ground begin nearer") {
  for (const bool flies : {false, true}) {
    OfflineMatch match({.gamemode = Gamemode::FFA, .bots = 1});
    Player &robot = SpawnIn(match), &enemy = *robot.enemyList.at(0);
    if (flies)
      for (Player* one : {&robot, &enemy})
        one->playerCustomization->Fit({.movementType = MovementType::HelicopterHuman});
    match.Run(0.1f);
    PutAt(robot, {{100, 20, 0}});
    enemy.RespawnThisPlayer();
    const float way = Distance(enemy.WhereItIsOrWillBe(), robot.Object().Position());
    // One comparison serves both passes: with rotors the distance has to exceed 180, and on wheels
    // it must not.
    CHECK((way > 180) == flies);
  }
}

TEST_CASE(
    "in an air battle the first start is far from the enemies, though the robot has yet to get its rotor") {
  OfflineMatch match({.gamemode = Gamemode::AirBattles, .bots = 1});
  Player &robot = SpawnIn(match), &enemy = *robot.enemyList.at(0);
  // The wheels make sure that the movement fitted at present can't explain the distance. With the
  // same places as in the test above, the gamemode has to.
  enemy.playerCustomization->Fit({.movementType = MovementType::StandardWheels});
  match.Run(0.1f);
  PutAt(robot, {{100, 20, 0}});
  enemy.RespawnThisPlayer();
  CHECK(Distance(enemy.WhereItIsOrWillBe(), robot.Object().Position()) > 180);
}
