/*
 * Whole games are started here to see what they set up by themselves: the scenes, the settings
 * that suit the device, and the pipe of a server instance.
 */
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "core/pipes.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "matchmaking/first_run.h"
#include "objects/scene.h"
#include "support/temporary_folder.h"
#include "support/test_game.h"

TEST_CASE("the game starts into the menu, with the garage beside it") {
  TestGame game;
  game.Load("Startup");
  CHECK(game.RunUntil([] { return Scenes::Active().name == "Main"; }, 0.2f));
  CHECK(Scenes::Named("CustomizeScene"));
}

TEST_CASE("a small device starts with smaller settings, but the player's choice stays") {
  // Textures and graphics have separate limits: a phone with 1200 already gets texture quality 1
  // but still counts as low, and a desktop keeps 0 even when it is low.
  const struct {
    DeviceKind kind;
    int memory, textureQuality;
    bool isLow;
  } rows[] = {{DeviceKind::Phone, 1199, 2, true},
              {DeviceKind::Phone, 1200, 1, true},
              {DeviceKind::Phone, 4096, 1, false},
              {DeviceKind::Desktop, 1199, 0, true},
              {DeviceKind::Desktop, 4096, 0, false}};
  for (const auto& row : rows) {
    CAPTURE(row.memory);
    // Each row needs a fresh game, since the choice of GRAPHICS at its end would otherwise outlast
    // it.
    TestGame game;
    Device::kind = row.kind;
    Device::Pretend().memory = row.memory;
    HandleDefaults();
    CHECK(UISettings::Current().textureQuality == row.textureQuality);
    CHECK((UISettings::Current().graphics == 2) == row.isLow);
    CHECK_MESSAGE(PlainStore().Has("PrefsKey_SCREEN_RESOLUTION_PERCENTAGE") == row.isLow,
                  "who tries the game as on a phone keeps the desktop's picture");
    // 1 differs from the 2 of a low device, so a second HandleDefaults that overwrote the choice
    // would be noticed.
    UISettings::Set("GRAPHICS", 1);
    HandleDefaults();
    CHECK(UISettings::Current().graphics == 1);
  }
}

TEST_CASE("a server instance echoes the lines of its pipe") {
  TestGame game;
  const TemporaryFolder folder;
  const std::string path = folder.path + "/MP9";
  Scenes::Active().Add("Pipe").Add<Pipes>([&](Pipes& pipes) { pipes.pipeName = path; });

  sockaddr_un address{.sun_family = AF_UNIX};
  // copy adds no terminator; stopping one byte short leaves the zero from the initialiser in
  // place.
  path.copy(address.sun_path, sizeof address.sun_path - 1);
  const int line = socket(AF_UNIX, SOCK_STREAM, 0);
  // No frame has run since Add, so the pipe has to be listening by the time Add returns.
  REQUIRE(connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0);
  // The empty line in front must not come back, or the five bytes read below would begin with a
  // line break.
  REQUIRE(write(line, "\nping\n", 6) == 6);
  std::string answer(5, ' ');
  recv(line, answer.data(), answer.size(), MSG_WAITALL);
  CHECK(answer == "ping\n");
  close(line);
}
