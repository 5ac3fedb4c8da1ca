/*
 * Plays short offline matches and checks what happens to a robot between its fights: abilities,
 * healing, looks, being spotted, changing sides and the keeping of points. Many tests begin with a
 * Skirmish, which gives four robots fixed sides and places. A test then sets a field or calls an
 * Rpc method by hand, as if a peer had sent it, and lets the game run for a chosen time. Those
 * times matter, since several checks sit just before or just after a delay runs out. Results are
 * read from the robot, its coat or the properties published to the room.
 */
#include <doctest/doctest.h>

#include "base/clock.h"
#include "base/log.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/saved_loadout.h"
#include "core/notices.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "picture/camera.h"
#include "picture/effects/effect_pass.h"
#include "picture/effects/quads.h"
#include "picture/finishes.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "player/robot_effects.h"
#include "robot/player.h"
#include "room/master_client_finder.h"
#include "room/players.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/test_match.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"

namespace {
// The own robot at the origin, a friend to its right and two enemies ahead.
struct Skirmish : OfflineMatch {
  // Not owned: they point at robots of the match and hold for as long as it does.
  Player *own, *friendly, *enemy, *farEnemy;
  // The order counts. The hull is saved before the robots spawn, the sides are set before they
  // choose their bases, and the places are set last because spawning would undo them.
  explicit Skirmish(BodyType body = BodyType::Standard)
      : OfflineMatch({.gamemode = Gamemode::TeamDeathmatch, .bots = 3}) {
    // Saved for the human side alone, as that is where the own robot is put below.
    SavedLoadout::SaveBodyTypeForTeam(HumanTeam, body);
    Run(0.1f);
    own = Player::LocalPlayer;
    friendly = Players::Find(2);
    enemy = Players::Find(3);
    farEnemy = Players::Find(4);
    // Players 1 and 2 become humans, 3 and 4 aliens, whatever sides the match had dealt out.
    for (Player* robot : Players::All()) robot->PublishTeam(robot->playerID > 2 ? AlienTeam : HumanTeam);
    SpawnIn(*this);
    PutAt(*own, {});
    PutAt(*friendly, {{8, 0, 0}});
    PutAt(*enemy, {{0, 0, 20}});
    PutAt(*farEnemy, {{0, 0, -160}});
    Run(3.1f);
  }
};

// Leaves a robot without shield and as if hit just now. The default delay of 100 seconds keeps it
// from mending by itself while a test measures something else.
void Wound(Player& robot, float health, float regenDelay = 100) {
  robot.health = health;
  robot.shield = 0;
  robot.timeLastDamaged = Clock::Now();
  robot.timeUntilRegen = regenDelay;
}
}  // namespace

TEST_CASE("an assault's ability must be earned, and heals its friends nearby") {
  Skirmish game;
  REQUIRE(game.own->body->bodyClass->classType == ClassType::Assault);
  CHECK(!game.own->UseAbility());
  Wound(*game.friendly, 10);
  Wound(*game.enemy, 10);
  // Just under the limit of 1.3 times the full health, so the healing has to stop at the limit and
  // not add its whole power.
  game.own->health = game.own->maxHealthCached * 1.29f;
  game.own->PublishScore(600);
  REQUIRE(game.own->UseAbility());
  game.Run(0.1f);
  CHECK(game.own->Object().At("Patch Up")->localScale.x == game.own->AbilityLevel().abilityTeamRadius);
  CHECK(game.friendly->health == 10 + game.own->AbilityLevel().abilityPower);
  // The enemy is wounded just like the friend, so its unchanged 10 shows that the side matters.
  CHECK(game.enemy->health == 10);
  CHECK(game.own->score == 600 + 2 * 100);
  CHECK(game.own->health == doctest::Approx(game.own->maxHealthCached * 1.3f));
  REQUIRE(game.friendly->GetAbilityInUse(ClassType::Assault));
  CHECK(game.friendly->GetAbilityInUse(ClassType::Assault)->InUse());

  // With 5000 points the score can't be the reason for the refusal: the first use is still cooling
  // down.
  game.own->PublishScore(5000);
  CHECK(!game.own->UseAbility());
}

TEST_CASE("what a peer scores as its ability has just cooled down counts, though it still cools down here") {
  Skirmish game;
  Player& peer = *game.friendly;
  peer.SetScore(600);
  peer.RpcUseAbility();
  // After 29 seconds the cooldown here is nearly over. On the peer's own machine it could have
  // ended already, and so the points that arrive now have to count towards the next use.
  game.Run(29);
  REQUIRE(peer.AbilityCooldownLeft() > 0);
  peer.SetScore(1200);
  // The cooldown has ended within these two seconds. A charge of 1 means that the 600 points
  // gained before its end weren't lost.
  game.Run(2);
  CHECK(peer.AbilityCharge() == 1);
}

TEST_CASE("a scout strips the abilities of enemies within twice its radius") {
  Skirmish game(BodyType::Buggy);
  // Both enemies get the same ability. One is 20 away and the other 160, so the doubled radius has
  // to lie between the two.
  for (Player* robot : {game.enemy, game.farEnemy})
    robot->abilitiesInUse = {{robot, ClassType::Tank, RoomClient::Time()}};
  game.own->PublishScore(600);
  REQUIRE(game.own->UseAbility());
  CHECK(game.enemy->abilitiesInUse.empty());
  CHECK(game.farEnemy->abilitiesInUse.size() == 1);
}

TEST_CASE("a wounded robot smokes, and after its delay mends its shield and then its health") {
  Skirmish game;
  Player& robot = *game.enemy;
  const RobotEffects& effects = *robot.Object().Find<RobotEffects>();
  // A small shield, so that it fills soon and the mending of the health can be watched.
  robot.maxShieldCached = 10;
  Wound(robot, 5, 2);
  robot.assistedDamagers[1] = 20;
  // The delay is 2 seconds, so at 1.9 nothing may have mended yet.
  game.Run(1.9f);
  CHECK(robot.shield == 0);
  CHECK(effects.currentHealthEffectIndex == 0);
  CHECK(robot.figure->coat.burn > 0.4f);

  // Stops at the first gain in health. The shield has to be full by then, which proves the order
  // of the two.
  REQUIRE(game.RunUntil([&] { return robot.health > 5; }, 10));
  CHECK(robot.shield == 10);
  CHECK(robot.assistedDamagers.empty());
  // The flag drops once a chance to mend finds nothing left to do, so it marks the end of the
  // healing.
  REQUIRE(game.RunUntil([&] { return !robot.didRegenAtLastChance; }, 30));
  CHECK(robot.health == robot.maxHealthCached);
  // The others see the published value, which has to have followed the last bit of healing.
  CHECK(RoomClient::PropertiesOf(robot.playerID).Read("health", 0.f) == robot.health);
  CHECK(effects.currentHealthEffectIndex == -1);
  CHECK(robot.figure->coat.burn == doctest::Approx(0));
}

TEST_CASE("the plates that a robot loses are in the paint that it wears") {
  Skirmish game;
  const TestDisplay display(16, 16);
  game.Run(0.1f);
  // Clears away earlier effects, so that what is found below comes from the wound.
  Effects::Clear();
  Coat& coat = game.enemy->figure->coat;
  coat.color.reset();  // it wears its side's
  Wound(*game.enemy, game.enemy->maxHealthCached * 0.4f);
  game.Run(0.1f);
  EffectQuads quads;
  quads.Begin(Camera::Main()->View(), AllLayers);
  GatherEffects(quads);
  const Vector3 paint = Finishes::All()->PaintOf(coat).main;
  CHECK(std::ranges::any_of(quads.All(), [&](const EffectQuads::Quad& quad) {
    const vec4 color = quad.corners[0].color;
    // Compares the ratio of blue to red, which stays the same when a plate is lit darker or
    // brighter. A paint of 0.8 red and 0.4 blue gives 0.5, and so does the same paint at half
    // brightness.
    return color.b / color.r == doctest::Approx(paint.z / paint.x);
  }));
}

TEST_CASE("an enemy is spotted by its shots and by who sees it, for a while") {
  Skirmish game;
  game.enemy->teamCenter = game.farEnemy->teamCenter = {0, 0, 1000};
  PutAt(*game.enemy, {{4, 0, 20}});  // under the crosshair the aim would spot it
  game.Run(5);
  CHECK(!game.enemy->spotted);
  CarGun &gun = *game.enemy->carGuns[0], &other = *game.enemy->carGuns[1];
  // One gun is silent while the other is loud, and then the reverse. The robot also changes its
  // weapon after the shot, so the result has to follow the gun that fired and not the one in hand.
  for (const bool isSilent : {true, false}) {
    gun.isStealthy = isSilent;
    other.isStealthy = !isSilent;
    gun.timeLastShot = Clock::Now();
    game.enemy->EquipWeapon(1, 0);
    game.Run(0.1f);
    CHECK(game.enemy->spotted != isSilent);
    game.Run(3);
    CHECK(!game.enemy->spotted);
  }

  // The gun points straight ahead along z, while the far enemy is at z = -160.
  game.own->gunEulerAngles = {};
  game.farEnemy->RpcBecameSpotted(game.own->playerID);
  CHECK_MESSAGE(!game.farEnemy->spotted, "behind the gun");
  // Halfway to the enemy at z = 20. Once the wall is switched off, the same call has to work, so
  // the wall alone made the difference.
  SceneObject& wall = PlaceBlock({{0, 0, 10}}, {10, 10, 1}).Object();
  game.enemy->RpcBecameSpotted(game.own->playerID);
  CHECK_MESSAGE(!game.enemy->spotted, "behind a wall");
  wall.SetActive(false);
  game.enemy->RpcBecameSpotted(game.own->playerID);
  // After three seconds the plain spotting has ended, while the one in 3D still lasts.
  game.Run(3);
  CHECK(game.enemy->spottedIn3D);
  CHECK(!game.enemy->spotted);

  // The radar finds even the robot behind the gun that the call above couldn't reveal.
  game.own->countOfRadar = 1;
  game.Run(0.1f);
  CHECK(game.farEnemy->spotted);
  game.own->SelfDestruct();
  game.Run(2);
  CHECK_MESSAGE(!game.farEnemy->spotted, "by a radar that lies in pieces");
}

TEST_CASE("one sees through the own robot where that is wanted, and never through another") {
  Skirmish game;
  CHECK(game.own->figure->coat.opacity == 1);
  Pilot::Current().firstPersonMode = true;
  game.Run(0.1f);
  // Called by hand for the friend, so that it surely goes through the same calculation as the own
  // robot and isn't opaque just because nobody asked.
  game.friendly->RefreshPlayerTransparency();
  CHECK(game.own->figure->coat.opacity < 1);
  CHECK(game.friendly->figure->coat.opacity == 1);
}

TEST_CASE("a pilot may change to a side that is not larger, but not again at once nor just before the end") {
  Skirmish game;
  std::string said;
  const Trackable reader;
  Notices::chatLine.Subscribe(reader, [&](const std::string& line) { said = line; });
  // One human is left against three aliens, so a change would make the larger side larger still.
  game.friendly->PublishTeam(AlienTeam);
  game.own->timeLastSwitchedTeams = -1000;  // the fixture may have moved it
  CHECK(!Pilot::Current().TrySwitchTeams());
  CHECK(said == "Cannot switch teams: Teams unbalanced");

  game.friendly->PublishTeam(HumanTeam);
  // With the sides even again, the half minute that is left is the one reason to refuse.
  RoomState::Set(&RoomState::TimeRemaining, 30.f);
  CHECK_MESSAGE(!Pilot::Current().TrySwitchTeams(), "nobody goes over to the winners");
  RoomState::Set(&RoomState::TimeRemaining, 300.f);
  // Time is plentiful now, but at 4 of 5 points a single round could end the match.
  RoomState::Set(&RoomState::PointsToWin, 5);
  RoomState::Set(&RoomState::TeamOneKills, 4);
  CHECK_MESSAGE(!Pilot::Current().TrySwitchTeams(), "also where the next round decides");
  // At 3 of 5 one more round can't decide it. The 30 seconds are then just the end of a round in
  // Elimination, and the change is allowed.
  RoomState::Set(&RoomState::TeamOneKills, 3);
  RoomState::Set(&RoomState::TimeRemaining, 30.f);
  Gamemodes::SetCurrentGamemode(Gamemode::Elimination);
  CHECK_MESSAGE(Pilot::Current().TrySwitchTeams(), "the end of a round is none of the match");
  game.Run(0.1f);
  CHECK(game.own->team == AlienTeam);
  // Friend and foe are relative to the local player, so his change has to turn them round for the
  // robots that stayed where they were.
  CHECK(game.farEnemy->SameTeamAsLocalPlayer);
  CHECK(!game.friendly->SameTeamAsLocalPlayer);
  CHECK(!Pilot::Current().TrySwitchTeams());
  CHECK(said == "You must wait before switching teams again");
}

TEST_CASE("a robot that a peer puts outside the world again and again is told of once") {
  Skirmish game;
  const Trackable reader;
  int lines = 0;
  Log::written.Subscribe(
      reader, [&](LogLevel, const std::string& line) { lines += line.starts_with("Rigidbody was"); });
  for (int i = 0; i < 10; i++) {
    // The place differs each time, so every pass is a new move out of the world, as from a peer
    // that keeps sending such positions.
    game.farEnemy->Object().MoveTo(Vector3{19000.f + static_cast<float>(i), 0, 0});
    game.Run(0.1f);
  }
  CHECK(lines == 1);
}

TEST_CASE("points for damage are counted whole, now and then") {
  Skirmish game;
  // A half is rounded up: 3.5 becomes 4, both in the score and in what is published.
  game.own->dmgPointsToAddAtNextTick = 3.5f;
  game.Run(1.6f);
  CHECK(game.own->score == 4);
  CHECK(RoomClient::PropertiesOf(game.own->playerID).Read("score", 0) == 4);
}

TEST_CASE("what was earned while the match waited for players is no part of it") {
  Skirmish game;
  game.own->AwardPoints({"PRACTICE", 100});
  // Makes sure that there is something to wipe, in the class scores and in the roundup, or the
  // zeros below would prove nothing.
  REQUIRE(game.own->scoreForClasses[int(ClassType::Assault)] == 100);
  REQUIRE(game.own->pointsForMatch.size() == 1);
  MatchManager::Instance->RestartMatchInTime(0, false);
  game.Run(0.1f);
  CHECK(game.own->score == 0);
  CHECK(game.own->scoreForClasses[int(ClassType::Assault)] == 0);
  CHECK(game.own->pointsForMatch.empty());
}

TEST_CASE("a stunt, an ability or a kill after the end of a match promises no points") {
  Skirmish game;
  int promised = 0;
  const Trackable feed;
  Player::pointsEarned.Subscribe(feed, [&](const PointsEarned& line) { promised += line.points; });
  game.own->AwardPoints({"STUNT", 1000});
  // The other side wins. From here on a stunt, an ability and a kill follow, and the promised sum
  // has to stay at the 1000 from before.
  MatchManager::Instance->RpcMatchFinished(1 - game.own->team, {"NEWMARS", "Rift", "NEWWINTER"});
  game.own->AwardPoints({"STUNT", 100});
  REQUIRE(game.own->UseAbility());
  game.enemy->view->Call<&Player::PlayerKilled>(To::All, game.own->playerID, int(WeaponType::VehicleFire),
                                                Vector3{}, false);
  game.Run(.1f);
  CHECK(promised == 1000);
  // The kill is still counted for the roundup, but it brings no points.
  CHECK(game.own->pointsForMatch["kills"].count == 1);
  CHECK(game.own->pointsForMatch["kills"].pointsTotal == 0);
  // The stunts are tallied here: 1000 from before the end, and none of the later 100.
  CHECK(game.own->pointsForMatch["kills_extra"].pointsTotal == 1000);
}

TEST_CASE("who lost without a single point doesn't read of it again after the next match") {
  Skirmish game;
  // A tally of zero still makes an entry. Whether something is left over can therefore be seen
  // from the entries and not from the sum of points.
  game.own->TallyPoints("loss", 0);
  NetworkManager::enteredMatch.Raise();
  CHECK(game.own->pointsForMatch.empty());
}

TEST_CASE("in a larger room more must ask for a new master") {
  // One of five is enough, but two of ten aren't, although the share is the same. So the rule
  // isn't a plain fraction of the room.
  CHECK(MasterClientFinder::AreEnoughRequests(1, 5));
  CHECK(!MasterClientFinder::AreEnoughRequests(2, 10));
  CHECK(MasterClientFinder::AreEnoughRequests(3, 10));
  // The values come unsorted and even in number: sorted they are 10, 20, 30 and 90, and the median
  // is the mean of 20 and 30.
  CHECK(MasterClientFinder::GetMedian({90, 10, 30, 20}) == 25);
}

TEST_CASE_FIXTURE(OfflineMatch, "no name is drawn across the view") {
  // Three ways to make a name too large: a tag of very wide characters, a long line of wide
  // letters, and accents piled on one letter.
  std::string wide = "[", line(90, 'W'), pile = "Ada";
  // The first is a single character drawn as wide as a whole phrase, the second an accent that
  // takes no width but stacks on the letter before it. A plain limit on length would catch neither
  // well.
  for (int i = 0; i < 20; i++) wide += "\uFDFD", pile += "\u0301";
  // An ordinary name with two tags and Cyrillic letters has to pass unchanged. From the wide one
  // just the tag is dropped, and where nothing usable remains the name becomes Guest.
  const std::pair<std::string, std::string> rows[] = {
      {"[\u042E\u0433][Community Manager]<b>Ada</b>_of_the_Dunes",
       "[\u042E\u0433][Community Manager]<b>Ada</b>_of_the_Dunes"},
      {wide + "]Ada", "Ada"},
      {line, "Guest"},
      {pile, "Guest"}};
  for (const auto& [name, shown] : rows) {
    RoomClient::SetOwnName(name);
    Run(0.1f);
    // Compares the beginning alone, so that something may follow the name.
    CHECK(Player::LocalPlayer->profileName.starts_with(shown));
  }
}
