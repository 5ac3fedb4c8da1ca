// LABELS real_time
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "assembly/small_behaviours.h"
#include "chat/player_chat.h"
#include "environment/destructible_object.h"
#include "environment/destructible_objects.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "network/web/web.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "picture/ground.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "room/room_state.h"
#include "support/test_drive.h"
#include "support/test_fight.h"
#include "weapons/bullets/bullet.h"

namespace {
DestructibleObjects& Props() {
  return *DestructibleObjects::Instance;
}

// On level ground with nothing in the way, so that a robot may come from there.
std::optional<Vector3> WayTo(const DestructibleObject& prop) {
  constexpr float Length = 9, Steepest = 0.6f;
  const Vector3 place = prop.Object().Position();
  for (int yaw = 0; yaw < 360; yaw += 30) {
    const Vector3 outwards = About(Up, float(yaw)) * Forward;
    const Vector3 start = place + outwards * Length;
    const bool isLevel = std::abs(Ground::At(start)->height - place.y) < Steepest;
    if (isLevel && !CastRay({place + outwards * 1.8f + Up, outwards}, Length + 4)) return outwards;
  }
  return {};
}

DestructibleObject& Reachable(const std::string& shape) {
  for (const auto& [id, prop] : Props().destructibleObjects)
    if (prop->Object().IsActive() && prop->Object().Find<Visual>()->shape->name == shape && WayTo(*prop))
      return *prop;
  throw std::runtime_error("no " + shape);
}

// Gives its speed right after the crash.
float DriveInto(EmptyGame& game, Player& robot, const DestructibleObject& prop, float speed) {
  constexpr float Away = 5;
  const Vector3 outwards = *WayTo(prop);
  Vector3 start = prop.Object().Position() + outwards * Away;
  start.y = Ground::At(start)->height + 0.2f;  // from higher up it would fly over the prop
  PutAt(robot, {start, Along(-outwards)});
  robot.rigidbody->SetVelocity(-outwards * speed);
  game.Run(Away / speed);
  return Length(robot.rigidbody->Velocity());
}

// Level, and empty until something is put in its middle.
struct Yard {
  SceneObject& ground = Scenes::Active().Add("Props");
  int count = 0;

  Yard() {
    ground.Add<NetworkView>([](NetworkView& view) { view.id = 99; });
    ground.Add<DestructibleObjects>();
  }
  DestructibleObject& Put(const std::string& shape) {
    const auto number = [this](SceneObject& made) { made.Find<DestructibleObject>()->objectID = ++count; };
    return *Assets::Find<Template>("props/" + shape)->PlaceUnder(ground, number).Find<DestructibleObject>();
  }
};
}  // namespace

TEST_CASE("a robot smashes its way through props, the hard ones only at speed") {
  OfflineMatch match({.map = "NEWMARS", .bots = 1});
  Player& own = SpawnForFight(match);
  struct {
    const char* shape;
    float slow, fast;
  } rows[] = {{"fence", 1, 14}, {"crate", 1, 14}, {"lamp", 1.5f, 18}, {"barrier", 3, 18}};
  for (const auto& [shape, slow, fast] : rows) {
    CAPTURE(std::string(shape));
    DestructibleObject& prop = Reachable(shape);
    DriveInto(match, own, prop, slow);
    CHECK_FALSE(prop.destroyed);
    CHECK(DriveInto(match, own, prop, fast) > fast / 3);
    CHECK(prop.destroyed);
    CHECK_FALSE(prop.Object().IsActive());
  }
  DestructibleObject& fence = Reachable("fence");
  DriveInto(match, *own.enemyList[0], fence, 14);  // bots plan their ways through props
  CHECK(fence.destroyed);

  SceneObject& sign = Scenes::Active().Add("Sign");
  sign.Add<GameobjectAnimatorAdditionals>();
  DestructibleObject& post = Reachable("lamp");
  post.onDestroyed = {{.text = "GameobjectAnimatorAdditionals.DeactivateGO()",
                       .component = "GameobjectAnimatorAdditionals",
                       .operation = "DeactivateGO"}};
  post.GotHit(1000);
  CHECK_FALSE(sign.IsActive());
}

TEST_CASE("what gives way hardly slows or turns who drives through it, wherever it strikes the robot") {
  OfflineMatch match;
  Yard yard;
  Player& own = SpawnForFight(match);
  constexpr float Speed = 25;
  for (const char* shape : {"bloom", "marker", "lantern", "lamp"})
    for (const float aside : {0.f, 0.7f})
      for (const float start : {5.f, 5.15f, 5.3f}) {  // within a physics step it may get far into the hull
        CAPTURE(std::string(shape));
        CAPTURE(aside);
        CAPTURE(start);
        DestructibleObject& prop = yard.Put(shape);
        PutAt(own, {{aside, 0, -start}, {}});
        own.rigidbody->SetVelocity(Forward * Speed);
        match.Run(0.3f);
        CHECK(prop.destroyed);
        CHECK(own.Velocity().z > 0.7f * Speed);
        CHECK(Angle(own.Object().Ahead(), Forward) < 5);
      }
}

TEST_CASE("who is so fast that a step ends within a prop breaks it, too, and isn't thrown off it") {
  OfflineMatch match;
  Yard yard;
  Player& own = SpawnForFight(match);
  constexpr float Speed = 30;
  for (const MovementType wheels : {MovementType::StandardWheels, MovementType::LiftedWheels}) {
    own.playerCustomization->Fit(RobotOn(wheels));
    own.FinishAssembly();
    for (const char* shape : {"crate", "barrel", "barrier"})
      for (const float aside : {0.f, 1.f})  // before the middle, and before a wheel
        for (int phase = 0; phase < 12; phase++) {
          CAPTURE(std::string(shape));
          CAPTURE(aside);
          CAPTURE(phase);
          DestructibleObject& prop = yard.Put(shape);
          own.health = own.maxHealthCached;
          PutAt(own, {{aside, 0, -5 - phase * Speed / 600}, {}});
          own.rigidbody->SetVelocity(Forward * Speed);
          match.Run(0.3f);
          CHECK(prop.destroyed);
          CHECK(own.Object().Position().y < 0.3f);
          prop.Object().SetActive(false);
        }
  }
}

TEST_CASE("a broken prop is gone for everybody, and for who comes later") {
  TestClients().Run(3, [](TestClient& me) {
    const auto standing = [] { return std::ssize(Props().GetDestructibleObjectsArray()); };
    const auto enter = [&] { StartMatch(me, {.map = "NEWMARS", .room = TestClient::RoomName}); };
    for (int turn = 0; turn < 2; turn++) {
      if (turn == me.number) enter();
      me.Meet();
    }
    const int whole = me.number < 2 ? standing() : 0;
    if (me.number < 2) CHECK(whole > 20);
    me.Meet();
    if (me.number == 1) {
      for (const char* shape : {"fence", "crate"}) Reachable(shape).GotHit(1000);
      Props().View().CallNamed(To::All, "RpcDestructibleObjectDestroyed", 123456);
      Props().View().CallNamed(To::All, "UpdateDestructibleObjects",
                               std::vector<int>{});  // it is not the master
    }
    if (me.number < 2) me.Await([&] { return standing() == whole - 2; });
    me.Meet();
    if (me.number == 2) {
      enter();
      const int atFirst = std::ssize(Props().destructibleObjects);
      me.Await([&] { return standing() == atFirst - 2; });
    }
    me.Meet();
    std::vector<int> all;
    for (const auto& [id, prop] : Props().destructibleObjects) all.push_back(id);
    if (me.number == 0) Props().View().CallNamed(To::All, "UpdateDestructibleObjects", all);  // out of date
    me.Run(0.5f);
    if (me.number < 2) CHECK(standing() == whole - 2);
  });
}

TEST_CASE("a prop that somebody breaks just before the next map loads is missing from neither") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me, {.map = "NEWMARS"});
    const size_t whole = Props().GetDestructibleObjectsArray().size();
    const Ref<MatchManager> last = MatchManager::Instance;
    if (me.number == 0) RoomState::Set(&RoomState::TimeRemaining, 0.1f);
    me.Await([&] { return last->matchFinished; });
    me.Meet();
    if (me.number == 0) last->CallAll<&MatchManager::RpcLoadNextMap>("NEWMARS");
    me.Run(1.5f);
    if (me.number == 1) {
      Reachable("crate").GotHit(1000);
      CHECK(Props().GetDestructibleObjectsArray().size() == whole - 1);
    }
    me.Await([&] { return !last && !RoomClient::IsPaused(); });
    me.Run(0.5f);
    CHECK(Props().GetDestructibleObjectsArray().size() == whole);
  });
}

TEST_CASE("a lift is at the same height for everybody, whenever they came") {
  TestClients().Run(2, [](TestClient& me) {
    if (me.number == 1) me.Run(3);
    StartMatch(me, {.map = "MarsBase", .room = TestClient::RoomName});
    const auto& roots = Scenes::Active().Roots();
    const auto lift = std::ranges::find(roots, "Roof lift", [](const auto& root) { return root->name; });
    REQUIRE(lift != roots.end());
    me.Run(3);
    // It sets out from the roof at phase 0.
    constexpr double Rate = 0.4, FullTurn = 6.2831853;
    constexpr float Roof = 4.4f, Speed = 2.2f, Tolerance = 0.4f;
    const auto since = [] { return float(std::fmod(RoomClient::Time() * Rate, FullTurn) / Rate); };
    me.Await([&] { return since() > 0.8f && since() < 1.2f; });
    CHECK(std::abs((*lift)->Position().y - (Roof - Speed * since())) < Tolerance);
    me.Meet();
  });
}

TEST_CASE("what the master has ordered onto the map is fetched by who comes in later, too") {
  TestClients().Run(2, [](TestClient& me) {
    int downloads = 0;
    Web::standIn = [&](const WebRequest& request) {
      downloads += request.address.ends_with("get_scene_objects.php");
      return WebAnswer{"", "", 200};
    };
    if (me.number == 1) me.Meet();
    StartMatch(me, {.map = "NEWMARS", .room = TestClient::RoomName});
    if (me.number == 0) {
      Player::LocalPlayer->view->Call<&PlayerChat::RpcUpdateServerData>(To::All);
      me.Meet();
    }
    me.Await([&] { return downloads == 1; });
    me.Meet();
  });
}
