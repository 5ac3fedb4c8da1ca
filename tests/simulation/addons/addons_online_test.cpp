// LABELS real_time
#include <doctest/doctest.h>

#include "addons/mine.h"
#include "addons/robot_addons.h"
#include "addons/throwable.h"
#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "catalogue/addon.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "input/pilot.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "match/match_manager.h"
#include "network/rooms/network_view.h"
#include "objects/scene.h"
#include "room/players.h"
#include "support/logged_warnings.h"
#include "support/shooting_range.h"
#include "support/test_fight.h"

using enum AddonType;

namespace {
// Two or three test clients play the same match, and each runs the whole lambda of a test on its
// own copy of the scene. Which robot is the client's own decides its part: one side uses, shoots
// or forges, and the others watch what reaches them. Each scenario first brings the robots into
// the match and fits the addon, then acts, and then waits until the client's own copy shows the
// outcome. Calls of Meet divide these steps, so every client must pass the same ones in the same
// order, also where it has nothing to do itself.
constexpr int MasterID = 1, UserID = 2;

// Known to both at once, without the way over the room.
AddonOnVehicle& Wear(TestClient& me, Player& robot, AddonType type) {
  me.Meet();
  robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(type), 0);
  // Slot 1 is emptied so that slot 0 holds the only addon. The forged uses below count on this
  // when they name slot 1.
  robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(None), 1);
  robot.FinishAssembly();
  me.Run(.6f);
  me.Meet();
  return *robot.GetAddonOnSlot(0);
}

// Counts on this client alone, from its construction on, so it has to exist before the first use
// that a test wants counted. It takes in uses by any robot and dropped items of any kind. The
// handlers hold a pointer to this object, so it must stay where it was built.
struct Seen : Trackable {
  int uses = 0, mines = 0;
  Seen() {
    AddonOnVehicle::used.Subscribe(*this, [this](const AddonOnVehicle&) { uses++; });
    ItemPickup::itemDropped.Subscribe(*this, [this](const DroppedItem&) { mines++; });
  }
};
}  // namespace

namespace {
struct Work {
  AddonType addon;
  // Counted from when this client has seen the use, not from the press of the key.
  float within;  // seconds
  // Asked again and again on each client with that client's own copies of the robots and its own
  // log, so both machines have to come to the same result.
  std::function<bool(const Player& master, const Player& user, const HitLog& log)> shows;
};
}  // namespace

// The user wears one addon after another, and both clients wait for its effect. SelfDestruct has
// to stay last, since nothing in the loop brings the user back to life.
TEST_CASE("the master sees a peer's addons at work, and believes the hits that follow") {
  const auto hurtsMaster = [](const Player& master, const Player&, const HitLog&) {
    return master.HealthAndShieldPercentage() < 100;
  };
  // The number must match exactly: ends(4) holds once this client's log has four ends, whether or
  // not they hit a robot.
  const auto ends = [](size_t shots) {
    return [shots](const Player&, const Player&, const HitLog& log) { return log.ends.size() == shots; };
  };
  const std::vector<Work> works{
      {SonicBoom, 8, hurtsMaster},
      {ExtraTurret, 8, hurtsMaster},
      {CompactMortar, 10, ends(4)},
      {QuickBombs, 10, ends(5)},
      {LaserBarrage, 14, ends(40)},
      {Forcefield, 2, [](const Player&, const Player& user, const HitLog&) { return user.forceFieldActive; }},
      {SmokeGrenade, 2, [](auto&&...) { return Scenes::AllOf<Throwable>().size() == 1; }},
      {MineDeploy, 12, hurtsMaster},
      {SelfDestruct, 5, [](const Player&, const Player& user, const HitLog&) { return !user.IsAlive(); }},
  };
  TestClients({.delay = 0.03f}).Run(2, [&](TestClient& me) {
    constexpr float Apart = 9, OnTheMine = 3;
    Player& own = EnterMatchAlive(me);
    Player &master = *Players::Find(MasterID), &user = *Players::Find(UserID);
    // Each client places just its own robot: the user at 0, the master 9 away.
    PutAt(own, {{0, 0, &own == &user ? 0 : Apart}});
    EndProtection(me);
    const LoggedWarnings warnings;

    for (const auto& [type, within, shows] : works) {
      CAPTURE(NameOf(type));
      Wear(me, user, type);
      // hurtsMaster looks for less than 100 percent, so damage left over from SonicBoom would at
      // once pass for a hit by ExtraTurret. The owner heals its robot before the clients meet
      // again.
      if (&own == &master) own.SetMaxHealth();
      me.Meet();
      // Log and counter are new for each addon and begin before the key is pressed. Thus one use
      // means this addon's use, and no early hit is lost.
      const HitLog log;
      Seen seen;
      if (&own == &user) {
        Pilot::Current().UseAddon(0);
        me.Run(.3f);
        Pilot::Current().AddonRelease(0);
      }
      me.Await([&] { return seen.uses == 1; }, 5);
      // The master steps from 9 to 3 away only after it has seen the use.
      if (type == MineDeploy && &own == &master) PutAt(own, {{0, 0, OnTheMine}});
      me.Await([&] { return shows(master, user, log); }, within);
    }
    CHECK(!warnings.Name("dropped"));
    me.Meet();
  });
}

// The addon comes from the saved loadout, which is written before the match is entered, and not
// from Wear, as the robot has to have it again when it respawns.
TEST_CASE("a force field that is raised at once after coming back is there for all") {
  TestClients({.delay = 0.03f}).Run(2, [](TestClient& me) {
    SavedLoadout::SaveCustomizable(PlayerCustomizables::Get(Forcefield), 0, AlienTeam,
                                   SavedLoadout::GetSavedBodyTypeForTeam(AlienTeam));
    EnterMatchAlive(me);
    Player& user = *Players::Find(UserID);
    EndProtection(me);
    me.Meet();
    if (IsMasterClient()) Destroy(user, *Players::Find(MasterID));
    me.Await([&] { return !user.visible; }, 5);
    me.Meet();
    // Subscribed between the death and the respawn, so the first spawn doesn't set it off.
    const Trackable listener;
    Player::respawned.Subscribe(listener, [](Player& robot) {
      // Only the owner's machine uses the addon; the other one has to learn of the field over the
      // network. After(0) puts the use off until the respawned event has been dealt with.
      if (robot.isMine) robot.After(0, [&robot] { robot.GetAddonOnSlot(0)->Use(); });
    });
    if (user.isMine) Pilot::Current().RequestRespawnNoDelay();
    me.Await([&] { return user.visible && user.forceFieldActive; }, 10);
    me.Meet();
  });
}

// The master destroys the user while the user sets off its addon. With a delay of .05 s the two
// messages cross, and still both clients must see the user dead and the master hurt.
TEST_CASE("who resigns before it hears of its death still takes others along") {
  TestClients({.delay = 0.05f}).Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    Player &master = *Players::Find(MasterID), &user = *Players::Find(UserID);
    PutAt(own, {{0, 0, &own == &user ? 0.f : 6}});
    EndProtection(me);
    Wear(me, user, SelfDestruct);
    const LoggedWarnings warnings;
    if (IsMasterClient())
      Destroy(user, master);
    else
      Pilot::Current().UseAddon(0);
    me.Await([&] { return !user.IsAlive() && master.HealthAndShieldPercentage() < 99; }, 3);
    CHECK(!warnings.Name("dropped"));
    me.Meet();
  });
}

// Two kills have to bring the second use forward on every machine. All three clients count it, so
// it isn't enough that the user's own addon is ready.
TEST_CASE("peers know that kills make an addon ready sooner") {
  constexpr float AfterTwoKills = 4.2f;  // seconds of the catalogue's 8
  TestClients({.delay = 0.03f}).Run(3, [](TestClient& me) {
    Player& own = EnterMatchAlive(me, {.gamemode = Gamemode::FFA});
    Player& user = *Players::Find(UserID);
    EndProtection(me);
    Wear(me, user, SmokeGrenade);
    const Seen seen;
    const LoggedWarnings warnings;
    // The key is pressed once per call and not again during the wait, so a press that comes too
    // early leaves the count short and the wait fails.
    const auto use = [&](int count) {
      if (&own == &user) {
        Pilot::Current().UseAddon(0);
        Pilot::Current().AddonRelease(0);
      }
      me.Await([&] { return seen.uses == count; }, 5);
    };
    use(1);
    // The master's robot and the third client's both fall to the user, which makes the two kills.
    if (IsMasterClient())
      for (Player* robot : {&own, Players::Find(UserID + 1)}) Destroy(*robot, user);
    me.Run(AfterTwoKills);
    use(2);
    me.Run(.5f);
    CHECK(!warnings.Name("dropped"));
    me.Meet();
  });
}

// The roles are turned round here: the master lays the mine and the user shoots it.
TEST_CASE(
    "a mine that a peer shoots is gone and paid for, also where the master's copy of the shot misses it") {
  TestClients({.delay = 0.03f}).Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    Player &master = *Players::Find(MasterID), &user = *Players::Find(UserID);
    EndProtection(me);
    Wear(me, master, MineDeploy);
    const auto& items = ItemPickup::Instance->droppedItems;
    me.Await(
        [&] {
          // Pressed again until an item lies there, since the addon may not be ready at first. The
          // check for an empty list keeps a second mine from being laid.
          if (&own == &master && items.empty()) Pilot::Current().UseAddon(0);
          return items.size() == 1;
        },
        5);
    if (&own == &master) PutAt(own, {{100, 0, 0}});
    // Read before the clients meet and the shot is fired, so that the 50 points can't already be
    // in it.
    const int score = user.score;
    me.Meet();
    me.Run(.3f);
    // Fired from 9 above the mine straight down at 300, so it arrives after 9 / 300 = 0.03 s.
    if (&own == &user)
      Bullet::Fire({user, WeaponType::MachineGun, items[0]->Object().Position() + Up * 9, Up * -300});
    me.Await([&] { return items.empty() && user.score == score + 50; }, 5);
    me.Meet();
  });
}

TEST_CASE("who joins later finds the mines that lie there") {
  TestClients().Run(2, [](TestClient& me) {
    const auto mines = [] { return Scenes::AllOf<Mine>().size(); };
    const DirectStart start{.room = TestClient::RoomName};
    if (me.number == 0) {
      StartMatch(me, start);
      Player& layer = SpawnIn(me);
      me.Await([] { return !MatchManager::FreezeMovement(); });
      layer.playerCustomization->SetCustomization(PlayerCustomizables::Get(MineDeploy), 0);
      layer.FinishAssembly();
      me.Await([&] {
        if (mines() == 0) Pilot::Current().UseAddon(0);  // as soon as it is fitted
        return mines() == 1;
      });
    }
    // The second client waits here until the first has laid its mine, and only then starts its
    // match.
    me.Meet();
    if (me.number == 1) {
      StartMatch(me, start);
      me.Await([&] { return mines() == 1; }, 5);
      // One more second shows that the mine doesn't arrive a second time after it was found.
      me.Run(1);
      CHECK(mines() == 1);
    }
    me.Meet();
  });
}

TEST_CASE("a mine that is laid just as a round begins lies there for its layer too") {
  TestClients({.delay = 0.1f}).Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    AddonOnVehicle& layer = Wear(me, *Players::Find(UserID), MineDeploy);
    // Client 0 clears the items, and the layer uses its addon .05 s later. That is half the delay
    // of .1 s, so a message sent at the clearing would still be on its way.
    if (me.number == 0) ItemPickup::Instance->DespawnAll();
    me.Run(0.05f);
    if (layer.player->isMine) layer.Use();
    // Exactly one on both machines: the new mine is neither swept away with the old items nor
    // shown twice.
    me.Run(1);
    CHECK(Scenes::AllOf<Mine>().size() == 1);
    me.Meet();
  });
}

TEST_CASE("a machine that hung as one mine was laid shows the next one too") {
  TestClients().Run(2, [](TestClient& me) {
    constexpr float Hung = 3;
    Player& own = EnterMatchAlive(me);
    Player& user = *Players::Find(UserID);
    EndProtection(me);
    AddonOnVehicle& layer = Wear(me, user, MineDeploy);
    const Seen seen;
    if (&own == &user) {
      layer.Use();
      // The pause between uses and .1 s more, so that the second use isn't too early.
      me.Run(layer.Definition().timeBetweenUses + .1f);
      layer.Use();
    } else {
      me.Hang(Hung);
      // With the frame hook taken out and the frame as long as the whole run, the client makes up
      // the lost time in one long step. Both are put back afterwards, or the rest of the test
      // would go on like that.
      const auto pace = std::exchange(me.beforeFrame, {});
      const float usual = std::exchange(me.frameTime, Hung);
      me.Run(Hung);
      me.frameTime = usual;
      me.beforeFrame = pace;
    }
    me.Await([&] { return seen.mines == 2; }, 6);
    me.Meet();
  });
}

// The user calls the RPCs directly, past what its own addon would allow. Of all that is sent, the
// receiver may accept a single use and no throw.
TEST_CASE("forged uses and throws are dropped") {
  TestClients().Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    Player& user = *Players::Find(UserID);
    EndProtection(me);
    const Seen seen;
    const LoggedWarnings warnings;
    Wear(me, user, FlashGrenade);
    if (&own == &user) {
      const auto toss = [&](int addon, Vector3 from, Vector3 direction) {
        user.view->Call<&RobotAddons::RpcThrowThrowable>(To::Others, addon, from, direction);
      };
      toss(int(FlashGrenade), user.centerPosition, Up);  // before any use
      for (const int slot : {-1, 1, 2, 9999}) user.view->Call<&RobotAddons::RpcUseAddon>(To::Others, slot);
      // Five uses at once: the first is due, and the other four must be refused as not ready.
      for (int i = 0; i < 5; i++) user.view->Call<&RobotAddons::RpcUseAddon>(To::Others, 0);
      for (const int addon : {-1, int(SonicBoom), 9999}) toss(addon, user.centerPosition, Up);
      // Each bad number is sent once as the position and once as the direction, with the rest of
      // the call in order, so that both arguments are tested by themselves.
      for (const float number : {NAN, INFINITY, 1e30f}) {
        toss(int(FlashGrenade), Up * number, Up);
        toss(int(FlashGrenade), user.centerPosition, Up * number);
      }
      user.view->Call<&Player::RpcUseAbility>(To::Others);  // the last word
      me.Meet();
      // The sender leaves before the checks, as calls to To::Others don't run on its own machine.
      return me.Run(1);
    }
    me.Meet();
    me.Run(1);
    CHECK(seen.uses == 1);
    CHECK(Scenes::AllOf<Throwable>().empty());
    CHECK(warnings.Name("isn't ready"));
  });
}

TEST_CASE("nobody's machine shows more mines than a peer's addon has laid") {
  TestClients().Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    Player& user = *Players::Find(UserID);
    EndProtection(me);
    Wear(me, user, MineDeploy);
    const Seen seen;
    if (&own == &user) {
      const auto lay = [&](const char* id) {
        const std::vector<Value> layer{1, UserID};
        user.view->Call<&RobotItems::RpcDroppedItem>(To::Others, 0, int(WeaponType::Mine),
                                                     user.centerPosition, Vector3{}, std::string(id), layer);
        // Each mine is taken away again at once, so a limit on how many lie there together would
        // never be reached. The receiver has to count against the uses: four are sent, one use is
        // made, one may show.
        user.view->Call<&RobotItems::RpcPickedUpItem>(To::Others, std::string(id));
      };
      lay("before any use");
      user.view->Call<&RobotAddons::RpcUseAddon>(To::Others, 0);
      for (const char* id : {"a", "b", "c"}) lay(id);
    }
    me.Run(1);
    CHECK(seen.mines == (&own == &user ? 0 : 1));
    me.Meet();
  });
}

TEST_CASE("a peer's salvo has as many shots as its addon fires") {
  TestClients().Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    Player& user = *Players::Find(UserID);
    EndProtection(me);
    Wear(me, user, QuickBombs);
    const LoggedWarnings warnings;
    const auto fire = [&](int shots) {
      // Counts down from shots to 1 on the user's client. On the other the condition fails at
      // once, and it just runs and meets.
      for (; &own == &user && shots > 0; shots--)
        user.view->Call<&Player::RpcFireExplosive>(To::Others, 0, user.centerPosition + Up * 9, Up, Vector3{},
                                                   int(WeaponType::QuickBombs), shots, 0.f, shots, -1);
      me.Run(.5f);
      me.Meet();
    };
    if (&own == &user) user.view->Call<&RobotAddons::RpcUseAddon>(To::Others, 0);
    fire(5);
    CHECK(!warnings.Name("dropped"));
    // A sixth shot without another use is over the salvo of five. Only the receiver warns of it.
    fire(1);
    CHECK(warnings.Name("more shots than its addon's salvo has") == (&own != &user));
    me.Meet();
  });
}
