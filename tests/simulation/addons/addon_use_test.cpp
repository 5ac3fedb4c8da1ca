/*
 * Plays the addons in real offline matches, mostly one player against one bot, and checks what
 * they do to the world. A test puts parts on the player, places both robots, presses the button
 * through the pilot and lets the match run before it looks at health, positions or the logged ends
 * of shots. Time passes just while the match runs, so the waits matter: robots have to settle,
 * addons have to become ready, and traces of one round have to be gone before the next.
 */
#include <doctest/doctest.h>

#include <numeric>

#include "addons/throwable.h"
#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "bots/bot_addons.h"
#include "camera/dazzle.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "input/pilot.h"
#include "items/item_pickup.h"
#include "objects/scene.h"
#include "player/network/fire_limits.h"
#include "sound/playback.h"
#include "support/recorder.h"
#include "support/shooting_range.h"
#include "support/test_fight.h"
#include "weapons/bullets/guided_shots.h"

using enum AddonType;

namespace {
// doctest builds a new one for each test case, so a case starts with a fresh match. The members
// depend on one another in this order: the match, then the player in it, then the first of that
// player's enemies.
struct Duel : HitLog {
  OfflineMatch match{{.bots = 1}};
  Player& me = SpawnForFight(match);
  Player& enemy = *me.enemyList[0];

  // Changes just slot 0 and assembles the robot anew. That assembly also takes in parts which were
  // set before the call, such as legs or an addon in slot 1. The slot is looked up last, when the
  // new addon is on the robot.
  AddonOnVehicle& Wear(AddonType type) const {
    me.playerCustomization->SetCustomization(PlayerCustomizables::Get(type), 0);
    me.FinishAssembly();
    return *me.GetAddonOnSlot(0);
  }
  // The player stands at the origin and looks along z, so a negative distance puts the enemy
  // behind it.
  void StandApart(float metres) {
    PutAt(me, {});
    PutAt(enemy, {{0, 0, metres}});
    match.Run(.5f);
  }
  // The match runs while the button is held. After the release no time has passed yet, so what
  // follows from letting go shows after a further run.
  void Press(float seconds) {
    Pilot::Current().UseAddon(0);
    match.Run(seconds);
    Pilot::Current().AddonRelease(0);
  }
};

// What to wait for after a press. The time in within starts when the button is let go.
struct Effect {
  AddonType addon;
  float enemyAt;
  float within;  // seconds
  std::function<bool(Duel&)> shows;
};

float Height(const Duel& duel) {
  return duel.me.Object().Position().y;
}
// Compares with full health and shield, so old damage counts as well. Fill the enemy up with
// SetMaxHealth before the moment that is to be tested.
bool HurtsEnemy(const Duel& duel) {
  return duel.enemy.health + duel.enemy.shield < duel.enemy.maxHealthCached + duel.enemy.maxShieldCached;
}
}  // namespace

TEST_CASE_FIXTURE(Duel, "each addon does its work when its button is pressed") {
  // SelfDestruct has to stay last, since it kills the player whom the others need.
  const std::vector<Effect> effects{
      {Jumpshot, 50, 2, [](Duel& duel) { return Height(duel) > 4; }},
      {LightSpeed, 80, 1, [](Duel& duel) { return duel.me.Velocity().z > 15; }},
      {Propeller, 50, 5, [](Duel& duel) { return Height(duel) > 6; }},
      {Forcefield, 50, .1f, [](Duel& duel) { return duel.me.forceFieldActive; }},
      {SonicBoom, 8, .5f, HurtsEnemy},
      {ExtraTurret, 30, 5, HurtsEnemy},
      {LaserBarrage, 50, 8, [](Duel& duel) { return duel.ends.size() == 40; }},
      {CompactMortar, 50, 8,
       [](Duel& duel) {
         // The last shell must come down within 30 of the enemy, who stands at 50.
         return duel.ends.size() == 4 && duel.ends.back().z > 20 && duel.ends.back().z < 80;
       }},
      {QuickBombs, 50, 6, [](Duel& duel) { return duel.ends.size() == 5 && duel.ends.back().z < -3; }},
      {Flares, 50, 1, [](Duel&) { return GuidedShots::Current().lockonDistractions.size() == 4; }},
      {IRSmoke, 50, 1, [](Duel& duel) { return GuidedShots::IsDazzled(duel.me); }},
      {SmokeGrenade, 50, 1, [](Duel&) { return Scenes::AllOf<Throwable>().size() == 1; }},
      {FlashGrenade, 50, 4, [](Duel&) { return Dazzle::Current().Opacity() > 0; }},
      {BulletBurner, 50, 1, [](Duel& duel) { return HasBurnerLit(duel.me); }},
      {SelfDestruct, 50, .5f, [](Duel& duel) { return !duel.me.IsAlive(); }},
  };
  for (const Effect& effect : effects) {
    CAPTURE(NameOf(effect.addon));
    const AddonOnVehicle& slot = Wear(effect.addon);
    StandApart(effect.enemyAt);
    enemy.SetMaxHealth();
    // Gives the new addon time to become ready and the shots of the one before time to end. The
    // log is emptied after that, so the counts above hold for one addon.
    match.Run(3);
    ends.clear();
    const int uses = slot.usesRemaining;
    Press(.3f);
    // The condition is looked at while the match runs, so an effect that soon passes is noticed
    // too.
    CHECK(match.RunUntil([&] { return effect.shows(*this); }, effect.within));
    if (effect.addon != SelfDestruct) CHECK(slot.usesRemaining == uses - 1);
    match.Run(.3f);
    // The second pair of brackets is needed, as doctest can't take apart an expression with || in
    // it.
    CHECK((enemy.IsAlive() || effect.addon == SelfDestruct));
  }
}

// The master of a room drops all other hits of peers, and a match against bots shows nothing of that.
TEST_CASE_FIXTURE(Duel, "whatever an addon hurts others with is known to come from it") {
  // Counts hits by the player with a weapon type that Carries doesn't find on the robot. The
  // comparison gives 0 or 1, which is added.
  int unknown = 0;
  HitReports::sent.Subscribe(*this, [&](const Player&, const Player& damager, const HitReport& hit) {
    unknown += &damager == &me && !Carries(me, hit.weaponType);
  });
  for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType::Addon)) {
    const AddonType type = static_cast<const Addon*>(part)->TypeOfAddon;
    if (type == SelfDestruct) continue;  // its wearer would miss the rest
    CAPTURE(NameOf(type));
    Wear(type);
    // Close enough for addons that have to touch the enemy.
    StandApart(3.5f);
    Press(.1f);
    // Both are healed every half second, so that neither dies in the 5 s during which the addon
    // may go on hurting.
    for (int i = 0; i < 10; i++) {
      for (Player* robot : {&me, &enemy}) robot->SetMaxHealth();
      match.Run(.5f);
    }
    // Reads the count and sets it back to 0, so one addon's hits are not held against the next.
    CHECK(std::exchange(unknown, 0) == 0);
  }
}

TEST_CASE_FIXTURE(Duel, "a burst of speed carries walkers along, too, whether they stand, walk or fall") {
  me.playerCustomization->SetCustomization(PlayerCustomizables::Get(MovementType::Legs), 0);
  // Pairs of height and stick: standing, walking ahead, and falling from 30.
  for (const auto& [height, stick] : {std::pair(0, 0), std::pair(0, 1), std::pair(30, 0)}) {
    CAPTURE(height);
    CAPTURE(stick);
    // Clears the rest left over from the round before, which would make the press do nothing.
    Wear(LightSpeed).ResetAddon();
    Pilot::Current().stick = Vector2{0, static_cast<float>(stick)};
    PutAt(me, {{0, 0, -100}});
    match.Run(1.5f);
    // Lifted after the wait, not before it, so the robot is still falling when the button is
    // pressed.
    if (height > 0) PutAt(me, {{0, static_cast<float>(height), -100}});
    // The burst has to add 15 to what the robot already had, so walking speed doesn't help to
    // pass.
    const float before = me.Velocity().z;
    Press(.4f);
    CHECK(me.Velocity().z > before + 15);
  }
}

TEST_CASE_FIXTURE(Duel, "a propeller also lifts who hasn't driven since the start") {
  me.RespawnThisPlayer();
  match.Run(1);  // it comes in with its saved parts
  // Has to follow the respawn, whose saved parts would take the propeller's place.
  Wear(Propeller);
  // Makes sure that the case is the intended one: the handbrake still holds a robot that hasn't
  // driven.
  REQUIRE(me.forceHandbrake);
  Press(3);
  CHECK(Height(*this) > 4);
}

TEST_CASE_FIXTURE(Duel, "a propeller doesn't carry on what has thrown its robot up") {
  // Goes into slot 1 without an assembly of its own, because Wear makes one for both slots.
  me.playerCustomization->SetCustomization(PlayerCustomizables::Get(Propeller), 1);
  Wear(Jumpshot);
  StandApart(150);
  match.Run(.6f);
  Press(.1f);
  // Pressed while the jump still carries the robot upwards, and not released, so the propeller
  // takes over a rising robot.
  Pilot::Current().UseAddon(1);
  CHECK(match.RunUntil([&] { return Height(*this) > 15; }, 3));
  // Here running out of time is the pass: within 6 s the robot must not get above 45, though it
  // did get above 15.
  CHECK(!match.RunUntil([&] { return Height(*this) > 45; }, 6));
}

TEST_CASE_FIXTURE(Duel, "a boom throws who stands on wheels or on legs") {
  Wear(SonicBoom);
  for (const MovementType movement : {MovementType::StandardWheels, MovementType::Legs}) {
    CAPTURE(NameOf(movement));
    enemy.playerCustomization->SetCustomization(PlayerCustomizables::Get(movement), 0);
    enemy.FinishAssembly();
    StandApart(8);
    // Lets the enemy come to rest on its new movement and the boom recover from the round before.
    match.Run(12);
    // Measured here because robots on wheels and on legs need not stand equally high.
    const float height = enemy.Object().Position().y;
    Press(.1f);
    CHECK(match.RunUntil([&] { return enemy.Object().Position().y > height + .8f; }, 1));
  }
}

TEST_CASE_FIXTURE(Duel, "who has found a second addon of a kind can use either") {
  for (const int slot : {0, 1}) {
    // The plus turns the lambda into a plain function pointer, so that both pairs have the same
    // type and can share a list.
    for (const auto& [type, works] :
         {std::pair(
              Forcefield, +[](const Player& robot) { return robot.forceFieldActive; }),
          std::pair(BulletBurner, &HasBurnerLit)}) {
      CAPTURE(slot);
      CAPTURE(NameOf(type));
      // Both slots hold the same addon, and just one of them is used. The slot of the outer loop
      // decides which.
      for (const int both : {0, 1})
        me.playerCustomization->SetCustomization(PlayerCustomizables::Get(type), both);
      me.FinishAssembly();
      match.Run(.6f);
      Pilot::Current().UseAddon(slot);
      match.Run(.1f);
      CHECK(works(me));
      // Switches the effect off, so that the next round can't pass on what this one lit.
      for (const int both : {0, 1}) me.GetAddonOnSlot(both)->ResetAddon();
      match.Run(.1f);
      CHECK(!works(me));
    }
  }
}

TEST_CASE_FIXTURE(Duel, "an addon has so many uses in a life, with a rest between them that kills shorten") {
  AddonOnVehicle& slot = Wear(SonicBoom);
  const Addon& boom = slot.Definition();
  match.Run(.6f);
  // Uses so far in this life. The slot counts downwards from usesPerLife.
  const auto uses = [&] { return boom.usesPerLife - slot.usesRemaining; };
  Press(.1f);
  CHECK(uses() == 1);
  // A second short of the rest, so the press after it must not count. The kill then shortens what
  // is left, and a press half a second later does count.
  match.Run(boom.timeBetweenUses - 1);
  Press(.1f);
  CHECK(uses() == 1);
  Destroy(enemy, me);
  match.Run(.5f);
  Press(.1f);
  CHECK(uses() == 2);

  // Two uses are already gone, so the last presses of this loop find the addon empty and must not
  // take the number below zero.
  for (int i = 0; i < boom.usesPerLife; i++) {
    match.Run(boom.timeBetweenUses);
    Press(.1f);
  }
  CHECK(slot.usesRemaining == 0);
  me.GiveUp(me);
  match.Run(.1f);
  Press(.1f);
  // Death has given the uses back, and the press just before has taken none of them.
  CHECK(slot.usesRemaining == boom.usesPerLife);  // the dead use nothing
}

TEST_CASE_FIXTURE(Duel, "nothing gets out of a force field") {
  for (const AddonType weapon : {Claw, Spinner, SonicBoom, ExtraTurret}) {
    for (const bool isShielded : {false, true}) {
      CAPTURE(NameOf(weapon));
      CAPTURE(isShielded);
      // The weapon goes into slot 0, where Press finds it, and the force field into slot 1.
      for (const int slot : {0, 1})
        me.playerCustomization->SetCustomization(PlayerCustomizables::Get(slot == 0 ? weapon : Forcefield),
                                                 slot);
      me.FinishAssembly();
      // Kept 200 away until the field is up, so that the weapon can't hurt the enemy before the
      // field could stop it.
      PutAt(me, {{0, 0, 200}});
      PutAt(enemy, {});
      match.Run(.6f);
      if (isShielded) Pilot::Current().UseAddon(1);
      match.Run(.1f);
      // The spinner is tried with the enemy beside the robot, the others with the enemy straight
      // ahead.
      PutAt(me, {weapon == Spinner ? Vector3{-3.3f, 0, 0} : Vector3{0, 0, -4.4f}});
      enemy.SetMaxHealth();
      Press(1);
      CHECK(HurtsEnemy(*this) != isShielded);
      // Healed again, so that the check after the ramming isn't decided by what the weapon did.
      enemy.SetMaxHealth();
      enemy.GotHit(me, HitOn(enemy, WeaponType::RAM, 30));
      CHECK(HurtsEnemy(*this) != isShielded);
      // Takes the field down before the next round, which may be one without it.
      me.GetAddonOnSlot(1)->ResetAddon();
    }
  }
}

TEST_CASE_FIXTURE(Duel, "bombs out of the back land behind their robot, also while it backs off") {
  me.playerCustomization->SetCustomization(PlayerCustomizables::Get(MovementType::Legs), 0);
  Wear(QuickBombs);
  PutAt(me, {{0, 1, 100}});
  PutAt(enemy, {{150, 0, 0}});
  // Backs off along the line on which the bombs fall, so it drives towards them. The 1.5 s bring
  // it up to speed before the press.
  Pilot::Current().stick = Vector2{0, -1};
  match.Run(1.5f);
  me.SetMaxHealth();
  ends.clear();
  Press(.2f);
  match.Run(2.5f);
  CHECK(ends.size() == 5);
  // None of its own five bombs may have touched the robot, which was filled up just before.
  CHECK(me.health + me.shield == doctest::Approx(me.maxHealthCached + me.maxShieldCached));
}

TEST_CASE_FIXTURE(Duel, "what leans out of the guns' way fires where it does upright") {
  PutAt(enemy, {{150, 0, 150}});
  // How far ahead the first shot should come down, in the robot's own space. Bombs land behind it,
  // hence the minus.
  for (const auto& [type, ahead] : {std::pair(QuickBombs, -11), std::pair(CompactMortar, 45)}) {
    CAPTURE(NameOf(type));
    Wear(type);
    PutAt(me, {{}, About(Up, 180)});  // the guns go on pointing the old way, now over the stern
    match.Run(1);
    ends.clear();
    Press(.2f);
    match.Run(6);
    REQUIRE(!ends.empty());
    // The robot has been turned by 180 degrees, so in world space the signs would be the other way
    // round.
    const Vector3 end = me.Object().ToLocal(ends[0]);
    // The epsilon is relative: it allows about 4.6 either way at 45 and about 1.2 at 11.
    CHECK(end.z == doctest::Approx(ahead).epsilon(.1));
    CHECK(std::fabs(end.x) < 6);
  }
}

TEST_CASE_FIXTURE(
    Duel, "light rain comes down around its robot, also on a slope, and none bursts on the roof over it") {
  Wear(LaserBarrage);
  PutAt(enemy, {{150, 0, 150}});
  const Pose slope{{-100, 0, 0}, About(Right, -12)};
  // The block is 2 thick and sunk by 1, so its upper face lies exactly in the plane of the slope.
  PlaceBlock(slope * Pose{{0, -1, 0}, {}}, {60, 2, 60});
  PutAt(me, slope * Pose{{0, .3f, 8}, {}});
  match.Run(1);
  // Remembered before the shots fall, in case the robot slides on the slope meanwhile.
  const Vector3 place = me.centerPosition;
  ends.clear();
  Press(.2f);
  match.Run(7);
  REQUIRE(ends.size() == 40);
  // The mean of the ends has to lie near the robot. Single shots may scatter further. Dividing by
  // 40 relies on the count required above.
  CHECK(Distance(std::accumulate(ends.begin(), ends.end(), Vector3{}) / 40, place) < 8);

  // A roof whose underside is 5.5 above the ground. Shots that burst on it would hurt the robot
  // beneath, so its health tells.
  PlaceBlock({{100, 6, 0}, {}}, {40, 1, 40});
  Wear(LaserBarrage).ResetAddon();
  PutAt(me, {{100, 0, 0}});
  me.SetMaxHealth();
  Press(.2f);
  match.Run(3);
  CHECK(me.HealthAndShieldPercentage() > 99);
}

TEST_CASE_FIXTURE(Duel, "bots use on an enemy only what comes down there") {
  struct Chance {
    AddonType addon;
    Vector3 hits, misses;
  };
  // For each addon a place where its shots come down and one that they miss, both relative to a
  // player at the origin who looks along z.
  for (const Chance& chance : {Chance{CompactMortar, {0, 0, 45}, {0, 0, 25}},
                               {QuickBombs, {0, 0, -10}, {-10, 0, -2}},
                               {LaserBarrage, {-10, 0, 0}, {0, 0, 22}}}) {
    CAPTURE(NameOf(chance.addon));
    const AddonOnVehicle& slot = Wear(chance.addon);
    const int uses = slot.usesRemaining;
    PutAt(me, {});
    // The miss comes first, so the one use is still there for the hit. In the check hits counts as
    // 0 or 1: the uses stay the same, then drop by one.
    for (const bool hits : {false, true}) {
      PutAt(enemy, {hits ? chance.hits : chance.misses});
      match.Run(.6f);
      // The bots' own choice, called for the player, so no bot has to be brought into position.
      UseAddons(me);
      CHECK(slot.usesRemaining == uses - hits);
    }
  }
}

TEST_CASE("an intern shoots at who is in sight, wherever others are") {
  OfflineMatch match({.bots = 3});
  Player& me = SpawnForFight(match);
  me.playerCustomization->SetCustomization(PlayerCustomizables::Get(ExtraTurret), 0);
  me.FinishAssembly();
  // Each enemy in turn is the near one at 30, while the rest stand at 180. A turret that kept to
  // one entry of the list would fail in some round.
  for (Player* near : me.enemyList) {
    CAPTURE(near->playerID);
    PutAt(me, {});
    for (Player* enemy : me.enemyList) PutAt(*enemy, {{0, 0, enemy == near ? 30.f : 180.f}});
    match.Run(.6f);
    near->SetMaxHealth();
    // Ends the turret of the round before and its rest, so a new one can be set out now.
    me.GetAddonOnSlot(0)->ResetAddon();
    Pilot::Current().UseAddon(0);
    match.Run(4);
    Pilot::Current().AddonRelease(0);
    CHECK(near->health + near->shield < near->maxHealthCached + near->maxShieldCached);
  }
}

TEST_CASE_FIXTURE(Duel, "a kill shortens an addon's rest, but not its work") {
  Wear(Forcefield);
  match.Run(.6f);
  Press(.1f);
  // The kill comes while the field is up. If it shortened the work as it does the rest, the field
  // would be down 1.5 s later.
  Destroy(enemy, me);
  match.Run(1.5f);
  CHECK(me.forceFieldActive);
}

TEST_CASE_FIXTURE(Duel, "some addons get their uses back in time, but never more than they hold") {
  const AddonOnVehicle& slot = Wear(Flares);
  const Addon& flares = slot.Definition();
  match.Run(.6f);
  Press(.1f);
  CHECK(slot.usesRemaining == flares.maxUsesAtATime - 1);
  // Time enough for two reloads although one use is missing, so the check also shows that the
  // number stops at its maximum.
  match.Run(2 * flares.timeBetweenUseReload);
  CHECK(slot.usesRemaining == flares.maxUsesAtATime);
}

TEST_CASE_FIXTURE(Duel, "no addon wrecks a sound robot in one use, however well it is placed") {
  // The distance is chosen for each addon so that much of it hits. Bombs need the enemy behind,
  // hence -7.
  for (const auto& [type, enemyAt] : {std::pair(ExtraTurret, 12), std::pair(LaserBarrage, 6),
                                      std::pair(CompactMortar, 42), std::pair(QuickBombs, -7)}) {
    CAPTURE(NameOf(type));
    Wear(type);
    enemy.playerCustomization->SetCustomization(PlayerCustomizables::Get(BodyType::ProtoM2Mini), 0);
    enemy.FinishAssembly();
    StandApart(enemyAt);
    match.Run(2);
    // The enemy starts whole. The 14 s after the press let the use run its full course.
    enemy.SetMaxHealth();
    Press(.2f);
    match.Run(14);
    CHECK(enemy.IsAlive());
  }
}

TEST_CASE_FIXTURE(Duel, "nothing goes on once the addon is gone or its robot is dead") {
  // Death comes second, as the first round needs a living player.
  for (const bool dies : {false, true}) {
    CAPTURE(dies);
    for (const AddonType type : {Forcefield, LaserBarrage, FlashGrenade, Propeller}) {
      Wear(type);
      match.Run(.6f);
      Pilot::Current().UseAddon(0);
      match.Run(.1f);
      // In the first round the addon is taken off while it works. In the second the next addon
      // replaces it, and death meets the last one.
      if (!dies) Wear(None);
    }
    if (dies) me.GiveUp(me);
    match.Run(.5f);
    // Shots already in the air have had half a second to land. Of a full laser barrage 40 would
    // follow, so fewer than 8 means that it has stopped.
    ends.clear();
    match.Run(8);
    CHECK(!me.forceFieldActive);
    CHECK(ends.size() < 8);
    CHECK(Scenes::AllOf<Throwable>().empty());
    CHECK(Height(*this) < 1);
  }
}

TEST_CASE_FIXTURE(Duel, "a flash that is thrown at an enemy goes off before it") {
  StandApart(12);
  // Placed and thrown directly, without an addon or its button, so that the direction is exact.
  Throwable& flash = *Assets::Find<Template>("thrown_flash_grenade")->Place({}).Find<Throwable>();
  flash.Throw(me, me.centerPosition,
              Unit(enemy.centerPosition + Up - me.centerPosition) * Throwable::ThrowSpeed);
  match.Run(.4f);
  REQUIRE(Scenes::AllOf<Throwable>().size() == 1);
  // Between 8.5 and the enemy at 12: it has come close but not flown past.
  CHECK(flash.Object().Position().z > 8.5f);
  CHECK(flash.Object().Position().z < enemy.centerPosition.z);
  CHECK(!HurtsEnemy(*this));
}

TEST_CASE_FIXTURE(Duel, "a flash blinds the living, not the dead, whose next life would begin in it") {
  match.Run(4);  // before, newcomers are spared
  for (const bool isDead : {false, true}) {
    CAPTURE(isDead);
    if (isDead) me.GiveUp(me);
    Throwable& flash = *Assets::Find<Template>("thrown_flash_grenade")->Place({}).Find<Throwable>();
    // Without any speed, it drops from 3 up and 10 ahead, where the player is looking.
    flash.Throw(enemy, {0, 3, 10}, {});
    match.Run(2);
    CHECK((Dazzle::Current().Opacity() > 0) != isDead);
    // Lets the dazzle fade, since what is left of it would count against the dead in the second
    // round.
    match.Run(5);
  }
}

TEST_CASE_FIXTURE(Duel, "mines, force fields and abilities are heard") {
  const Recorder recorder(match);
  // Looks through the sounds that exist at this moment, so it has to be asked soon after the deed.
  const auto isHeard = [](std::string_view name) {
    return std::ranges::any_of(Playback::All(), [&](const Playback& one) { return one.sound->name == name; });
  };
  match.Run(2);  // before, a match is silent
  // Raised by hand, as the sound hangs on the event and not on a certain ability.
  Player::usedAbility.Raise(me);
  CHECK(isHeard("radar_ping"));
  Wear(Forcefield);
  Press(.1f);
  CHECK(isHeard("shield_up"));
  Wear(MineDeploy);
  Press(.2f);
  CHECK(match.RunUntil([&] { return isHeard("mine_beep"); }, 1));
}

TEST_CASE_FIXTURE(Duel, "mines wait for enemies, make room for new ones, and can be shot") {
  const AddonOnVehicle& slot = Wear(MineDeploy);
  // Refers to the living list, so its size follows the match.
  const auto& items = ItemPickup::Instance->droppedItems;
  StandApart(80);
  Press(.2f);
  REQUIRE(items.size() == 1);
  // A copy of the ID, because the mine itself is going to disappear.
  const std::string oldest = items[0]->uniqueID;
  // Four more mines at 20, 40, 60 and 80 along x. That makes five laid, of which four stay, and
  // the one at the origin gives way.
  for (int mine = 1; mine < 5; mine++) {
    PutAt(me, {{mine * 20.f, 0, 0}});
    match.Run(slot.Definition().timeBetweenUses);
    Press(.2f);
  }
  CHECK(items.size() == 4);
  CHECK(!ItemPickup::Instance->Find(oldest));

  PutAt(me, {{0, 0, -80}});
  match.Run(1);
  CHECK(items.size() == 4);  // one's own don't mind
  // One beside the mine at 20 and far from the rest, so exactly one goes off.
  PutAt(enemy, {{21, 0, 0}});
  match.Run(.5f);
  CHECK(items.size() == 3);
  CHECK(HurtsEnemy(*this));
  CHECK(enemy.IsAlive());

  // A bullet of the enemy's, straight down from 9 above the mine. At a speed of 300 it arrives
  // after 0.03 s.
  Bullet::Fire({enemy, WeaponType::MachineGun, items[0]->Object().Position() + Up * 9, Up * -300});
  match.Run(.5f);
  CHECK(items.size() == 2);
}

TEST_CASE("mines don't go off under old mates when who has laid them changes sides") {
  OfflineMatch match({.bots = 3});
  Player& me = SpawnForFight(match);
  me.playerCustomization->SetCustomization(PlayerCustomizables::Get(MineDeploy), 0);
  me.FinishAssembly();
  // The team list also holds the player, who has to be skipped. One star is for the iterator and
  // one for the pointer in the list.
  Player& mate = **std::ranges::find_if(me.teamList, [&](const Player* robot) { return robot != &me; });
  PutAt(me, {});
  match.Run(.6f);
  Pilot::Current().UseAddon(0);
  match.Run(1.5f);
  PutAt(mate, {{3, 0, 0}});
  match.Run(.3f);
  // The mate stands 3 away and the mine is still there, so mates don't set it off before the
  // change of sides.
  REQUIRE(ItemPickup::Instance->droppedItems.size() == 1);
  // The teams are 0 and 1, so this gives the other one.
  me.PublishTeam(1 - me.team);
  match.Run(.3f);
  // The mine has to vanish with the change, and the check on the mate's health shows that it did
  // so without going off.
  CHECK(ItemPickup::Instance->droppedItems.empty());
  CHECK(mate.HealthAndShieldPercentage() > 99);
}
