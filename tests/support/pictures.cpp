/*
 * Opens an offscreen display for tests and measures how far the screen departs from a stored
 * picture. DifferenceFromReference reads what was drawn last, so a frame has to be drawn before
 * it.
 */
#include "support/pictures.h"

#include <cstdlib>
#include <stdexcept>

#include "objects/scene.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "support/test_game.h"

TestDisplay::TestDisplay(int width, int height) {
  // Makes Mesa's software renderer draw without threads of its own. It has to be set before OpenGL
  // opens, and a value already in the environment is kept.
  setenv("LP_NUM_THREADS", "0", false);  // tests run side by side already
  if (!Display::OpenOffscreen()) throw std::runtime_error("there is no OpenGL");
  Display::Resize(width, height);
}

TestDisplay::~TestDisplay() {
  Display::Close();
}

Ground& LayGround(const std::string& map) {
  return Scenes::Active().Add("Ground").Add<Ground>(
      [&](Ground& ground) { ground.map = Assets::Find<Landscape>(map); });
}

float ShareThatDiffers(const Snapshot& a, const Snapshot& b) {
  constexpr int Tolerance = 12;
  if (a.width != b.width || a.height != b.height || a.pixels.empty()) return 1;
  int different = 0;
  for (size_t i = 0; i < a.pixels.size(); i++) {
    const Snapshot::Pixel one = a.pixels[i], other = b.pixels[i];
    different += std::max({abs(one.r - other.r), abs(one.g - other.g), abs(one.b - other.b)}) > Tolerance;
  }
  return float(different) / float(a.pixels.size());
}

float DifferenceFromReference(const std::string& name) {
  const Snapshot seen = Display::Read();
  const std::string reference = SourcePath("tests/references/" + name + ".png");
  seen.Save(BuiltPath("pictures/" + name + ".png"));
  if (std::getenv("NEW_REFERENCES")) seen.Save(reference);
  // A reference that can't be loaded becomes an empty picture, whose size doesn't match, so the
  // result is 1.
  return ShareThatDiffers(seen, Snapshot::Load(reference).value_or(Snapshot{}));
}
