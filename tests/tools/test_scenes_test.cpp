// Each scene of the developers starts, and what stands in it does its work.
#include <doctest/doctest.h>

#include "backend/account/account_state.h"
#include "base/log.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "picture/camera.h"
#include "support/screen.h"
#include "support/test_game.h"

namespace {
// Gathers the log as text, for scenes that report through it. It subscribes before a test calls
// Load, so lines written while the scene starts are counted too.
struct LoggedScene : TestGame {
  Trackable listener;
  std::string log;
  LoggedScene() {
    Log::written.Subscribe(listener, [this](LogLevel, const std::string& line) { log += line + "\n"; });
  }
  // Two finds cut the log into three pieces, hence the minus one.
  size_t Said(std::string_view text) const { return Split(log, text).size() - 1; }
};
}  // namespace

TEST_CASE_FIXTURE(LoggedScene, "the orbit turns, compares two ways and hides what is for others") {
  // Set before Load, so that the scene already finds this name when it starts.
  AccountState::Current().loggedInUsername = "ADA";
  Load("orbit");
  Run(1);
  const Vector3 before = Camera::Main()->Object().Position();
  Run(1);
  // The angle is seen from the world's origin. The tolerance is about 0.1 * 21, so some 18 to 22
  // degrees in the second pass.
  CHECK(Angle(before, Camera::Main()->Object().Position()) == doctest::Approx(20).epsilon(0.1));
  CHECK(Said("Method 1 took: ") == 2);
  CHECK(Said("Method 2 took: ") == 2);
  CHECK(Said("rendTEST: ") >= 60);
  CHECK_FALSE(Scenes::Active().Roots().back()->At("/OnlyForEditors"));
  CHECK(Scenes::Active().Roots().back()->At("/OnlyForAda")->IsActive());
  Click("Screen/Sky");
  CHECK(TextAt("Screen/Sky") == "BLURRED CUBEMAP");
}

TEST_CASE_FIXTURE(LoggedScene, "rays find bodies that leap about") {
  Load("raycasts");
  Run(5);
  CHECK(Said("Resetting all") == 1);
  CHECK(Said("POSITION (") > 290);
  // Means something only with the line above, which proves that many positions were reported.
  CHECK(Said("Did not hit!") == 0);
}

TEST_CASE_FIXTURE(LoggedScene, "clicks reach the ground, whose cover the feeler names") {
  Load("clicks");
  Run(0.1f);
  CHECK(Said("terrain splat tester splat index : ") > 0);
  ClickAt({640, 200});
  CHECK(CastRay(Camera::Main()->Through({640, 200}), 500));
  // The button goes down a frame before the mouse moves, so the move counts as a drag.
  FeedFrame({{InputEvent::KeyDown, Key::Mouse1}});
  FeedFrame({{.kind = InputEvent::MouseMove, .moved = {100, 0}}});
  CHECK(EulerOf(Camera::Main()->Object().WorldRotation()).y > 30);
}

TEST_CASE_FIXTURE(LoggedScene, "the wheel brings the planet nearer") {
  Load("planet");
  Run(0.1f);
  FeedFrame({{.kind = InputEvent::MouseWheel, .moved = {0, 1}}});
  Run(0.1f);
  // The distance is from the origin, and the tolerance about 0.01 * 349, or 3.5 either way.
  CHECK(Length(Camera::Main()->Object().Position()) == doctest::Approx(348).epsilon(0.01));
}
