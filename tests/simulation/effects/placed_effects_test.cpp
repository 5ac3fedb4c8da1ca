/*
 * Plays small scenes through the effect components and checks what they leave in the world:
 * playing particles, a place, a rotation, a ground tint or a chosen mesh. Each case puts an effect
 * on an object, moves that object or its carrier, and lets some game time pass before it looks.
 * Only the mesh swap is called directly, so it needs no frame between a new length and its check.
 */
#include "effects/placed_effects.h"

#include <doctest/doctest.h>

#include "objects/scene.h"
#include "physics/collider.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/test_fight.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/bullet_pass_effect.h"

// Counts over all scenes, so fire left by an earlier shot would count as well.
static int Burning() {
  return std::ranges::count_if(Scenes::AllOf<Particles>(), [](const Particles* one) {
    return one->effect == "BulletBurner" && one->IsPlaying();
  });
}

TEST_CASE("a shot that flies through a fire burns from then on, and goes on") {
  const TestDisplay display(64, 36);
  OfflineMatch match;
  Player& me = SpawnForFight(match);
  SceneObject& fire = Scenes::Active().Add("Fire");
  fire.MoveTo(Vector3{0, 10, 20});
  fire.Add<BoxCollider>([](BoxCollider& box) {
    box.size = {4, 4, 1};
    box.isTrigger = true;
  });
  fire.Add<BulletPassEffect>();
  // The trigger box is 4 wide about x = 0, so a shot 5 to the side misses it and must not burn.
  for (const auto& [aside, burns] : {std::pair{0.f, 1}, {5.f, 0}}) {
    CAPTURE(aside);
    const Bullet& shot = Bullet::Fire({me, WeaponType::MachineGun, {aside, 10, 0}, Forward * 300});
    match.RunUntil([&] { return shot.Object().Position().z > 22; }, 1);
    CHECK(Burning() == burns);
    CHECK(shot.live);
    // Lets this shot and its flames go, or the next pass, which expects 0, would still find them.
    match.Run(5);
  }
}

TEST_CASE("an effect finds the ground below it, and its colour") {
  OfflineMatch match;
  SceneObject& object = Scenes::Active().Add("Fuel");
  object.MoveTo(Vector3{30, 3, 0});
  Particles& fuel = object.Add<Particles>();
  object.Add<MoveAndRotateToGround>([](MoveAndRotateToGround& one) { one.colorParticles = true; });
  SceneObject& high = Scenes::Active().Add("Balloon");
  high.MoveTo(Vector3{30, 50, 0});
  high.Add<MoveAndRotateToGround>();
  match.Run(.1f);
  CHECK(object.Position().y == doctest::Approx(0).epsilon(.01));
  CHECK(Angle(object.Ahead(), Up) < 1);
  CHECK(fuel.groundTint.has_value());
  CHECK(high.Position().y == 50);
}

TEST_CASE("an effect that has ridden along for a moment stays behind") {
  TestGame game;
  SceneObject& robot = Scenes::Active().Add("Robot");
  SceneObject& puff = robot.AddChild("Puff");
  puff.Add<ParticleInheritThenExit>().StartDelay();
  robot.MoveTo(Forward * 5);
  // The puff is carried to z = 5 and let go in this time, so the later move to 9 leaves it there.
  game.Run(.2f);
  robot.MoveTo(Forward * 9);
  game.Run(.1f);
  CHECK(puff.Position().z == doctest::Approx(5));
}

TEST_CASE("what must stay level gives way when its carrier leans, and a drawn out shape is swapped") {
  TestGame game;
  SceneObject& robot = Scenes::Active().Add("Robot");
  SceneObject& tank = robot.AddChild("Tank");
  tank.Add<TransformSlack>();
  robot.local.rotation = Euler({20, 70, 30});
  game.Run(.1f);
  CHECK(std::fabs(EulerOf(tank.WorldRotation()).z) < 12);
  CHECK(std::fabs(tank.Aside().y) < .2f);

  const Asset<Model> gnome = Assets::Find<Model>("accessory_garden_gnome"),
                     cone = Assets::Find<Model>("accessory_traffic_cone");
  Visual& shape = tank.Add<Visual>();
  ScaleChangeMesh& swap = tank.Add<ScaleChangeMesh>();
  swap.scaleForReference = robot;
  swap.meshScales = {{gnome, 1}, {cone, 4}};
  // The scale nearer to the carrier's length wins: 2.6 is 1.6 away from the gnome's 1 but 1.4 from
  // the cone's 4.
  for (const auto& [length, expected] : {std::pair{1.f, gnome}, {1.4f, gnome}, {3.f, cone}, {2.6f, cone}}) {
    CAPTURE(length);
    robot.localScale = {1, 1, length};
    swap.UpdateMesh();
    CHECK(shape.shape == expected);
  }
}
