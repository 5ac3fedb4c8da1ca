/*
 * Lets bots play whole matches, or puts one in a staged spot, and judges them by what they do:
 * whom they kill, where they drive, when they shoot and come back. Most tests start a match, place
 * robots or walls, and then run until something has happened or a limit in seconds is reached. A
 * hook that runs before each frame can hold a bot's traits, feed it input or add up figures. Some
 * tests leave the bot's own brain out and ask a single part of it, such as its lookout, errand or
 * driver, for a decision.
 */
#include "bots/offline_player.h"
#include "room/players.h"

#include <doctest/doctest.h>

#include <set>

#include "assembly/player_customization.h"
#include "base/log.h"
#include "base/random.h"
#include "bots/bot_loot.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/colors.h"
#include "core/session.h"
#include "environment/map_scene.h"
#include "items/item_pickup.h"
#include "locomotion/driven_robot.h"
#include "match/match_manager.h"
#include "match/modes/flag/ctf_flag.h"
#include "match/modes/match_mode.h"
#include "match/points/conquest_point.h"
#include "network/rooms/room_client.h"
#include "physics/collider.h"
#include "robot/player.h"
#include "room/room_state.h"
#include "support/bot_match.h"
#include "support/test_menu.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

namespace {
// One bot against the person's robot, which stands still.
struct Duel : BotMatch {
  // The order of these members matters: the person has to be in the match before the bot is looked
  // up at the end of the list, and the brain is then found on that bot.
  Player& person = SpawnIn(*this);
  Player& bot = *Players::All().back();
  OfflinePlayer& brain = *bot.Object().Find<OfflinePlayer>();

  explicit Duel(const std::string& map = "", Gamemode mode = DirectStart().gamemode)
      : BotMatch({.map = map, .gamemode = mode, .bots = 1},
                 {.difficulty = Difficulty::Hard, .hasStandIn = false}) {
    // Set again before each frame, so the bot goes for its goal whatever else is written to these
    // traits. A test that assigns its own beforeFrame replaces this hook and its hold on them.
    beforeFrame = [this] {
      brain.attributes.camper = false;
      brain.attributes.goesToObjective = true;
    };
  }

  // Size counts from face to face: a wall 40 high with its middle at 20 stands on the ground at 0.
  // It hangs on the match manager's object, so its place is relative to that.
  void PutWall(Vector3 middle, Vector3 size) {
    SceneObject& wall = MatchManager::Instance->Object().AddChild("Wall");
    wall.local.position = middle;
    wall.Add<BoxCollider>([&](BoxCollider& box) { box.size = size; });
  }
};
}  // namespace

TEST_CASE("bots of every kind keep moving, take points and kill on a real map") {
  // The count runs on from earlier tests, so only the difference tells whether this match logged
  // an error.
  const int errors = Log::errors;
  BotMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 9},
                 {.kinds = {true, true, true}});
  match.Run(90);
  const FightFigures& figures = match.Figures();
  CHECK(figures.kills >= 2);
  CHECK(figures.captures >= 2);
  // Times are measured against the time spent alive, so the limits don't depend on how long the
  // bots have lived.
  CHECK(figures.ShareOfLife(figures.secondsStuck) < 0.08f);
  CHECK(figures.ShareOfLife(figures.secondsStanding) < 0.3f);
  CHECK(Log::errors == errors);
}

TEST_CASE("a bot hunts its enemy down and forgets it; dead, it is quiet until its time has come") {
  Duel duel;
  REQUIRE(duel.RunUntil([&] { return !duel.person.IsAlive(); }, 60));
  // Leaves a few frames for the kill to be counted and for the bot to let go of its dead target.
  duel.Run(0.1f);
  CHECK(duel.bot.kills == 1);
  CHECK_FALSE(duel.brain.lookout.targetPlayer);
  CHECK_FALSE(duel.bot.shooting);

  duel.bot.SelfDestruct();
  // Stops half a second before the death screen ends. The bot must still be dead then, and alive
  // at most half a second after the end.
  duel.Run(GameSettings::General().deathScreenTime - 0.5f);
  CHECK_FALSE(duel.bot.IsAlive());
  CHECK(duel.RunUntil([&] { return duel.bot.IsAlive(); }, 1));
}

TEST_CASE("a bot takes a better gun that it comes by, for this life") {
  Duel duel;
  // Compares addresses, which works because a gun points to the catalogue's own entry for its
  // weapon.
  const auto carries = [&](const PlayerCustomizable* part) {
    return std::ranges::count(duel.bot.carGuns, part, [](const CarGun* gun) { return gun->weapon; }) > 0;
  };
  const auto& guns = PlayerCustomizables::All(CustomizationType::Weapon);
  // Takes whichever gun the bot itself would want and doesn't have yet, so the test names no
  // weapon and holds when the catalogue changes.
  const auto better = std::ranges::find_if(
      guns, [&](const PlayerCustomizable* gun) { return !carries(gun) && WantsPart(duel.bot, *gun); });
  REQUIRE(better != guns.end());
  // Lying in the bot's own middle, the gun is picked up without a drive, and a second is enough.
  ItemPickup::Instance->SpawnItem(
      {.part = **better, .position = duel.bot.centerPosition, .uniqueID = "gift"});
  CHECK(duel.RunUntil([&] { return carries(*better); }, 1));
  duel.bot.SelfDestruct();
  REQUIRE(duel.RunUntil([&] { return !duel.bot.IsAlive(); }, 1));
  REQUIRE(duel.RunUntil([&] { return duel.bot.IsAlive(); }, 10));
  CHECK(!carries(*better));
}

TEST_CASE("a bot comes in at a point unless an enemy stands where it would, or sees it above the roofs") {
  struct Row {
    float enemyZ;  // the point is at 160, and its place at 185
    bool flies, comesInThere;
  };
  // An enemy at 205 is 20 from the place and keeps a bot on wheels away; at 100 he is 85 off and
  // doesn't. For a flier 85 is still too near, and only the enemy at 0, 185 off, lets it come in.
  for (const Row& row : {Row{205, false, false}, {100, false, true}, {100, true, false}, {0, true, true}}) {
    CAPTURE(row.enemyZ);
    OfflineMatch match({.gamemode = Gamemode::Conquest, .bots = 1});
    Player &enemy = SpawnIn(match), &bot = *Players::All().back();
    if (row.flies) bot.playerCustomization->Fit({.movementType = MovementType::HelicopterHuman});
    match.Run(0.1f);
    // The point is handed to the bot's side first, as the question is only whether it comes in at
    // a point of its own. An answer of -1 means at none.
    MatchManager::Instance->conquestPoints[2]->Take(
        {.ownerTeamValue = float(bot.team), .OwnerTeam = bot.team});
    PutAt(enemy, {{0, 1, row.enemyZ}});
    CHECK(SpawnPointFor(bot) == (row.comesInThere ? 2 : -1));
  }
}

TEST_CASE("between two points a bot goes on to the one for which it has set out") {
  OfflineMatch match({.gamemode = Gamemode::Conquest, .bots = 1});
  SpawnIn(match);
  Player& bot = *Players::All().back();
  // One errand serves for all the calls, because its earlier target is what decides between
  // equals.
  BotErrand errand;
  const auto pointChosenAt = [&](float x) {
    PutAt(bot, {{x, 1, 160}});
    errand.Choose(bot, {}, nullptr);
    return errand.target.x;
  };
  // The points lie at x 0 and 60, so 30 is equally far from both. Having been at 0 the bot must
  // choose 0 from there, and having been at 60 it must choose 60.
  for (const float point : {0.f, 60.f}) {
    CHECK(pointChosenAt(point) == point);
    CHECK(pointChosenAt(30) == point);
  }
}

TEST_CASE("who comes from behind surprises a bot") {
  OfflineMatch match({.bots = 1});
  Player &person = SpawnIn(match), &bot = *Players::All().back();
  PutAt(bot, {{0, 1, 0}});
  PutAt(person, {{0, 1, -15}});
  for (const bool isAhead : {false, true}) {
    // A new lookout for each direction, so that nothing seen in one round helps in the other.
    BotLookout lookout;
    for (int i = 0; i < 20; i++) {
      match.Run(0.1f);
      // The person stands at z -15, so looking along -Forward has him in view and Forward has him
      // behind. Twenty looks at 0.1 s give the bot two seconds to notice him.
      lookout.Update(bot, isAhead ? -Forward : Forward, SkillOf(Difficulty::Normal));
    }
    CHECK((lookout.targetPlayer == &person) == isAhead);
  }
}

TEST_CASE("a bot holds its fire behind a wall, and backs off when it has run into it") {
  Duel duel;
  // The wall reaches from z -1 to 1, with the bot at -8 on one side and the person at 30 on the
  // other. At 390 wide and 40 high it leaves no short way round or over.
  duel.PutWall({0, 20, 0}, {390, 40, 2});
  PutAt(duel.person, {{0, 1, 30}});
  PutAt(duel.bot, {{0, 1, -8}});
  duel.Run(0.5f);
  // What was fired in the first half second, just after both were moved, is left out of the
  // comparison.
  const int shots = duel.Figures().shots;
  // A negative y of the input is reverse gear, so this waits until the driver backs off.
  CHECK(duel.RunUntil([&] { return duel.brain.driver.input.y < 0; }, 25));
  duel.Run(3);
  CHECK(duel.Figures().shots == shots);
}

TEST_CASE("a bot doesn't stop a few steps from the flag, also where it lies on a wall") {
  Duel duel("", Gamemode::CTF);
  duel.PutWall({0, 2, 0}, {8, 4, 1});
  // The wall is 4 high, so the flag lies 1 above its top, out of reach for a bot that only halts
  // beside it.
  CTFFlag::Instance->Object().MoveTo({{0, 5, 0}});
  PutAt(duel.person, {{150, 1, -150}});
  // The bot starts 4.9 short of the flag, measured on the level, and has to close that last
  // distance.
  PutAt(duel.bot, {{0, 1, -4.9f}});
  CHECK(duel.RunUntil([&] { return CTFFlag::Instance->Holder() == &duel.bot; }, 10));
}

TEST_CASE("a bot on tracks turns as readily as one on wheels") {
  // Gives the turn about the upright axis, summed up over four seconds of full steering. It is the
  // same drive for each pair of body and movement, so the results can be compared.
  const auto turnedOn = [](BodyType body, MovementType movement) {
    OfflineMatch match({.bots = 1});
    Player& bot = *Players::All().back();
    bot.playerCustomization->Fit({.bodyType = body, .movementType = movement});
    bot.FinishAssembly();
    SpawnIn(match);
    float turned = 0;
    match.beforeFrame = [&] {
      // The throttle is open only below a speed of 9. That keeps both kinds at about the same
      // pace, since a faster robot would turn differently for that reason alone.
      bot.carController->forcedInput = {1, Length(bot.Velocity()) < 9 ? 1.f : 0.f};
      turned += bot.rigidbody->Spin().y * match.frameTime;
    };
    match.Run(4);
    return turned;
  };
  for (const BodyType body : {BodyType::Standard, BodyType::Mammoth, BodyType::BTR}) {
    CAPTURE(body);
    // Tracks may fall short of the wheels by a tenth at most on the same body.
    CHECK(turnedOn(body, MovementType::TripleWheel) > 0.9f * turnedOn(body, MovementType::StandardWheels));
  }
}

TEST_CASE("bots go round a mate who stands in their way") {
  for (const MovementType movement : {MovementType::StandardWheels, MovementType::Legs}) {
    CAPTURE(movement);
    OfflineMatch match({.gamemode = Gamemode::TeamDeathmatch, .bots = 2});
    Player& person = SpawnIn(match);
    Player& mate = **std::ranges::find_if(
        Players::All(), [&](const Player* one) { return one != &person && one->SameTeamAs(person); });
    mate.playerCustomization->Fit({.bodyType = BodyType::Standard, .movementType = movement});
    mate.FinishAssembly();
    for (const float aside : {-1.f, 0.f, 1.f}) {
      CAPTURE(aside);
      PutAt(person, {{0, 1, 0}});
      PutAt(mate, {{aside, 1, -25}});
      // The driver keeps what it has learnt from frame to frame, so each start gets a new one.
      BotDriver driver;
      match.beforeFrame = [&] {
        // From x 1 at z -25 to x -1.6 at z 40 the line falls by 2.6 over 65, thus by 1 over the
        // first 25, and crosses x 0 just where the person stands.
        driver.Update(mate, {.place = {-1.6f * aside, 0, 40}});  // right through the person
        mate.carController->forcedInput = driver.input;
      };
      CHECK(match.RunUntil([&] { return mate.centerPosition.z > 12; }, 9));
      // Getting past isn't enough: the person must not have been shoved aside by more than half a
      // unit.
      CHECK(LevelDistance(person.centerPosition, {}) < 0.5f);
    }
  }
}

TEST_CASE("walkers that cross a bridge in a row stay on it") {
  OfflineMatch match({.gamemode = Gamemode::TeamDeathmatch, .bots = 6});
  SceneObject& bridge = MatchManager::Instance->Object().AddChild("Bridge");
  // With a height of 1 the top lies at 10, and the length of 100 reaches from z -50 to 50.
  bridge.local.position = Up * 9.5f;
  bridge.Add<BoxCollider>([](BoxCollider& box) { box.size = {10, 1, 100}; });
  const Player& person = SpawnIn(match);
  std::vector<std::pair<Player*, BotDriver>> row;
  for (Player* mate : Players::All()) {
    if (mate == &person || !mate->SameTeamAs(person)) continue;
    mate->playerCustomization->Fit({.bodyType = BodyType::Standard, .movementType = MovementType::Legs});
    mate->FinishAssembly();
    // They start at z -25, -33 and -41, a little above the deck. The second stands 0.7 to the
    // side, so the row isn't quite straight.
    PutAt(*mate, {{row.size() == 1 ? 0.7f : 0, 11, -25 - 8.f * row.size()}});
    row.emplace_back(mate, BotDriver());
  }
  REQUIRE(row.size() == 3);
  match.beforeFrame = [&] {
    for (auto& [mate, driver] : row) {
      // The goal lies 10 past the end of the bridge, so nobody slows down for it before the check
      // at z 40.
      driver.Update(*mate, {.place = {0, 10, 60}});
      mate->carController->forcedInput = driver.input;
    }
  };
  // The foremost is waited for first, and each is checked as it passes 40, with 10 of the bridge
  // still ahead. A middle above 10 shows that it hasn't fallen off.
  for (const auto& [mate, driver] : row) {
    CHECK(match.RunUntil([&, one = mate] { return one->centerPosition.z > 40; }, 9));
    CHECK(mate->centerPosition.y > 10);
  }
}

TEST_CASE("a bot that can't get back into the field dies") {
  Duel duel("MarsBase");
  const Vector3 outside = MapScene::Current()->Limits().high + Right * 50;
  // Puts the bot back outside before each frame, so that its attempts to return come to nothing.
  // Only x is beyond the limits, by 50.
  duel.beforeFrame = [&] { PutAt(duel.bot, {{outside.x, 200, 0}}); };
  duel.Run(2);
  CHECK(duel.brain.errand.kind == BotErrand::Kind::Escape);
  CHECK(duel.RunUntil([&] { return !duel.bot.IsAlive(); }, 5));
}

TEST_CASE("the campaign's bots guard their places and stay dead") {
  BotMatch match({.map = "FirstLight", .gamemode = Gamemode::Campaign}, {.hasStandIn = false});
  Player& guard = *Players::All().back();
  // Holds the guard to its post for the whole match, so that the distance from where it came in
  // can be judged.
  match.beforeFrame = [&] { guard.Object().Find<OfflinePlayer>()->attributes.camper = true; };
  match.Run(10);
  REQUIRE(guard.IsAlive());
  CHECK(Distance(guard.centerPosition, guard.lastRespawnPosition) < 20);
  guard.SelfDestruct();
  // Two seconds more than the death screen takes, by which time a bot in an ordinary match is
  // back.
  match.Run(GameSettings::General().deathScreenTime + 2);
  CHECK_FALSE(guard.IsAlive());
}

TEST_CASE(
    "a campaign level is won once its machines are gone, and the next one has as many as it has places") {
  TestGame game;
  const BareMenu menu(game, BareMenu::Maps::Real);
  const Trackable listener;
  std::optional<bool> won;
  MatchManager::matchEnded.Subscribe(listener, [&](const MatchResult& result) { won = result.won; });
  StartMatch(game, {.map = "FirstLight", .gamemode = Gamemode::Campaign}, Bots::Thinking);
  SpawnIn(game);
  game.Run(6);
  // This asks whether there is a result at all, not whether it was a victory: won stays empty
  // until the match ends.
  CHECK(!won);
  // Only the person's own robot is left, and that has to end the level within a second.
  for (Player* robot : Players::All())
    if (!robot->isMine) robot->SelfDestruct();
  REQUIRE(game.RunUntil([&] { return won.has_value(); }, 1));
  CHECK(*won);

  REQUIRE(game.RunUntil([] { return BareMenu::IsOnMap("NightShift"); }, 40));
  SpawnIn(game);
  CHECK(RoomClient::Members().size() == MapScene::Current()->Places().bots.size());
  CHECK(Players::Find(6)->HasRotor());  // as its place says
}

TEST_CASE("bots draw new parts for the next map, before it is seen") {
  TestGame game;
  const BareMenu menu(game);
  StartMatch(game, {.map = "Rift", .bots = 5}, Bots::Thinking);
  // Returns copies, so that the loadouts from before the change of map can still be compared after
  // it.
  const auto loadouts = [] {
    std::vector<Properties> all;
    for (const Player* robot : Players::All())
      if (!robot->isMine) all.push_back(robot->playerCustomization->LoadoutProperties());
    return all;
  };
  SpawnIn(game);
  const auto before = loadouts();
  RoomState::Set(&RoomState::Map, "Needles");
  menu.manager->LoadNextMap("Needles");
  // The new scene and the person's robot have to be there first; only the next wait is for the map
  // to be in view. The loadouts are read once that is so, when new parts must already be on.
  REQUIRE(game.RunUntil([] { return Scenes::Active().name == "Needles" && Player::LocalPlayer; }, 3));
  REQUIRE(game.RunUntil([] { return BareMenu::IsOnMap("Needles"); }, 3));
  const auto after = loadouts();
  REQUIRE(after.size() == before.size());
  for (size_t bot = 0; bot < after.size(); bot++) CHECK(after[bot] != before[bot]);
}

TEST_CASE("who comes into a campaign level has time to look about") {
  for (const std::string level : {"FirstLight", "NightShift", "LastGarden"}) {
    CAPTURE(level);
    BotMatch match({.map = level, .gamemode = Gamemode::Campaign}, {.hasStandIn = false});
    const Player& person = SpawnIn(match);
    match.Run(15);
    // Full health after 15 seconds means that nobody has hit the standing robot yet.
    CHECK(person.HealthPercentage() == 100);
  }
}

TEST_CASE("a campaign on a map that has no places for bots is fought all the same") {
  BotMatch match({.gamemode = Gamemode::Campaign, .bots = 7}, {.hasStandIn = false});
  const Player& person = SpawnIn(match);
  CHECK(match.RunUntil([&] { return !person.IsAlive(); }, 60));
  CHECK(match.Figures().kills == 1);
}

TEST_CASE("in a battle royale bots kill with the hammers that are all they have") {
  BotMatch match({.gamemode = Gamemode::BattleRoyale, .bots = 3});
  CHECK(match.RunUntil([&] { return match.Figures().kills >= 2; }, 120));
  constexpr float AwayFromCore = 20;  // who has laid it bare may have driven on by the time that it blows up
  // The median is taken, so that a single kill from far off doesn't decide the test.
  CHECK(FightFigures::Median(match.Figures().killRanges) < AwayFromCore);
}

TEST_CASE("a bot that lies low in a battle royale keeps still now and then, instead of driving in circles") {
  Duel duel("NEWMARS", Gamemode::BattleRoyale);
  // With nothing left to pick up the bot has no errand to fetch parts, and takes up a post, which
  // the check below makes sure of.
  ItemPickup::Instance->DespawnAll();
  duel.Run(15);
  REQUIRE(duel.brain.errand.kind == BotErrand::Kind::Post);
  float still = 0;
  // Adds up the time spent slower than 1. Of the 30 seconds that follow, it should be more than 8,
  // as the bot does rest, and less than 25, as it must also move on.
  duel.beforeFrame = [&] { still += Length(duel.bot.Velocity()) < 1 ? duel.frameTime : 0; };
  duel.Run(30);
  CHECK(still > 8);
  CHECK(still < 25);
}

TEST_CASE("in a battle royale armed bots leave a part at the foot of a cliff to those down there") {
  Duel duel("Needles", Gamemode::BattleRoyale);
  constexpr Vector3 Below{84, 4, -274}, Above{126, 10, -234};
  ItemPickup::Instance->DespawnAll();
  // The bot needs a gun first, since the rule is about armed ones.
  duel.bot.playerCustomization->SetCustomization(PlayerCustomizables::Get(WeaponType::MachineGun), 0);
  duel.Run(0.1f);
  const auto& addons = PlayerCustomizables::All(CustomizationType::Addon);
  const auto wanted =
      std::ranges::find_if(addons, [&](const PlayerCustomizable* one) { return WantsPart(duel.bot, *one); });
  REQUIRE(wanted != addons.end());
  ItemPickup::Instance->SpawnItem({.part = **wanted, .position = Below, .uniqueID = "below"});
  duel.Run(0.1f);
  // Above is only 6 higher than the part but nearly 60 away on the level, and from there it must
  // not become a goal. From 8 beside it, it must.
  for (const Vector3 place : {Above, Below + Right * 8}) {
    PutAt(duel.bot, {place});
    CHECK(MatchMode::Current().GoalFor(duel.bot).has_value() == (place != Above));
  }
}

TEST_CASE("a full room comes in side by side, and nobody on top of another") {
  for (const std::string map : {"NEWMARS", "Blackstair"}) {
    CAPTURE(map);
    BotMatch match({.map = map, .gamemode = Gamemode::Conquest, .bots = 19}, {.kinds = {true, true, true}});
    // The countdown is kept, so the distances are those at which the room has come in.
    SpawnIn(match, Countdown::Kept);
    float narrowest = NoLimit;
    for (const Player* one : Players::All())
      for (const Player* other : Players::All())
        if (one != other)
          narrowest = std::min(narrowest, LevelDistance(one->centerPosition, other->centerPosition));
    CHECK(narrowest > 4);
  }
}

TEST_CASE("on the next map the bots come in again and fight") {
  for (const Gamemode mode : {Gamemode::Conquest, Gamemode::Elimination}) {
    CAPTURE(mode);
    const int errors = Log::errors;
    TestGame game;
    const BareMenu menu(game);
    Chance().Seed(1);
    StartMatch(game, {.map = "Rift", .gamemode = mode, .bots = 5}, Bots::Thinking);
    SpawnIn(game);
    game.Run(8);
    // This reference turns empty when the first match's manager is gone, which tells the next
    // manager from the old one.
    Ref<MatchManager> first = MatchManager::Instance;
    // Rounds count from 0, so this is the last one. With half a second left on the clock the match
    // ends at once and the next map loads.
    RoomState::Set(&RoomState::CurrentRound, Gamemodes::CurrentGamemode().roundCount - 1);
    RoomState::Set(&RoomState::TimeRemaining, 0.5f);
    REQUIRE(game.RunUntil([&] { return !first && MatchManager::Instance && !BareMenu::IsLoading(); }, 40));

    // The new match has a new manager, so a record has to be added to it before its kills can be
    // counted.
    const FightFigures& figures = MatchManager::Instance->Object().Add<FightRecord>().figures;
    REQUIRE(game.RunUntil([] { return Player::LocalPlayer->team != NoTeam; }, 2));
    Player::LocalPlayer->RequestRespawnToMasterClient(-1);
    CHECK(game.RunUntil([] { return std::ranges::all_of(Players::All(), &Player::IsAlive); }, 10));
    CHECK(game.RunUntil([&] { return figures.kills > 0; }, 90));
    CHECK(Log::errors == errors);
  }
}

TEST_CASE("a side of each difficulty beats one of the step below") {
  for (const Difficulty higher : {Difficulty::Normal, Difficulty::Hard, Difficulty::Extreme}) {
    CAPTURE(higher);
    BotMatch match({.bots = 8}, {.hasStandIn = false});
    // Frames of a thirtieth of a second keep the 150 seconds down to 4500 frames.
    match.frameTime = 1 / 30.f;
    match.beforeFrame = [&] {
      for (const Player* robot : Players::All())
        if (OfflinePlayer* brain = robot->Object().Find<OfflinePlayer>())
          brain->attributes.difficulty = Difficulty{int(higher) - (robot->team == AlienTeam)};
    };
    match.Run(150);
    CHECK(match.Figures().killsOfTeam[HumanTeam] > match.Figures().killsOfTeam[AlienTeam]);
  }
}

TEST_CASE("in the tutorial bots are named and painted for their side, and friends hold their fire") {
  TestGame game;
  Session::Current().inTutorial = true;
  Chance().Seed(1);
  StartMatch(game, {}, Bots::Thinking);
  NetworkManager::Instance->SpawnBots(7);
  const Player& learner = SpawnIn(game);
  std::set<std::string> shooters;
  // Shooting is a passing state, so it is looked at before each frame and the names are collected.
  game.beforeFrame = [&] {
    for (const Player* robot : Players::All())
      if (robot->shooting) shooters.insert(robot->profileName);
  };
  game.Run(20);
  // If nobody had fired, the loop below would check nothing and the test would pass for no reason.
  REQUIRE(!shooters.empty());
  for (const std::string& name : shooters) CHECK(name.starts_with("Enemy Bot "));
  for (const Player* robot : Players::All())
    if (robot != &learner) {
      const bool isFriend = robot->SameTeamAs(learner);
      // Comparing the two answers covers both sides: a friend must have the name and an enemy must
      // not.
      CHECK(robot->profileName.starts_with("Friendly Bot ") == isFriend);
      const Colors& colors = Colors::Current();
      CHECK(Colors::RGBToHex(robot->PaintColor()) ==
            Colors::RGBToHex(isFriend ? colors.teamColor : colors.enemyColor));
    }
}

TEST_CASE("bots line up for each round of an elimination") {
  BotMatch match({.gamemode = Gamemode::Elimination, .bots = 3}, {.difficulty = Difficulty::Extreme});
  // Round 1 is the second, so those who died in the first have to be brought back for it.
  REQUIRE(match.RunUntil([] { return RoomState::Current().CurrentRound == 1; }, 150));
  REQUIRE(match.RunUntil([] { return MatchManager::MatchStartingSoon(); }, 10));
  match.Run(3);
  CHECK(std::ranges::all_of(Players::All(), &Player::IsAlive));
}

TEST_CASE("the first games are easy whatever the setting says") {
  const BotMatch match({}, {.difficulty = Difficulty::Extreme});
  CHECK(CurrentBotDifficulty() == Difficulty::Extreme);
  // The setting is still Extreme; the first games only take precedence over it.
  Session::Current().inFirstOfflineGames = true;
  CHECK(CurrentBotDifficulty() == Difficulty::Easy);
}
