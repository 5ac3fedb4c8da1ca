// LABELS real_time
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "assembly/vehicle_body_references.h"
#include "catalogue/player_customizables.h"
#include "catalogue/turret.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "picture/model.h"
#include "picture/visual.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "running_gear/wheel.h"
#include "support/test_fight.h"
#include "support/test_robots.h"
#include "weapons/bullets/hit_reports.h"
#include "wrecks/wreck_piece.h"

namespace {
// Shoots at single parts of a robot and checks what can be hit, what breaks, what is seen of it
// and what a new life restores. Most tests use this offline match with one bot: HitPart aims a
// report at a part by its index, and the listener set up in the constructor collects the resulting
// hits, from which HitPart reads the damage. The last two tests use two clients instead, to see
// that broken and exchanged parts agree between machines.
struct Duel : OfflineMatch, Trackable {
  // The base class is built before these run, so the bot is already there, and foe must stay
  // behind me because it is found through it.
  Player &me = SpawnForFight(*this), &foe = *me.enemyList.at(0);
  std::vector<RobotHit> hits;

  Duel() : OfflineMatch({.bots = 1}) {
    Player::gotHit.Subscribe(*this, [this](const RobotHit& hit) { hits.push_back(hit); });
  }
  PlayerPartCollider* Part(int index) const {
    const auto found = foe.playerPartColliders.find(index);
    return found == foe.playerPartColliders.end() ? nullptr : found->second.Get();
  }
  // Shield and health are set anew for each hit, so earlier shots don't wear the robot down.
  // Reading the last entry needs GotHit to have raised the event by the time it returns.
  float HitPart(int index, float healthShare = 1) {
    HitReport hit = HitOn(foe, WeaponType::MachineGun);
    hit.hitIndex = index;
    foe.shield = 0;
    foe.health = foe.maxHealthCached * healthShare;
    foe.GotHit(me, hit);
    return hits.back().damage;
  }
};
}  // namespace

TEST_CASE_FIXTURE(
    Duel, "each body has a core, a lid over it, an antenna, a bumper and wheels that shots can find") {
  const float onHull = HitPart(HullPart);
  for (const BodyType body : Enumerators<BodyType>()) {
    // Without addons nothing extra can stand between the shot and the part.
    foe.playerCustomization->Fit({.bodyType = body, .addons = {AddonType::None, AddonType::None}});
    Run(0.1f);
    INFO(NameOf(body));
    REQUIRE(Part(CorePart));
    for (const auto& [type, index] : {std::pair{PartType::FallOff, 20},
                                      {PartType::Antenna, 21},
                                      {PartType::Strong, 22},
                                      {PartType::Wheel, FirstWheelPart}}) {
      REQUIRE(Part(index));
      CHECK(Part(index)->partType == type);
      // From far outside, straight at it.
      const Vector3 middle = Part(index)->Object().Position();
      // Each part is tried from the side where it should lie open: the bumper from the front, the
      // antenna from behind, the wheel from its own side and the lid from above.
      const Vector3 side = type == PartType::Strong    ? foe.Object().Ahead()
                           : type == PartType::Antenna ? -foe.Object().Ahead()
                           : type == PartType::Wheel   ? -foe.Object().Aside()
                                                       : Up;
      const Vector3 from = middle + side * 20;
      // Starts 20 away and reaches 30, so it would pass 10 beyond the part's middle. The first
      // thing struck has to be the part itself, not something in front of it.
      const std::optional<Hit> hit = CastRay({from, Unit(middle - from)}, 30, {.layers = ShotLayers()});
      REQUIRE(hit);
      const PlayerPartCollider* found = hit->collider->Object().Find<PlayerPartCollider>();
      INFO(std::string(NameOf(type)), " behind ", found ? std::string(NameOf(found->partType)) : "", " ",
           hit->collider->Object().Parent()->name);
      CHECK(hit->collider->Object().Find<PlayerPartCollider>() == Part(index));
    }
  }
  CHECK(HitPart(CorePart) > onHull);
  CHECK(HitPart(22) < onHull);
  CHECK(hits.back().partFactor < 1);
}

TEST_CASE_FIXTURE(TestGame, "shots pass over a turret where one sees nothing of it from afar") {
  constexpr float Near = .2f;
  for (const TurretType type : Enumerators<TurretType>()) {
    const Asset<Model> turret = Assets::Find<Model>(PlayerCustomizables::Get(type).objectPrefab);
    Box seen;
    for (const Vector3 corner : turret->Skin(FarDetail).corners) seen.Grow(corner);
    // If the distant model ends at a height of 1, bounds up to 1.2 are accepted; higher ones would
    // stop shots where nothing is seen.
    CHECK_MESSAGE(turret->bounds.high.y < seen.high.y + Near, std::string(NameOf(type)));
  }
}

TEST_CASE_FIXTURE(Duel,
                  "a lid that is shot off falls to the ground and bares the core, which blows the robot up") {
  const int shotsToBreak = 80;
  Visual* lid = foe.vehicleBodyReferences->Piece("lid");
  REQUIRE(lid);
  // The limit ends the loop should the lid never break, and the check after it then fails.
  for (int shot = 0; shot < shotsToBreak && !Part(20)->destroyed; shot++) HitPart(20);
  CHECK(Part(20)->destroyed);
  CHECK(!lid->Object().IsActiveInScene());
  Run(3);
  const std::vector<WreckPiece*> fallen = Scenes::AllOf<WreckPiece>();
  REQUIRE(fallen.size() == 1);
  CHECK(fallen[0]->Object().Position().y > 0);
  CHECK(fallen[0]->Object().Position().y < 1);

  HitPart(CorePart);
  CHECK(!Part(CorePart)->destroyed);  // a sound robot isn't destroyed by one shot
  // The same shot as before, but at 15 percent health, is enough to break the core.
  HitPart(CorePart, .15f);
  CHECK(Part(CorePart)->destroyed);
  Run(4);
  // A broken core kills with a delay: the robot still lives after 4 seconds and is gone by 6.
  CHECK(foe.IsAlive());
  Run(2);
  CHECK(!foe.IsAlive());

  foe.RequestRespawnToMasterClient(-1);
  Run(6);
  CHECK(foe.IsAlive());
  CHECK(!Part(20)->destroyed);
  // The pointer was taken in the first life, so this also asks that the same lid is shown again
  // and not a new one.
  CHECK(lid->Object().IsActiveInScene());
}

TEST_CASE_FIXTURE(Duel, "a wheel that is shot to pieces no longer steers, until the next life") {
  // A reference to the live array, so the loop below sees at once when the wheel fails. Wheel 0 is
  // never shot and serves for comparison.
  const std::array<bool, MostWheels>& works = foe.carController->wheelWorking;
  for (const bool comesOnOthers : {false, true}) {
    INFO("comes back on other wheels: ", comesOnOthers);
    for (int shot = 0; shot < 80 && works[1]; shot++) HitPart(FirstWheelPart + 1);
    CHECK((works[0] && !works[1]));
    const auto isSeen = [&](int wheel) {
      const SceneObject& hitBox = Part(FirstWheelPart + wheel)->Object();
      const bool isThere = hitBox.FindAbove<Wheel>()->edge->IsActive();
      CHECK(hitBox.IsActive() == isThere);  // no shot hits where none is left
      return isThere;
    };
    CHECK((isSeen(0) && !isSeen(1)));
    CHECK(!Scenes::AllOf<WreckPiece>().empty());
    foe.GiveUp(foe);
    Run(6);
    // Fitted while the robot is dead, so the next life has to mend wheels that aren't the ones
    // that were shot.
    if (comesOnOthers) foe.playerCustomization->Fit({.movementType = MovementType::HugeWheels});
    foe.RequestRespawnToMasterClient(-1);
    Run(6);
    CHECK((works[1] && isSeen(1)));
  }
}

TEST_CASE("a piece that is shot off is gone on every machine") {
  TestClients().Run(2, [](TestClient& me) {
    constexpr int Lid = 20;
    // Everybody fights for themselves here, so the two clients are enemies.
    EnterMatchAlive(me, {.gamemode = Gamemode::FFA});
    EndProtection(me);
    Player &shooter = *Players::Find(1), &victim = *Players::Find(2);
    const auto isOff = [&] { return victim.playerPartColliders.at(Lid)->destroyed; };
    // Only the first client shoots. The second learns of the loss over the network, which is what
    // its wait below is for.
    for (int shot = 0; me.number == 0 && shot < 80 && !isOff(); shot++) {
      victim.shield = 0;
      victim.health = victim.maxHealthCached;
      HitReport hit = HitOn(victim, WeaponType::MachineGun);
      hit.hitIndex = Lid;
      victim.GotHit(shooter, hit);
    }
    me.Await(isOff);
    CHECK(!victim.vehicleBodyReferences->Piece("lid")->Object().IsActive());
  });
}

TEST_CASE("whoever changes robots twice at once is whole for the master too") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    Player& second = *Players::Find(2);
    if (second.isMine)
      for (const BodyType body : {BodyType::MiniBot, BodyType::SquareBot}) {
        // Both bodies are sent with no time between them, so news of the first may still be
        // arriving when the second is built.
        second.playerCustomization->Fit({.bodyType = body});
        second.FinishAssembly();
        second.PlayerCustomizationSync();
      }
    me.Await([&] { return second.body->TypeOfBody == BodyType::SquareBot; });
    me.Run(0.2f);
    // A part that kept the health of its namesake on the first body would differ from its full
    // value here.
    for (const auto& [index, part] : second.playerPartColliders) CHECK(part->health == part->startHealth);
    me.Meet();
  });
}
