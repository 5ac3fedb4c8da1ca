// LABELS real_time
// The game's own program, as a person starts it.
#include <doctest/doctest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstdlib>
#include <regex>
#include <thread>

#include "base/files.h"
#include "base/store.h"
#include "base/text.h"
#include "core/ui_settings.h"
#include "picture/snapshot.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"
#include "support/test_game.h"

namespace {
// On a desktop the game is never alone: an empty display would begin anew as the game closes it to try
// another way of drawing, and turn it away meanwhile.
std::string OnDesktop(const std::string& arguments = "") {
  // The arguments go to the X server, inside the single quotes, so they may not contain one
  // themselves.
  return Text("xvfb-run --auto-servernum --server-args='-noreset -screen 0 1280x1024x24 ", arguments, "'");
}

// Runs the built game through the shell, with a data folder of its own for each test. The folder
// stands first because the paths after it are made from it, and members are set up in that order.
struct Terminal {
  const TemporaryFolder folder;
  const std::string data = folder.path, output = data + "/output";

  // What comes before the program may be variables, a wrapper or both. Each run writes its output
  // and errors over those of the last, so TimesPrinted speaks of the latest run only. The result
  // is the shell's status, of which only zero or not is of use.
  int Play(const std::string& options, const std::string& before = "") const {
    return std::system(Text(before, " '", BuiltPath("game"), "' --content '", BuiltPath("content.pack"),
                            "' --data '", data, "' ", options, " >'", output, "' 2>&1")
                           .c_str());
  }
  // Splitting gives one piece more than there are finds: two finds make three pieces.
  size_t TimesPrinted(std::string_view text) const { return Split(*ReadFile(output), text).size() - 1; }

  int Photograph(const std::string& name, const std::string& before) const {
    // The displays of the person at the machine are taken away first. Since the wrapper comes
    // after env, xvfb-run can still set a display of its own; with no wrapper there is none.
    return Play(Text("--scene proving-ground --quality Low --size 320x180 --seconds 0.2 --picture '", data,
                     "/", name, ".png@0.1'"),
                Text("env -u DISPLAY -u WAYLAND_DISPLAY LP_NUM_THREADS=0 LSAN_OPTIONS=suppressions='",
                     BuiltPath("source/tests/leaks_of_libraries.txt"), "' ", before));
  }
  std::optional<Snapshot> Picture(const std::string& name) const {
    return Snapshot::Load(Text(data, "/", name, ".png"));
  }
};
}  // namespace

TEST_CASE_FIXTURE(Terminal,
                  "without a display the game says so once, and draws offscreen what a window shows") {
  REQUIRE(Photograph("window", OnDesktop()) == 0);
  CHECK(TimesPrinted("offscreen") == 0);
  REQUIRE(Photograph("offscreen", "") == 0);
  CHECK(TimesPrinted("no display here") == 1);
  REQUIRE(Picture("window"));
  REQUIRE(Picture("offscreen"));
  // Two places in the middle column must differ, or two blank pictures would pass the comparison
  // below.
  CHECK(Picture("window")->At(160, 170) != Picture("window")->At(160, 10));
  CHECK(ShareThatDiffers(*Picture("window"), *Picture("offscreen")) < 0.001f);
}

TEST_CASE_FIXTURE(Terminal,
                  "where OpenGL is too old the game says so once, and only plays on if nobody watches") {
  // With a display somebody might watch, so the game gives up before it has played. Without one it
  // plays its 0.2 s to the end, but leaves no picture.
  CHECK(Photograph("none", "MESA_GL_VERSION_OVERRIDE=3.3 " + OnDesktop()) != 0);
  CHECK(TimesPrinted("OpenGL 4.5") == 1);
  CHECK(TimesPrinted("of game time") == 0);
  Photograph("none", "MESA_GL_VERSION_OVERRIDE=3.3");
  CHECK(TimesPrinted("no OpenGL 4.5 here") == 1);
  CHECK(TimesPrinted("0.2 s of game time") == 1);
  CHECK_FALSE(Picture("none"));
}

TEST_CASE_FIXTURE(Terminal, "a display without GLX shows the game all the same") {
  REQUIRE(Photograph("window", OnDesktop("-extension GLX")) == 0);
  CHECK(TimesPrinted("offscreen") == 0);
  CHECK(Picture("window"));
}

TEST_CASE_FIXTURE(Terminal, "--set keeps a setting or says what is wrong, and --catalogue prints and ends") {
  CHECK(Play("--catalogue --set graphics=low --set FOV=75") == 0);
  CHECK(TimesPrinted("Workhorse                  both            free            owned") > 0);
  CHECK(Play("--catalogue --set GRAPHICS=ultra") != 0);
  CHECK(TimesPrinted("High; Medium; Low") > 0);

  // The game comes first, because its constructor opens stores without a folder; only then are
  // those of the runs opened. Low is the third choice, number 2, and is still there after the
  // refused run.
  TestGame game;
  OpenStores(data);
  CHECK(UISettings::Current().graphics == 2);
  CHECK(UISettings::Current().fov == 75);
}

TEST_CASE_FIXTURE(Terminal, "a server instance answers on its pipe until P is pressed") {
  REQUIRE(WriteFile(data + "/keys", {"40000 press P"}));  // some seconds by the watch
  // Play returns only when the program has ended, so it needs a thread while this one talks to it.
  // With 1e9 seconds to go, the key is what ends it.
  std::thread instance([&] {
    CHECK(Play(Text("--server-instance --offscreen --seconds 1e9 --input '", data, "/keys'"),
               Text("XDG_RUNTIME_DIR='", data, "'")) == 0);
  });
  sockaddr_un address{.sun_family = AF_UNIX};
  (data + "/MP9").copy(address.sun_path, sizeof address.sun_path - 1);
  const int line = socket(AF_UNIX, SOCK_STREAM, 0);
  int tries = 0;
  // The program needs a while to open its socket: up to 1000 tries, 10 ms apart, give it about 10
  // s.
  while (connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 && tries++ < 1000)
    usleep(10'000);
  std::string answer(5, ' ');
  // Waits for all five bytes, as they may come in pieces. With no answer the blanks stay, and the
  // check below fails.
  if (write(line, "ping\n", 5) == 5) recv(line, answer.data(), answer.size(), MSG_WAITALL);
  close(line);
  // The output is complete only after the program has ended, so it is read after this.
  instance.join();
  CHECK(answer == "ping\n");
  for (const char* said : {"hiiii", "CONNECTED!", "MESSAGE GOT ping", "THREAD STOPPPED"})
    CHECK_MESSAGE(TimesPrinted(said) == 1, said);
}

TEST_CASE_FIXTURE(Terminal, "the fast test tells how soon the robots of each body die") {
  REQUIRE(Play("--offscreen --bots 9 --seconds 150 --fast-test 120") == 0);
  // At least one body must have died: deaths and total time may not begin with 0, and the rate has
  // to be below one.
  const std::regex line(R"(BODY: \w+ DEATHS: [1-9]\d* TOTAL TIME: [1-9][\d.]* DEATH PER TIME: 0\.\d+)");
  const std::string printed = *ReadFile(output);
  CAPTURE(printed);
  CHECK(std::regex_search(printed, line));
}

TEST_CASE_FIXTURE(Terminal, "a match that nobody watches plays itself, and is summed up in the last line") {
  REQUIRE(Play("--offscreen --bots 7 --seconds 120") == 0);
  // The 120 s have to come out as 2.00 minutes. At least 1 kill, 10 shots and 1 km are asked for,
  // while addons, flags, pickups and props may be 0, as chance decides about them.
  const std::regex sum(
      R"(Conquest on NEWMARS: 2\.00 minutes played in [\d.]+, [1-9]\d* kills, [1-9]\d+ shots, )"
      R"(\d+ addon uses, \d+ flag captures, \d+ pickups, \d+ props broken, [1-9][\d.]+ km driven, 0 errors\n$)");
  const std::string printed = *ReadFile(output);
  CAPTURE(printed);
  CHECK(std::regex_search(printed, sum));
}
