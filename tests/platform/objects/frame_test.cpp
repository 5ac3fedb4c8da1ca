#include "objects/routine.h"
#include "stage.h"

COMPONENT(Diary);

class EarlyDiary : public Diary {
  MEMBERS(EarlyDiary, Diary);
  static constexpr int order = -1;
};
COMPONENT(EarlyDiary);

TEST_CASE("A frame calls its phases in order, and classes by their order within a phase") {
  Stage stage;
  SceneObject& object = Scenes::Active().Add("object");
  object.Add<Diary>().page = "b:";
  object.Add<EarlyDiary>().page = "a:";
  Diary::Read();

  Game::RunFrame(0.02f);
  CHECK(Diary::Read() == "b:first a:first a:step b:step a:update b:update a:late b:late ");
  Game::RunFrame(0.001f);  // too short for a physics step
  CHECK(Diary::Read() == "a:update b:update a:late b:late ");
  object.Destroy();
  Game::RunFrame(0.001f);
  CHECK(Diary::Read() == "a:update b:update a:late b:late b:off a:off b:destroyed a:destroyed ");
  Game::RunFrame(0.001f);
  CHECK(Diary::Read() == "");
}

TEST_CASE("Time can stand still, and a slow frame counts for a tenth of a second") {
  Stage stage;
  Game::RunFrame(5);
  CHECK(Clock::Now() == doctest::Approx(0.1f));
  CHECK(Clock::Unscaled() == doctest::Approx(5));
  Clock::timeScale = 0;
  Game::RunFrame(0.05f);
  CHECK(Clock::FrameTime() == 0);
  CHECK(Clock::Now() == doctest::Approx(0.1f));
}

class Bomb : public Component {
  MEMBERS(Bomb);
  int ticks = 0;
  void Tick() {
    ticks++;
    if (ticks == 2) Cancel(&Bomb::Explode);
    if (ticks == 3) Object().Destroy();
  }
  void Explode() { ticks = 100; }
};
COMPONENT(Bomb);

TEST_CASE("Delayed calls run on while their object is hidden, and end with it") {
  Stage stage;
  const Ref<SceneObject> object = Scenes::Active().Add("bomb");
  const Ref<Bomb> bomb = object->Add<Bomb>();
  bomb->Every(0.05f, &Bomb::Tick);
  bomb->After(0.12f, &Bomb::Explode);
  CHECK(bomb->IsPending(&Bomb::Explode));
  object->SetActive(false);

  Game::RunFrame(0.06f);
  CHECK(bomb->ticks == 1);
  Game::RunFrame(0.05f);
  CHECK(bomb->ticks == 2);
  CHECK(!bomb->IsPending(&Bomb::Explode));
  Game::RunFrame(0.05f);
  CHECK(!bomb);
  CHECK(bomb.WasSet());
  CHECK(!object);
  Game::RunFrame(0.1f);
}

TEST_CASE("A repeated call that a slow frame has missed isn't made up for while time stands still") {
  Stage stage;
  Bomb& bomb = Scenes::Active().Add("bomb").Add<Bomb>();
  bomb.Every(0.03f, &Bomb::Tick);
  Game::RunFrame(0.1f);
  Clock::timeScale = 0;
  Game::RunFrame(0.1f);
  CHECK(bomb.ticks == 1);
}

class Walker : public Component {
  MEMBERS(Walker);
  std::string steps;
  static inline int cleaned = 0;
  struct Cleaner {
    ~Cleaner() { cleaned++; }
  };
  Routine Walk(std::string name) {
    const Cleaner cleaner;
    steps += name + "1 ";
    co_await NextFrame();
    steps += name + "2 ";
    co_await Seconds(0.05f);
    steps += name + "3 ";
    co_await Until([this] { return mayEnd; });
    steps += name + "4 ";
  }
  Routine StopItself() {
    const Cleaner cleaner;
    co_await NextFrame();
    own.Stop();
    steps += "stopping ";
    co_await NextFrame();
    steps += "never ";
  }
  bool mayEnd = false;
  Routine own;
};
COMPONENT(Walker);

TEST_CASE("Routines wait, and clean up however they end") {
  Stage stage;
  const Ref<SceneObject> object = Scenes::Active().Add("walker");
  Walker& walker = object->Add<Walker>();
  Walker::cleaned = 0;

  const Routine whole = walker.Walk("a");
  Routine stopped = walker.Walk("b");
  CHECK(std::exchange(walker.steps, "") == "a1 b1 ");
  stopped.Stop();
  CHECK(!stopped.IsRunning());
  CHECK(Walker::cleaned == 1);
  Game::RunFrame(0.01f);
  CHECK(std::exchange(walker.steps, "") == "a2 ");
  Game::RunFrame(0.06f);
  CHECK(std::exchange(walker.steps, "") == "a3 ");
  walker.mayEnd = true;
  Game::RunFrame(0.01f);
  CHECK(std::exchange(walker.steps, "") == "a4 ");
  CHECK(!whole.IsRunning());
  CHECK(Walker::cleaned == 2);

  walker.own = walker.StopItself();
  Game::RunFrame(0.01f);
  Game::RunFrame(0.01f);
  CHECK(std::exchange(walker.steps, "") == "stopping ");
  CHECK(Walker::cleaned == 3);

  const Routine orphan = walker.Walk("c");
  object->Destroy();
  Game::RunFrame(0.01f);
  CHECK(!orphan.IsRunning());
  CHECK(Walker::cleaned == 4);
}

TEST_CASE("A delayed action runs once, unless all of its owner's calls are cancelled") {
  Stage stage;
  Bomb& bomb = Scenes::Active().Add("bomb").Add<Bomb>([](Bomb& made) { made.ticks = 10; });
  bomb.After(0.05f, [&] { bomb.ticks++; });
  bomb.After(0.3f, [&] { bomb.ticks = 0; });
  stage.Run(0.2f);
  bomb.CancelAll();
  stage.Run(0.2f);
  CHECK(bomb.ticks == 11);
}
