/*
 * Checks what shots, flashes and hits show, without comparing pictures. Drawn asks one of the
 * gathering functions, GatherEffects or GatherMarks, for the quads it would draw for a camera, and
 * returns the box around them, so tests can ask how far something reaches or whether anything is
 * there at all. Other tests look directly at the particles, sounds or shapes below a bullet or a
 * muzzle. Time has to run between a shot and the look at its traces, and again before they can be
 * expected to be gone.
 */
#include <doctest/doctest.h>

#include <set>

#include "assembly/player_part_collider.h"
#include "effects/decal_manager.h"
#include "effects/muzzle_flash.h"
#include "effects/particle_systems_manager.h"
#include "effects/placed_effects.h"
#include "environment/destructible_object.h"
#include "picture/effects/effect_pass.h"
#include "picture/effects/quads.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "sound/sound_source.h"
#include "support/pictures.h"
#include "support/shooting_range.h"

// Around all that would be drawn for a camera that looks along +z.
static Box Drawn(void (*gather)(EffectQuads&), Vector3 camera) {
  EffectQuads quads;
  quads.Begin({.pose = {camera}}, AllLayers);
  gather(quads);
  // Stays empty if no quad was gathered, which is how the tests tell that nothing is seen.
  Box box;
  for (const auto& quad : quads.All())
    for (const EffectCorner& corner : quad.corners)
      box.Grow(Vector3{corner.place.x, corner.place.y, corner.place.z});
  return box;
}

TEST_CASE("every shot is seen along its way and nowhere else, and leaves nothing behind") {
  // So high up that anything wrongly drawn near the origin lies 500 below the line of fire and
  // fails the check on the lowest point.
  constexpr Vector3 Muzzle{0, 500, 0}, Camera = Muzzle - Forward * 20;
  Range range(30);
  const TestDisplay display(16, 16);
  Player& shooter = PlaceRobot();
  PlaceBlock({Muzzle + Forward * 60}, {40, 200, 1});
  for (const WeaponType type : Enumerators<WeaponType>()) {
    // Weapons with a slower muzzle velocity, or none, are left out.
    if (PlayerCustomizables::Get(type).MuzzleVelocity() < 40) continue;
    CAPTURE(NameOf(type));
    const Bullet& bullet = FireAlong(shooter, type, Muzzle, Forward);
    range.Run(range.frameTime * 2);
    const Box seen = Drawn(GatherEffects, Camera);
    // What is drawn must reach the bullet itself, give or take half a metre, and not end somewhere
    // behind it.
    CHECK(seen.high.z >= bullet.flight.position.z - .5f);
    CHECK(seen.low.y > Muzzle.y - 9);
    range.RunUntil([&] { return !bullet.live; }, 2);
    // Smoke and sparks get three seconds to fade. Anything left would also be counted for the next
    // weapon, as the scene is shared.
    range.Run(3);
    CHECK(Drawn(GatherEffects, Camera).IsEmpty());
  }
}

TEST_CASE("a ball of plasma is seen even where effects are left out") {
  const TestDisplay display(16, 16);
  Range range;
  ParticleSystemsManager::ParticleQuality = 0;
  Bullet& bullet = FireAlong(PlaceRobot(), WeaponType::PlasmaRifle, Up * 50, Forward);
  range.Run(range.frameTime * 2);
  // The setting is static, so it is put back before the test ends, or later tests would run
  // without particles.
  ParticleSystemsManager::ParticleQuality = 10;
  CHECK(std::ranges::any_of(bullet.Object().AllBelow<Particles>(), &Particles::IsPlaying));
}

TEST_CASE("a muzzle flash goes with its gun, also if that was hidden when it first fired") {
  Range range;
  const TestDisplay display(16, 16);
  SceneObject& muzzle = Scenes::Active().Add("Muzzle");
  for (int type = 1; type <= int(MuzzleFlashType::HugeFire); type++) {
    CAPTURE(type);
    muzzle.SetActive(false);
    // The first flash of each type is asked for while the muzzle is inactive. The second one,
    // after it is shown again, must still work.
    MuzzleFlash::At(muzzle).ShowMuzzleFlashOfType(MuzzleFlashType(type), {});
    muzzle.SetActive(true);
    // Turned round, the gun points towards the camera, so the length of the flash can't help it to
    // reach further along z.
    muzzle.local = {Forward * 5, About(Up, 180)};
    MuzzleFlash::At(muzzle).ShowMuzzleFlashOfType(MuzzleFlashType(type), {});
    muzzle.local.position.z += 3;
    range.Run(range.frameTime);
    // The muzzle went from 5 to 8 after the flash began. One that stayed behind would be seen
    // around 5.
    CHECK(Drawn(GatherEffects, {}).high.z > 7.5f);
    // Lets this flash die away, or its quads could pass the check for the next type.
    range.Run(1);
  }
}

TEST_CASE("the blast of a large gun sweeps the ground, and only who sits behind it feels it") {
  for (const bool isMine : {false, true}) {
    Range range;
    const TestDisplay display(16, 16);
    SceneObject& muzzle = Scenes::Active().Add("Muzzle");
    MuzzleFlash::At(muzzle).ShowMuzzleFlashOfType(MuzzleFlashType::HugeFire, {.playerIsMine = isMine});
    muzzle.MoveTo({Up * 2 + Forward * 20, About(Up, 30)});
    // Shown again after the move, so the dust must be put on the ground below the new place: from
    // 2 up at 20 ahead to 0 at 20 ahead, whatever the turn of the muzzle.
    MuzzleFlash::At(muzzle).ShowMuzzleFlashOfType(MuzzleFlashType::HugeFire, {.playerIsMine = isMine});
    const SceneObject& dust = muzzle.FindBelow<MoveAndRotateToGround>()->Object();
    CHECK(Distance(dust.Position(), Forward * 20) < .1f);
    CHECK(dust.Find<Particles>()->IsPlaying());
    CHECK(muzzle.FindBelow<SoundSource>()->IsPlaying() == isMine);
  }
}

TEST_CASE("a crack of lightning gets more kinks as it is drawn out") {
  Range range(120);
  const TestDisplay display(16, 16);
  Bullet& bullet = FireAlong(PlaceRobot(), WeaponType::CrackL2, Up * 500, Forward);
  std::set<std::string> shapes;
  while (bullet.live && bullet.flight.age < .25f) {
    range.Run(range.frameTime);
    // A set keeps each shape's name once, so its size tells how many different shapes were shown
    // in the first quarter of a second.
    shapes.insert(bullet.Object().FindBelow<Visual>()->shape->name);
  }
  CHECK(shapes.size() == 3);
}

TEST_CASE("a robot keeps so many marks in all, wherever it was struck") {
  Range range;
  const TestDisplay display(16, 16);
  Player& target = PlaceRobot(Robots::Tank);
  range.Run(.5f);
  const auto strike = [&](int part, int times) {
    SceneObject& object = target.playerPartColliders.at(part)->Object();
    for (int i = 0; i < times; i++)
      DecalManager::AddHitToPlayer(object, target.centerPosition + Up * 2, Up,
                                   DecalManager::HitType::Scratch);
  };
  const auto marks = [] {
    EffectQuads quads;
    quads.Begin({.pose = {Forward * -20}}, AllLayers);
    GatherMarks(quads);
    return quads.All().size();
  };
  strike(HullPart, 15);
  CHECK(marks() == 15);
  strike(TurretPart, 15);
  // Of 30 strikes 21 marks remain. The limit spans the parts: counted for each part alone, all 30
  // would have stayed.
  CHECK(marks() == 21);
}

TEST_CASE("a rocket scorches the ground, but nothing that its blast may take away") {
  for (const bool breaks : {false, true}) {
    CAPTURE(breaks);
    Range range;
    const TestDisplay display(16, 16);
    SceneObject& floor = PlaceBlock({Forward * 20, {}}, {30, 1, 30}).Object();
    if (breaks) floor.Add<DestructibleObject>();
    FireAlong(PlaceOwnRobot(), WeaponType::RPG, Forward * 20 + Up * 10, -Up);
    range.Run(1);
    // The mark must be missing exactly when the floor has a DestructibleObject.
    CHECK(Drawn(GatherMarks, Up * 5).IsEmpty() == breaks);
  }
}

TEST_CASE("a hit leaves a mark that goes with the robot until it is cleared") {
  Range range;
  const TestDisplay display(16, 16);
  Player& shooter = PlaceOwnRobot();
  Player& target = PlaceRobot(Robots::Tank, {Forward * 15, About(Up, 180)});
  range.Run(.5f);
  FireAt(shooter, WeaponType::MachineGun, target);
  target.Object().MoveTo(Forward * 25);
  // The robot went from 15 to 25, and its front, which faces the shooter, is about 2 nearer. A
  // mark left in the world would still be near 13.
  CHECK(Drawn(GatherMarks, Up).low.z == doctest::Approx(23).epsilon(.03));
  target.figure->coat.opacity = 0;  // as one's own is in the sights
  CHECK(Drawn(GatherMarks, Up).IsEmpty());
  // Made visible again first, so that the next check can only be met by the turn.
  target.figure->coat.opacity = 1;
  target.Object().TurnTo({});  // seen from behind, a mark near an edge would stand out over it
  CHECK(Drawn(GatherMarks, Up).IsEmpty());
  target.Object().TurnTo(About(Up, 180));
  // The mark was only hidden while the robot faced away, not removed. ClearHits below does remove
  // it.
  CHECK(!Drawn(GatherMarks, Up).IsEmpty());
  DecalManager::ClearHits(target);
  CHECK(Drawn(GatherMarks, Up).IsEmpty());
}
