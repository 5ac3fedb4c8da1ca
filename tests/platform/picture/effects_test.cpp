/*
 * Checks what the effect, ribbon and decal code hands over for drawing, by counting quads and
 * measuring where their corners lie; no pixels are compared. The small recipes that EffectGame
 * stores give round numbers to count with. A test plays something, lets game time pass with Run,
 * then calls Look, which gathers the quads afresh from a camera high above and sums them up. Look
 * doesn't advance time itself, so several calls in a row see the same moment.
 */
#include <doctest/doctest.h>

#include "base/clock.h"
#include "objects/scene.h"
#include "picture/decals.h"
#include "picture/effects/effect_pass.h"
#include "picture/effects/quads.h"
#include "picture/ground.h"
#include "picture/particles.h"
#include "picture/quality.h"
#include "picture/ribbons.h"
#include "support/pictures.h"
#include "support/test_game.h"

namespace {
// quads counts whole quads, while corners holds four entries for each of them, so a count of
// corners has to be divided by 4 before the two are compared.
struct Seen {
  size_t quads = 0;
  Box box;
  std::vector<EffectCorner> corners;
};

// Everything from far above, where nothing is out of view.
Seen Look(void (*gather)(EffectQuads&) = GatherEffects) {
  // From 60 up, a field of view of 120 degrees reaches 60 * tan(60°), about 104 units from the
  // centre, so movers that get to x = 40 stay in view.
  EffectQuads quads;
  quads.Begin({.pose = {{0, 60, 0}, Along(-Up, Forward)}, .fieldOfView = 120}, AllLayers);
  gather(quads);
  Seen seen{quads.All().size()};
  for (const EffectQuads::Quad& quad : quads.All())
    for (const EffectCorner& corner : quad.corners) {
      seen.box.Grow(Own(corner.place));
      seen.corners.push_back(corner);
    }
  return seen;
}

class EffectGame : public TestGame {
 public:
  EffectGame() {
    Put("effects", R"(
        effect blast pool=2 {
          burst n=10 scaled life=1
          burst n=1 delay=.5 life=1 lod=1
          burst n=3 life=1 hp=0,50
        }
        effect smoke {
          burst rate=20 life=1 size=.1 tint=main
        }
        effect flame {
          burst rate=20 life=1 size=.1 add
          burst n=1 size=.1 stays add
        }
        effect dust {
          burst n=1 stays add=0
        }
        effect tracer {
          ribbon time=.5 width=.1 travel=0,0,90
        }
        effect beam {
          arc to=0,0,3 width=.1
        }
        effect scorch item=8 {
          burst n=1 flat stays
        })");
  }
  // Gathering yields no quads without a display, as the test without one shows, so this member is
  // needed although nothing reads its pixels.
  TestDisplay display{16, 16};
  SceneObject& object = Scenes::Active().Add("mover");

  Particles& Play(const std::string& effect) {
    return object.Add<Particles>([&](Particles& particles) { particles.effect = effect; });
  }
  void Drive(float metres) {  // along x, in a second
    for (int i = 0; i < 60; i++) {
      object.local.position.x += metres / 60;
      Run(frameTime);
    }
  }
};
}  // namespace

TEST_CASE("An effect that is left to itself plays its parts in turn, and ends") {
  EffectGame game;
  Effects::Play("blast", Origin);
  // The counts follow from the recipe: 10 at the start, 11 once the delayed burst joins at .5, 1
  // at 1.2 when the first ten have outlived their life of 1, and 0 at 1.7, after that one ended at
  // 1.5.
  CHECK(Look().quads == 10);
  game.Run(.7f);
  CHECK(Look().quads == 11);
  game.Run(.5f);
  CHECK(Look().quads == 1);
  game.Run(.5f);
  CHECK(Look().quads == 0);
}

TEST_CASE("Health, the graphics level and the pool decide what is shown") {
  EffectGame game;
  Effects::Play("blast", Origin, {.health = 49});
  // Health 49 falls into hp=0,50, which adds 3 to the first 10. The delayed particle isn't due
  // yet.
  CHECK(Look().quads == 13);
  // With pool=2 the third blast pushes out the first, the one with 13 quads. Two of 10 remain, and
  // at .2 seconds no delayed burst has begun.
  for (int i = 0; i < 2; i++) {
    game.Run(.1f);
    Effects::Play("blast", Origin);
  }
  CHECK(Look().quads == 20);

  Effects::Clear();
  // A share of .35 leaves 3 of the 10 particles. By .7 seconds the delayed burst would make it 4,
  // but its lod=1 keeps it away at the low level.
  const Quality before =
      std::exchange(Quality::current, Quality{.level = QualityLevel::Low, .particleShare = .35f});
  Effects::Play("blast", Origin);
  game.Run(.7f);
  CHECK(Look().quads == 3);
  // Quality::current is shared by all tests, so it has to be put back. CHECK carries on after a
  // failure, so this line is reached even then.
  Quality::current = before;
}

TEST_CASE("Smoke stays behind a mover, light rides along") {
  EffectGame game;
  Particles& particles = game.Play("smoke");
  game.Drive(20);
  CHECK(Look().box.low.x < 1.5f);
  CHECK(Look().box.high.x > 18.5f);
  particles.effect = "flame";
  particles.Play();
  game.Drive(20);
  CHECK(Look().quads > 19);
  // The second drive ends at x = 40. Anything left behind on the way, old smoke included, would
  // pull the low side of the box under 39.
  CHECK(Look().box.low.x > 39);
}

TEST_CASE("Only what adds light shines by itself") {
  EffectGame game;
  Particles& particles = game.Play("dust");
  CHECK(Look().corners[0].kind.y == 1);  // the sun lights it
  particles.Clear();
  particles.effect = "flame";
  particles.Play();
  CHECK(Look().corners[0].kind.y == 0);
}

TEST_CASE("A stream has its rate at any frame rate") {
  for (const float frameTime : {1 / 12.f, 1 / 240.f}) {
    EffectGame game;
    game.frameTime = frameTime;
    game.Play("smoke").rateFactor = 2;
    game.Run(3);
    // A rate of 20 doubled, with a life of 1, keeps 40 alive once the first second is over. At 12
    // frames a second that means 3.33 births per frame, so fractions have to carry over.
    CHECK(std::abs(static_cast<int>(Look().quads) - 40) <= 1);
  }
}

TEST_CASE("Stopping lets particles finish, clearing and hiding take them away") {
  EffectGame game;
  Particles& particles = game.Play("flame");
  game.Run(120);
  const size_t all = Look().quads;
  CHECK(particles.IsPlaying());
  particles.Stop();
  CHECK_FALSE(particles.IsPlaying());
  // The particle that stays has no end of its own, so stopping removes it at once. The stream's 20
  // fade by age, and half a second later about 10 are left.
  CHECK(Look().quads == all - 1);
  game.Run(.5f);
  CHECK(std::abs(static_cast<int>(Look().quads) - 10) <= 1);
  particles.Clear();
  CHECK(Look().quads == 0);
  particles.Emit({5, 0, 0});
  game.Run(.5f);
  CHECK(Look().box.Middle().x == doctest::Approx(5).epsilon(.01));
  game.object.SetActive(false);
  game.object.SetActive(true);
  // No time passes between hiding and looking. The 1 is what flame shows the moment it starts
  // again: its single burst, before the stream has added anything.
  CHECK(Look().quads == 1);
}

TEST_CASE("A new tint colours only what is born afterwards") {
  EffectGame game;
  Particles& particles = game.Play("smoke");
  game.Run(.5f);
  particles.mainTint = {1, 0, 0};
  game.Run(.25f);
  const Seen seen = Look();
  const auto red =
      std::ranges::count_if(seen.corners, [](const EffectCorner& one) { return one.color.g == 0; }) / 4;
  // A quarter of a second at rate 20 gives 5 births after the change. The 10 from before must keep
  // their green, or they would be counted too.
  CHECK(std::abs(red - 5) <= 1);
  CHECK(seen.quads >= 15);
}

TEST_CASE("Ribbons lie on the way that was gone, and run out") {
  EffectGame game;
  std::function<void()> stop;
  SUBCASE("of an effect") {
    // doctest runs the whole test once per subcase, each time with a new game. The checks below
    // therefore hold for both ribbons, including the trail with its default settings.
    stop = [&particles = game.Play("tracer")] { particles.Stop(); };
  }
  SUBCASE("of a trail") {
    stop = [&trail = game.object.Add<TrailRibbon>()] { trail.isEmitting = false; };
  }
  game.Drive(20);
  // At 20 units a second, half a second of ribbon is 10 long. Approx allows epsilon * (1 + value),
  // here about .22.
  CHECK(Look().box.low.x == doctest::Approx(10).epsilon(.02));
  CHECK(Look().box.high.x == doctest::Approx(20).epsilon(.02));
  CHECK(Look().box.Size().z < .2f);
  stop();
  game.Run(.25f);
  // The points age on after the stop: at 1.25 seconds the oldest one left was laid at .75, where x
  // was 15.
  CHECK(Look().box.low.x == doctest::Approx(15).epsilon(.02));
  game.Run(.3f);
  CHECK(Look().quads == 0);
}

TEST_CASE("A beam reaches the end that it is given") {
  EffectGame game;
  game.Play("beam").beamEnd = Vector3{-12, 0, 0};
  game.Run(.1f);
  CHECK(Look().box.low.x == doctest::Approx(-12).epsilon(.01));
}

TEST_CASE("Decals move with their object, and the oldest give way") {
  EffectGame game;
  Decals& decals = game.object.Add<Decals>([](Decals& fresh) { fresh.capacity = 3; });
  for (int x = 0; x < 5; x++) decals.Add({x * 2.f, 0, 0}, .2f, 8, Up);
  // A mark without a direction must not be taken in. If it were, it would push out the one at x =
  // 4, and the middle below would be 14.
  decals.Add({}, 1, 8, {});
  game.object.local.position.x = 10;
  const Seen seen = Look(GatherMarks);
  CHECK(seen.quads == 3);
  // The marks at 4, 6 and 8 are left, and the object's move by 10 takes them to 14, 16 and 18.
  CHECK(seen.box.Middle().x == doctest::Approx(16).epsilon(.01));
}

TEST_CASE("Blasts in one place leave the soot of one, and those beside it their own") {
  EffectGame game;
  Decals& decals = game.object.Add<Decals>();
  // Marks pile up from call to call, so the order of the three blasts matters: each count includes
  // what the earlier ones left.
  const auto seenAfterBlastAt = [&](float x) {
    decals.Add({x, 0, 0}, 12, 8, Up);
    return Look(GatherMarks).quads;
  };
  const auto one = seenAfterBlastAt(0);
  CHECK(seenAfterBlastAt(1) == one);
  CHECK(seenAfterBlastAt(8) == 2 * one);
}

TEST_CASE("A large decal follows uneven ground") {
  EffectGame game;
  const Asset<Landscape> map = Assets::Find<Landscape>("TestField");
  game.object.Add<Ground>([&](Ground& ground) { ground.map = map; });
  const Vector3 place{0, map->HeightAt({0, 0, 75}), 75};
  game.object.Add<Decals>().Add(place, 14, 8, Up);
  const Seen seen = Look(GatherMarks);
  CHECK(seen.box.Size().y > .2f);
  for (const EffectCorner& corner : seen.corners) {
    const float above = corner.place.y - map->HeightAt(Own(corner.place));
    // The bounds keep the decal from sinking into the ground or floating visibly over it. The
    // inner brackets are needed because doctest can't take && apart.
    CHECK((above > 0 && above < .6f));
  }
}

TEST_CASE("Without a display an effect still knows when it is over") {
  TestGame game;
  Particles& particles =
      Scenes::Active().Add("hit").Add<Particles>([](Particles& fresh) { fresh.effect = "Explosion"; });
  game.Run(2);
  CHECK(particles.IsPlaying());
  CHECK(Look().quads == 0);
  game.Run(1);
  CHECK_FALSE(particles.IsPlaying());
}

TEST_CASE("Every effect shows something, and every kind has one") {
  TestGame game;
  TestDisplay display(16, 16);
  for (int kind = 0; kind < 34; kind++) CHECK(EffectFacts::OfKind(kind));
  for (const EffectFacts* effect : EffectFacts::All()) {
    CAPTURE(effect->name);
    EffectQuads quads;
    for (const bool isOwn : {true, false}) Effects::Play(*effect, Origin, {.isOwn = isOwn});
    size_t shown = 0;
    // At most 33 steps of .03, so an effect has about a second to show its first quad. The loop
    // ends at the first one seen.
    for (int i = 0; i < 33 && !shown; i++) {  // a slow source takes its time
      quads.Begin({.pose = {{1, 1, 12}, Along(-Forward)}}, AllLayers);
      GatherEffects(quads);
      shown += quads.All().size();
      game.Run(.03f);
    }
    CHECK(shown > 0);
    // The quads are still those of the last gathering, since Run doesn't refill them.
    for (const EffectQuads::Quad& quad : quads.All()) REQUIRE(IsFinite(Own(quad.corners[2].place)));
    // Without this, what is left of one effect would count as shown for the next.
    Effects::Clear();
  }
}
