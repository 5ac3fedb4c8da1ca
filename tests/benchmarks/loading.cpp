// Waiting and memory as a player meets them. Times are by the wall clock,
// so they need an idle machine. Each case is a process of its own: cold
// with an empty shader cache, warm with what the one before has left there.
#include <malloc.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/clock.h"
#include "benchmarks/benchmark.h"
#include "benchmarks/frame_cost.h"
#include "bots/offline_player.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "room/room_state.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"
#include "support/test_garage.h"
#include "support/test_menu.h"

namespace {
constexpr int Bots = 19;

// The field is given with its colon. A line "VmRSS:  204800 kB" gives 200: atoi skips the blanks,
// stops at the unit, and the shift turns kB into MB. A field that is not found gives 0.
int Megabytes(std::string_view field) {
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);)
    if (line.starts_with(field)) return std::atoi(&line[field.size()]) >> 10;
  return 0;
}

// The first two figures are the kernel's, for the whole process, and the peak never falls. The
// third is what malloc has handed out, in bytes until shifted.
void PrintMemory() {
  std::printf("%d MB now, %d at most, %zu allocated\n", Megabytes("VmRSS:"), Megabytes("VmHWM:"),
              mallinfo2().uordblks >> 20);
  std::fflush(stdout);
}

struct Playthrough {
  explicit Playthrough(QualityLevel level, int width = 1280, int height = 720) : display(width, height) {
    Quality::current = Quality::Of(level);
  }

  // The condition is asked before each frame, and there is no time limit. A frame with 5 ms of
  // work sleeps for about 11.7 more; one with 40 ms does not sleep, and the next frame moves the
  // game on by 0.04 s. The last measured time stays in game.frameTime.
  void RunInRealTimeUntil(const std::function<bool()>& condition) {
    constexpr float ShortestFrame = 1 / 60.f;
    for (double last = Clock::Utc(); !condition();) {
      game.Run(game.frameTime);
      Renderer::WaitForCard();
      const double spare = ShortestFrame - (Clock::Utc() - last);
      if (spare > 0) usleep(useconds_t(spare * 1e6));
      const double before = std::exchange(last, Clock::Utc());
      game.frameTime = float(last - before);
    }
  }

  void Show(const std::string& scene) {
    game.Load(scene);
    game.Run(game.frameTime);
    Renderer::WaitForCard();
  }

  // The wait ends when the map is there, and one more frame is drawn and waited for, so a time
  // taken around this call includes a picture of the map.
  void Enter(const std::string& map) {
    NetworkManager::Instance->BotCount = Bots;
    NetworkManager::Instance->BotPractice(map);
    RunInRealTimeUntil([&] { return BareMenu::IsOnMap(map); });
    game.Run(game.frameTime);
    Renderer::WaitForCard();
  }

  void Fight(float seconds) {
    // Steps of a tenth of a second, not real time: ten seconds are about 100 frames.
    // RunInRealTimeUntil replaces the step after its first frame.
    game.frameTime = .1f;
    // Fight is called again and again for the same player, who must not get a second
    // OfflinePlayer.
    if (!Player::LocalPlayer->Object().Find<OfflinePlayer>())
      Player::LocalPlayer->Object().Add<OfflinePlayer>();
    game.Run(seconds);
  }

  // Declared before the display, so it is made first and destroyed last, whatever the
  // constructor's list says.
  TestGame game;
  const TestDisplay display;
};

// The words: when the process was started, a scene, a level, and perhaps a map to choose there.
void RunCase(const std::vector<std::string>& words) {
  Playthrough playthrough(QualityLevel(std::stoi(words[2])));
  playthrough.Show(words[1]);
  // The start was noted by the process that launched this one, so the figure includes the shell
  // and the start of the program.
  std::printf("first picture %.2f s, ", Clock::Utc() - std::stod(words[0]));
  if (words.size() > 3) {
    const double chosen = Clock::Utc();
    playthrough.Enter(words[3]);
    std::printf("map %.2f s, ", Clock::Utc() - chosen);
    playthrough.Fight(10);
  }
  PrintMemory();
}

// Runs this same program again through the shell and hands it the case in LOADING_CASE. The
// heading is printed here, the rest of the line by the child.
void StartCase(const TemporaryFolder& cache, const char* scene, QualityLevel level,
               const std::string& map = "") {
  std::printf("  %s %-8s %-10s %-6s  ", std::filesystem::is_empty(cache.path) ? "cold" : "warm", scene,
              map.c_str(), std::string(NameOf(level)).c_str());
  // The child writes to the same output. Without the flush its figures could come before their
  // heading.
  std::fflush(stdout);
  setenv("MESA_SHADER_CACHE_DIR", cache.path.c_str(), true);
  // RunCase splits at blanks, so neither scene nor map may contain one. Without a map there are
  // three words, not four.
  const std::string words =
      Text(Fixed(Clock::Utc(), 3), " ", scene, " ", int(level), map.empty() ? "" : " ", map);
  // The number of this process is written out because /proc/self would mean whoever reads it in
  // the shell. tail keeps the last line, which is where RunCase prints.
  if (std::system(Text("LOADING_CASE='", words, "' /proc/", getpid(), "/exe loading | tail -n 1").c_str()))
    std::puts("failed");
}
}  // namespace

BENCHMARK(loading) {
  DrawOnAllCores();
  // A child comes in by the same benchmark and must turn off here, or it would start children of
  // its own.
  if (const char* words = std::getenv("LOADING_CASE")) return RunCase(Split(words, " "));
  for (const auto& [scene, map] : {std::pair{"showroom", ""}, {"Main", "NEWMARS"}, {"Main", "Leviathan"}}) {
    // One folder serves both starts: the first finds it empty, the second finds what the first has
    // left.
    const TemporaryFolder cache;
    for (int start = 0; start < 2; start++) StartCase(cache, scene, QualityLevel::Low, map);
  }
}

BENCHMARK(memory_of_maps) {
  // The comma keeps the unnamed game alive until the maps have been listed.
  const std::vector<MapDescription> maps = (TestGame(), Gamemodes::Maps());
  for (const MapDescription& map : maps)
    for (const QualityLevel level : {QualityLevel::Medium, QualityLevel::High})
      StartCase(TemporaryFolder(), "Main", level, map.name);
}

BENCHMARK(memory_over_time) {
  constexpr int Rounds = 10, Minutes = 10;
  Playthrough playthrough(QualityLevel::Low, 320, 180);
  playthrough.Show("Main");
  for (int round = 1; round <= Rounds; round++)
    for (const char* map : {"NEWMARS", "Leviathan"}) {
      OpenGarage(playthrough.game);
      CustomizeScreen::SetVisible(false);
      playthrough.Enter(map);
      playthrough.Fight(5);
      NetworkManager::LeaveToMainMenu();
      playthrough.RunInRealTimeUntil(BareMenu::IsShown);
      playthrough.game.Run(playthrough.game.frameTime);
      std::printf("  round %d, back from %-10s ", round, map);
      PrintMemory();
    }
  playthrough.Enter("NEWMARS");
  // 1200 seconds, twice the ten minutes fought below, so that the match does not run out of time
  // while memory is watched.
  RoomState::Set(&RoomState::TimeRemaining, 2.f * Minutes * 60);
  for (int minute = 1; minute <= Minutes; minute++) {
    playthrough.Fight(60);
    std::printf("  minute %2d  ", minute);
    PrintMemory();
  }
}
