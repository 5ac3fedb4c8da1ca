/*
 * Compares pages of the "gallery" scene with named reference pictures, and works the same scene as
 * a phone. Each case loads the scene through its fixture, runs it, then points or clicks by widget
 * path and checks pictures, texts, visibility, sound or the count of errors.
 */
#include <doctest/doctest.h>

#include "base/log.h"
#include "device/device.h"
#include "sound/sound_source.h"
#include "support/pictures.h"
#include "support/screen.h"
#include "support/test_game.h"

TEST_CASE_FIXTURE(TestGame, "the gallery looks as it should") {
  const TestDisplay display(960, 540);
  // The count is static and outlasts a test, so only its growth from here tells about this scene.
  const int errors = Log::errors;
  Load("gallery");
  Run(frameTime);
  frameTime = 0.1f;
  for (const std::string page : {"buttons", "texts", "pictures"}) {
    Click("Tabs/" + page);
    Run(0.2f);
    CHECK_MESSAGE(DifferenceFromReference("gallery_" + page) < 0.002f, page);
  }
  CHECK(Log::errors == errors);
}

TEST_CASE_FIXTURE(TestGame, "a screen that stands still looks the same, and shows the next change at once") {
  const TestDisplay display(960, 540);
  Load("gallery");
  frameTime = 0.1f;
  PointAt(PixelOf("Tabs/buttons"));
  Run(0.9f);
  CHECK(DifferenceFromReference("gallery_buttons") < 0.002f);
  Click("Menu/Play");
  Run(0.2f);
  CHECK(DifferenceFromReference("gallery_popup") < 0.002f);
}

TEST_CASE_FIXTURE(TestGame, "on a phone, the gallery changes its language and plays a sound") {
  Device::kind = DeviceKind::Phone;
  Load("gallery");
  Run(frameTime);
  CHECK_FALSE(IsOnScreen("Key"));
  Click("Language");
  Click("Rows/3");
  CHECK(TextAt("Menu/Play") == "ИГРАТЬ");
  Click("Tabs/sounds");
  Click("Cells/" + PanelAt("Cells").Object().Children().back()->name);
  CHECK(WidgetAt<SoundSource>("Cells").IsPlaying());
  // The kind of device is static too, so without this line later tests would run as on a phone.
  Device::kind = DeviceKind::Desktop;
}
