/*
 * Sets two robots at each other at close quarters and reads from the hit reports who was struck,
 * on which part and for how much. Saws, claws and grinders work by touch as soon as they are
 * fitted, so their tests only let time run; swords, fists and hammers land their blow a moment
 * after the shot, so those tests run on before they look. Most targets are placed and left to
 * settle before the weapon comes into play, which keeps the reports to what the blows did. Some
 * cases also follow the sound, the recoil, or a weapon swapped in mid-blow.
 */
#include <doctest/doctest.h>

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "sound/sound_source.h"
#include "support/gun_range.h"
#include "support/test_fight.h"
#include "weapons/guns/car_gun.h"
#include "weapons/guns/gun_pieces.h"
#include "weapons/guns/weapon_object.h"
#include "weapons/melee/melee.h"

using doctest::Approx;

// Both are held where they stand, so that neither blows nor recoil part them.
static Player& PlaceTarget(Range& range, Player& dealer, Vector3 place, int team = AlienTeam) {
  Player& target = PlaceRobot(Robots::Tank, {place}, team);
  // Lets both robots come to rest before they are frozen, as they would otherwise be held wherever
  // they were placed.
  range.Run(.5f);
  for (Player* robot : {&dealer, &target}) {
    robot->rigidbody->freezesPosition = robot->rigidbody->freezesRotation = true;
    // Far more than any of these tests can deal, so nobody dies and cuts the count of damage
    // short.
    robot->health = robot->maxHealthCached = 1e6f;
  }
  return target;
}

TEST_CASE("saws and claws do their damage a second to what they touch, at any frame rate") {
  struct Row {
    AddonType type;
    Vector3 target;
    float damage;
  };
  for (const Row& row : {Row{AddonType::Spinner, {3.3f, 0, .7f}, 46},
                         {AddonType::Spinner, {6, 0, 0}, 0},
                         {AddonType::Shredder, {0, 0, 4.4f}, 38},
                         {AddonType::Shredder, {0, 0, 6}, 38},
                         {AddonType::Shredder, {0, 0, 8}, 0},
                         {AddonType::Claw, {0, 0, 4.4f}, 90},
                         {AddonType::Jaw, {0, 0, 4.4f}, 90},
                         {AddonType::Claw, {0, 0, 7}, 0},
                         {AddonType::Claw, {0, 0, -4.4f}, 0}})
    for (const float rate : {30, 120}) {
      CAPTURE(NameOf(row.type));
      CAPTURE(row.target.z);
      Range range(rate);
      Player& dealer = PlaceOwnRobot();
      const Player& target = PlaceTarget(range, dealer, row.target);
      dealer.GetAddonOnSlot(0)->SetCustomization(PlayerCustomizables::Get(row.type));
      range.Run(2);
      float damage = 0;
      // A report about anyone but the target adds NAN, which spoils the sum and fails the check
      // below, even in the rows that expect 0.
      for (const auto& report : range.reports)
        damage += report.victim == &target ? report.explosiveOrHitDamage : NAN;
      // Two seconds were run, hence the half. doctest adds 1 to the size of the value before it
      // applies epsilon, so 46 may be off by almost 3, while 0 allows less than .07.
      CHECK(damage / 2 == Approx(row.damage).epsilon(.06));
    }
}

TEST_CASE("blades and claws on a walker reach the hulls below them") {
  constexpr int Antenna = 21;
  for (const auto& [type, place] :
       {std::pair(AddonType::Spinner, Vector3{3.3f, 0, 0}), std::pair(AddonType::Claw, Vector3{0, 0, 4.2f})})
    for (const BodyType hull : {BodyType::Buggy, BodyType::Standard, BodyType::Bot02}) {
      CAPTURE(NameOf(type));
      CAPTURE(NameOf(hull));
      Range range;
      Player& dealer = PlaceOwnRobot(Robots::Legs);
      Player& target = PlaceTarget(range, dealer, place);
      target.playerCustomization->SetCustomization(PlayerCustomizables::Get(hull), 0);
      // The hull is exchanged on a robot that already stands, so its parts have to be assembled
      // again before the blade can meet them.
      target.FinishAssembly();
      dealer.GetAddonOnSlot(0)->SetCustomization(PlayerCustomizables::Get(type));
      range.Run(1);
      REQUIRE(!range.reports.empty());
      // An antenna may be struck on the way, but after a second the blows must have got through to
      // some other part.
      CHECK(range.reports.back().hitIndex != Antenna);
    }
}

TEST_CASE("claws on a low hull bite walkers that it drives into, but nobody who flies above") {
  struct Row {
    MovementType movement;
    Vector3 target;
    float throttle;
  };
  // The walkers start 9 m ahead, beyond the claw's reach, so it takes the throttle to bring them
  // together. The helicopter hangs 3.5 m up and ahead, and the dealer stays where it is.
  for (const Row& row : {Row{MovementType::Legs, {0, 0, 9}, 1},
                         {MovementType::Walker, {0, 0, 9}, 1},
                         {MovementType::HelicopterHuman, {0, 3.5f, 3.5f}, 0}}) {
    CAPTURE(NameOf(row.movement));
    Range range;
    Player& dealer = PlaceOwnRobot(Robots::Tank);
    Player& target = PlaceRobot({.movementType = row.movement}, {row.target, About(Up, 90)});
    target.rigidbody->freezesPosition = target.rigidbody->freezesRotation = true;
    target.health = target.maxHealthCached = 1e6f;
    dealer.GetAddonOnSlot(0)->SetCustomization(PlayerCustomizables::Get(AddonType::Claw));
    Pilot::Current().stick = Vector2{0, row.throttle};
    range.Run(3);
    const auto bites = std::ranges::count(range.reports, WeaponType::Melee, &HitReport::weaponType);
    // The throttle doubles as the expected result: more than five bites in the rows that drive,
    // and no more than that in the row that doesn't. Counting melee reports alone leaves out other
    // kinds of damage.
    CHECK((bites > 5) == (row.throttle > 0));
  }
}

TEST_CASE("a saw rests until its robot has moved from where it came in") {
  Range range;
  Player& dealer = PlaceOwnRobot();
  PlaceTarget(range, dealer, {3.3f, 0, 0});
  dealer.GetAddonOnSlot(0)->SetCustomization(PlayerCustomizables::Get(AddonType::Spinner));
  // Set back before every frame, since the robot may otherwise be taken to have moved. The target
  // stands where a spinner would cut it, so the empty reports are due to this flag.
  range.beforeFrame = [&] { dealer.movedSinceSpawned = false; };
  range.Run(.5f);
  CHECK(range.reports.empty());
}

TEST_CASE("a grinder that meets a wall wears itself out and pushes its robot back") {
  Range range;
  Player& dealer = PlaceOwnRobot();
  dealer.GetAddonOnSlot(0)->SetCustomization(PlayerCustomizables::Get(AddonType::Shredder));
  range.Run(.5f);
  CHECK(range.reports.empty());
  // The wall is placed from where the drum is after settling, so that it meets the drum wherever
  // the addon carries it.
  const Vector3 drum = dealer.GetAddonOnSlot(0)->Shape()->Node("RadiusDamage")->Position();
  PlaceBlock({drum + Forward * 2.5f}, {10, 6, 4});
  range.Run(1);
  REQUIRE(!range.reports.empty());
  // A wall takes no damage, so the report names the grinder's own robot, with less than 1 a blow.
  CHECK(range.reports[0].victim == &dealer);
  CHECK(range.reports[0].explosiveOrHitDamage < 1);
  CHECK(dealer.Velocity().z <= 0);
  const SoundSource* drumSound = dealer.GetAddonOnSlot(0)->Object().FindBelow<SoundSource>();
  CHECK((drumSound && drumSound->IsPlaying()));
}

TEST_CASE("what stands on the deck takes less from blows that come from aside") {
  Range range;
  Player& dealer = PlaceOwnRobot();
  dealer.GetAddonOnSlot(0)->SetCustomization(PlayerCustomizables::Get(AddonType::Jumpshot));
  range.Run(.5f);
  Collider* spring = dealer.playerPartColliders.at(FirstAddonPart)->collider;
  const Vector3 middle = spring->Object().Position();
  const auto damageFrom = [&](Vector3 side) {
    // The hit is built by hand, so that only the side changes: the blow comes from 1 m off the
    // spring's middle, from above for the full 100 and from the right for half.
    const MeleeHit hit{{spring, middle, side, 1}, nullptr, FirstAddonPart};
    return DamageFrom(middle + side, hit, 100);
  };
  CHECK(damageFrom(Up) == Approx(100));
  CHECK(damageFrom(Right) == Approx(50));
}

TEST_CASE("a saw is heard while it cuts, and fades afterwards") {
  Range range;
  Player& dealer = PlaceOwnRobot();
  Player& target = PlaceTarget(range, dealer, {3.3f, 0, 0});
  dealer.GetAddonOnSlot(0)->SetCustomization(PlayerCustomizables::Get(AddonType::Spinner));
  range.Run(.5f);
  const SoundSource* saw = dealer.GetAddonOnSlot(0)->Object().FindBelow<SoundSource>();
  REQUIRE((saw && saw->IsPlaying()));
  // Takes away what the saw was cutting. The sound belongs to the dealer's addon, so the pointer
  // outlives the target and can be followed through the fade: near .45 after .8 s, silent after
  // 1.6 s.
  target.Object().Destroy();
  range.Run(.8f);
  CHECK(saw->volume == Approx(.45f).epsilon(.1));
  range.Run(.8f);
  CHECK_FALSE(saw->IsPlaying());
}

TEST_CASE("a lid shelters the core from a blade until it is broken") {
  constexpr int Core = 2, Lid = 20;
  OfflineMatch match({.bots = 1});
  Player &me = SpawnForFight(match), &foe = *me.enemyList.at(0);
  CarGun& gun = *me.ActiveCarGun();
  gun.SetWeaponType(WeaponType::T2Sword);
  match.Run(.5f);
  for (Player* robot : {&me, &foe})
    robot->rigidbody->freezesPosition = robot->rigidbody->freezesRotation = true;
  PlayerPartCollider &lid = *foe.playerPartColliders.at(Lid), &core = *foe.playerPartColliders.at(Core);
  const Vector3 below = gun.Object().Position() + Vector3{0, -.8f, .4f};
  foe.Object().MoveTo({{}, me.Object().WorldRotation()});  // with its turret behind the lid
  // The foe was just put at the origin, so the lid's position is its offset from the robot. Taking
  // that away from the wanted point brings the lid, and not the robot's own origin, to just below
  // the blade.
  foe.Object().MoveTo(below - lid.Object().Position());
  foe.shield = 0;
  foe.timeUntilRegen = foe.timeUntilShieldRegen = 100;
  // With the shield gone and regeneration put off, one blow is more than the lid can stand, and
  // the same swing can go on to the core. The order in the report, 20 before 2, shows that the lid
  // was struck first.
  lid.health = .9f * gun.weapon->damageCurve.At(0);
  const HitLog log;
  // Repeated before each frame, so that the gun stays aimed at the core throughout the swing.
  match.beforeFrame = [&] { me.gunTarget = core.Object().Position(); };
  gun.weaponObject->Shot();
  match.Run(.3f);
  std::string struck;
  for (const auto& report : log.reports) struck += Text(report.hitIndex, " ");
  CHECK(struck.starts_with("20 2 "));
}

TEST_CASE("fists and blades strike what is in reach") {
  struct Row {
    WeaponType type;
    float distance;
    int team;
    bool hits;
  };
  for (const Row& row : {Row{WeaponType::Puncher, 8, AlienTeam, true},
                         {WeaponType::Puncher, 12, AlienTeam, false},
                         {WeaponType::Puncher, 8, HumanTeam, false},
                         {WeaponType::Hammer, 5, AlienTeam, true},
                         {WeaponType::Hammer, 7.5f, AlienTeam, false},
                         {WeaponType::T2Sword, 5, AlienTeam, true}}) {
    CAPTURE(NameOf(row.type));
    CAPTURE(row.distance);
    Range range;
    Player& dealer = PlaceOwnRobot();
    CarGun& gun = *dealer.carGuns[0];
    gun.SetWeaponType(row.type);
    PlaceTarget(range, dealer, {.6f, 0, row.distance}, row.team);
    gun.weaponObject->Shot();
    range.Run(.5f);
    // Holds when there are reports exactly if the row expects a hit, and so guards the access to
    // the first report below.
    REQUIRE(range.reports.empty() != row.hits);
    // The damage is that of distance 0 at any reach: a fist that lands 8 m away hits as hard as
    // one at arm's length.
    if (row.hits) CHECK(range.reports[0].explosiveOrHitDamage == gun.weapon->damageCurve.At(0));
  }
}

// A found gun may take its place in the very frame in which the blow was to land.
TEST_CASE_FIXTURE(GunRange, "a blade that is taken off in mid-swing strikes nobody") {
  constexpr float JustBefore = GunPieces::TimeToStrike - 1e-4f;
  Gun().SetWeaponType(WeaponType::T2Sword);
  Run(1);
  // The swap is timed from the shot itself and falls a ten-thousandth of a second before the
  // strike, when the blow is already on its way. The cast picks the fixture's ShotLog part as the
  // listener.
  CarGun::fired.Subscribe(*static_cast<ShotLog*>(this), [this](const CarGun&, const GunShot&) {
    robot->After(JustBefore, [this] { Gun().SetWeaponType(WeaponType::MachineGun); });
  });
  Pilot::Current().SetShooting(true);
  REQUIRE(RunUntil([this] { return !shots.empty(); }, 2));
  Pilot::Current().SetShooting(false);
  Run(.3f);
  CHECK(Gun().weaponType == WeaponType::MachineGun);
}

TEST_CASE("a blow that costs the dealer the blade is the last one") {
  Range range;
  Player& dealer = PlaceOwnRobot();
  CarGun& gun = *dealer.carGuns[0];
  gun.SetWeaponType(WeaponType::T2Sword);
  PlaceTarget(range, dealer, {.6f, 0, 5});
  const Trackable listener;
  // Swaps the gun from within the report of the first hit. One swing can strike several parts, as
  // the lid and core above show, so it has to notice that its blade is gone before it deals the
  // next.
  HitReports::sent.Subscribe(listener, [&](const Player&, const Player&, const HitReport&) {
    gun.SetWeaponType(WeaponType::MachineGun);
  });
  gun.weaponObject->Shot();
  range.Run(.5f);
  CHECK(range.reports.size() == 1);
}

TEST_CASE("fists and blades strike the robot under the crosshair, however close it is") {
  using enum WeaponType;
  for (const WeaponType type : {Puncher, Hammer, T2Sword})
    for (const float aside : {-1.1f, .3f, 1.1f}) {
      CAPTURE(NameOf(type));
      CAPTURE(aside);
      GunRange range(type);
      Player& foe = PlaceRobot({.bodyType = BodyType::Angled}, {{aside, 0, 2.8f}, About(Up, 70)});
      for (Player* robot : {&foe, range.robot})
        robot->rigidbody->freezesPosition = robot->rigidbody->freezesRotation = true;
      // Brings the crosshair to the foe first, since the trigger is used here and the strike goes
      // where the robot aims.
      range.SettleOn(foe.centerPosition);
      range.HoldTrigger(.3f);
      CHECK(!range.reports.empty());
    }
}
