/*
 * Checks how settings are stored, limited, announced and applied, and how colours are chosen and
 * converted. A value given to UISettings::Set is kept for the next game unless it belongs to the
 * moment, and it reaches Quality and the frame rate at once. Writing PrefsKey_ entries straight to
 * the store bypasses Set and shows how reading copes with bad values. The tests open or fill the
 * stores before they ask Current(), so that its answer reflects them.
 */
#include <doctest/doctest.h>

#include "base/store.h"
#include "core/colors.h"
#include "core/setting_description.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "objects/game.h"
#include "picture/quality.h"
#include "picture/texture.h"
#include "support/logged_warnings.h"
#include "support/temporary_folder.h"
#include "support/test_game.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/map_settings.h"

TEST_CASE("settings stay for the next game, except those of the moment") {
  const TemporaryFolder folder;
  {
    TestGame game;
    OpenStores(folder.path);
    CHECK(UISettings::Set("FOV", 70.4f));
    CHECK(UISettings::Set("BLOOM", false));
    CHECK(UISettings::Set("ROOM_PASSWORD", "sesame"));
    CHECK(UISettings::Current().roomPassword == "sesame");
    // The password lives only in memory: it is not written to the store, and loading the next
    // scene clears it.
    CHECK_FALSE(PlainStore().Has("PrefsKey_ROOM_PASSWORD"));
    game.Put("scenes/Next", "{}");
    game.Load("Next");
    CHECK(UISettings::Current().roomPassword == "");
  }
  TestGame game;
  OpenStores(folder.path);
  // FOV keeps whole numbers, so the 70.4 set above comes back as 70.
  CHECK(UISettings::Current().fov == 70);
  CHECK_FALSE(UISettings::Current().bloom);
}

TEST_CASE("phones have defaults of their own, and settings that count nowhere else") {
  for (const DeviceKind kind : {DeviceKind::Phone, DeviceKind::Desktop}) {
    TestGame game;
    Device::kind = kind;
    PlainStore().Write("PrefsKey_30_FPS", 1);
    CHECK(UISettings::Current().only30Fps == (kind == DeviceKind::Phone));
    CHECK(UISettings::Current().aimAssist == (kind == DeviceKind::Phone));
    CHECK(UISettings::Current().soundVolume == 0.8f);
    for (const QualityLevel level : {QualityLevel::Low, QualityLevel::High})  // tried, and given up
      UISettings::Set("GRAPHICS", int(level));
    CHECK(Quality::current.renderScale == (kind == DeviceKind::Phone ? 0.7f : 1));
  }
}

TEST_CASE_FIXTURE(TestGame, "stored settings of no use are named and skipped, and the others count") {
  const LoggedWarnings warnings;
  PlainStore().Write("PrefsKey_GRAPHICS", 7);
  PlainStore().Write("PrefsKey_SENSITIVITY", "fast");
  PlainStore().Write("PrefsKey_SOUND_VOLUME", NAN);
  PlainStore().Write("PrefsKey_FOV", 1e9f);
  PlainStore().Write("PrefsKey_BLOOM", 2);
  const UISettings& settings = UISettings::Current();
  // The choice 7, the word and the NaN give way to defaults, while a FOV of 1e9 becomes 85 and a
  // bloom of 2 reads as off.
  CHECK(settings.graphics == 0);
  CHECK(settings.sensitivity == 0.5f);
  CHECK(settings.soundVolume == 0.8f);
  CHECK(settings.fov == 85);
  CHECK_FALSE(settings.bloom);
  CHECK((warnings.Name("GRAPHICS") && warnings.Name("SENSITIVITY")));
}

TEST_CASE_FIXTURE(TestGame, "only real changes are told, and they reach picture and frame rate at once") {
  const Trackable listener;
  std::string told;
  UISettings::changed.Subscribe(listener, [&](const std::string& name) { told += name + " "; });
  UISettings::Set("GRAPHICS", 2);
  UISettings::Set("GRAPHICS", 2);
  CHECK_FALSE(UISettings::Set("GRAPHICS", 3));
  CHECK_FALSE(UISettings::Set("GRAFIX", 1));
  UISettings::Set("TARGET_FPS_DROPDOWN", 2);
  // GRAPHICS also sets the resolution, which is announced first. The repeated 2, the refused 3 and
  // the unknown name add nothing.
  CHECK(told == "SCREEN_RESOLUTION_PERCENTAGE GRAPHICS TARGET_FPS_DROPDOWN ");
  CHECK(Quality::current.level == QualityLevel::Low);
  CHECK(Quality::current.particleShare ==
        GameSettings::Graphics().graphicsSettingsDetails[2].particleEmissionCountMultiplier);
  CHECK(Game::targetFrameRate == 90);
  for (const float size : {0.9f, 0.5f}) {
    UISettings::Set("SCREEN_RESOLUTION_PERCENTAGE", size);
    CHECK(Quality::current.renderScale == size);
  }
  UISettings::Set("TEXTURE_QUALITY", 2);
  CHECK(Quality::current.textureHalvings == 2);
}

TEST_CASE_FIXTURE(TestGame, "friend and foe take the colours of their sides, unless the map has its own") {
  const GameGraphicsSettings& graphics = GameSettings::Graphics();
  CHECK(Colors::Current().teamColor == graphics.humanHangarColors[0]);
  Colors::SetLocalTeam(1);
  CHECK(Colors::Current().teamColor == graphics.alienHangarColors[0]);
  CHECK(Colors::Current().enemyColor == graphics.humanHangarColors[0]);

  const Color green{0, 1, 0};
  // The map's own colour takes precedence over the one from side 1, which was set above.
  GameSettings::Maps().allMapInfo.mapInfo.push_back(
      {.sceneName = "Meadow", .useCustomColors = true, .teamColor = green});
  Put("scenes/Meadow", "{}");
  Load("Meadow");
  Run(0.1f);
  CHECK(Colors::Current().teamColor == green);
}

TEST_CASE("colours come back from hex as they went, and nonsense is harmless") {
  // Six digits get an opaque alpha, f08 doubles each digit to FF0088, and unreadable text becomes
  // white.
  for (const auto& [text, back] : {std::pair<std::string, std::string>{"FFEB04", "FFEB04FF"},
                                   {"#017f80c0", "017F80C0"},
                                   {"f08", "FF0088FF"},
                                   {"", "FFFFFFFF"},
                                   {"<b>red", "FFFFFFFF"}})
    CHECK(Colors::RGBToHex(Colors::HexToRGB(text), true) == back);
  // Channels are clamped to 0 to 1 and NaN counts as 0; without the second argument alpha is left
  // out.
  CHECK(Colors::RGBToHex({9, -1, NAN}) == "FF0000");
}

TEST_CASE("one picture is laid over another, and turns grey") {
  const auto below = Texture::Blank(1, 1), above = Texture::Blank(1, 1);
  below->pixels = {200, 0, 0, 255};
  above->pixels = {0, 100, 0, 55};
  // The result goes into the upper picture with 0.25 as its share: red is 200 * 0.75 = 150, green
  // 100 * 0.25 = 25, alpha 191.25 + 13.75 = 205.
  Colors::BlendColors(*below, *above, 0.25f);
  CHECK(above->pixels == std::vector<std::uint8_t>{150, 25, 0, 205});
  // Grey is weighted by channel, since the plain mean of 150, 25 and 0 would be 58, and alpha
  // stays.
  Colors::MakeGrayscale(*above);
  CHECK(above->pixels == std::vector<std::uint8_t>{60, 60, 60, 205});
}
