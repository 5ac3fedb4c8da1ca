/*
 * Drives debug windows through a running game: one by a scripted click, the other by reading back
 * the drawn picture. A window's content is a function called as frames pass, and it reports clicks
 * through what its widgets return. The window is tied to an owner and must stop when that owner is
 * destroyed.
 */
#include "device/debug_window.h"

#include <doctest/doctest.h>

#include "device/input_script.h"
#include "picture/display.h"
#include "support/pictures.h"
#include "support/test_game.h"

TEST_CASE("A debug window takes clicks, may hide itself, and goes with its owner") {
  EmptyGame game;
  auto owner = std::make_unique<Trackable>();
  bool isOn = false;
  int frames = 0;
  const auto content = [&] {
    frames++;
    // Hides the window from within its own content, while it is being built.
    if (DebugWindow::Toggle("health", isOn)) DebugWindow::Hide("Stats");
  };
  DebugWindow::Show(*owner, "Stats", content, {100, 100});
  InputScript::Play("0.1 click 115 135");
  game.Run(0.5f);
  CHECK(isOn);
  CHECK(!DebugWindow::IsShown("Stats"));

  DebugWindow::Show(*owner, "Stats", content);
  owner.reset();
  // Counting starts again after the owner is gone, so a single late call would show.
  frames = 0;
  game.Run(0.1f);
  CHECK(frames == 0);
}

TEST_CASE("A debug window is drawn at its edge of the screen") {
  TestGame game;
  const TestDisplay display(640, 360);
  Trackable owner;
  float grip = 0.7f;
  DebugWindow::Show(owner, "Messages",
                    [&] {
                      DebugWindow::Heading("Traffic");
                      DebugWindow::Button("Reset");
                      DebugWindow::SameLine();
                      DebugWindow::Label("Out   12 | In   40");
                      DebugWindow::Slider("grip", grip, 0, 1);
                      DebugWindow::Plot("ping", std::array{30.f, 42.f, 35.f, 80.f, 31.f});
                    },
                    {0, 100});
  game.Run(0.1f);
  const Snapshot seen = Display::Read();
  int left = 0, right = 0;
  for (size_t i = 0; i < seen.pixels.size(); i++)
    (int(i % seen.width) < seen.width / 2 ? left : right) += seen.pixels[i].b > 100;
  CHECK(left == 0);
  CHECK(right > 1000);
}
