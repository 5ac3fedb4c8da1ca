/*
 * Gives each test a game of its own and steps it frame by frame. The constructor brings clock,
 * input, chance, stores and addresses to a known state. Content then comes through Put or from the
 * baked pack, a scene is loaded, and Run, RunUntil or AwaitAnswers drive the frames. The
 * destructor closes the game and sets device, stores and content back for the next test.
 */
#include "support/test_game.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "base/clock.h"
#include "base/content.h"
#include "base/random.h"
#include "base/store.h"
#include "base/text.h"
#include "device/device.h"
#include "device/input.h"
#include "network/server_addresses.h"
#include "network/web/web.h"
#include "objects/game.h"
#include "objects/per_game.h"
#include "objects/scene.h"

std::string BuiltPath(std::string_view name) {
  // Two folders up from the running program: build/tests/unit asks for build/name.
  return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / name;
}

std::string SourcePath(std::string_view name) {
  return std::filesystem::read_symlink(BuiltPath("source")) / name;
}

void CheckIsLabelled() {
  const char* labels = std::getenv("TEST_LABELS");
  if (labels && std::string_view(labels).find("real_time") == std::string_view::npos)
    throw std::runtime_error(
        "the test starts other processes: its file needs the line \"// LABELS real_time\"");
}

EmptyGame::EmptyGame() {
  detail::ForgetClosedGame();  // what a test without a game has read from no content
  Clock::Reset();
  Input::Reset();
  Chance().Seed(1);  // bots draw their parts by it; a test that fails must fail again
  OpenStores("");
  isFixedBackendOwn = true;
  isFixedRoomServerOwn = false;
  fixedBackendAddress = "nowhere";
  fixedRoomsAddress = "nowhere:none";  // fails without asking a name server
}

EmptyGame::~EmptyGame() {
  Web::standIn = nullptr;  // what it refers to may be gone already
  Game::Close();
  Device::kind = DeviceKind::Desktop;
  OpenStores("");
  Content::Use({});
}

void EmptyGame::Put(std::string name, std::string_view text) {
  pack.Add(std::move(name), std::string(text));
  Content::Use(pack);
}

void EmptyGame::Load(std::string_view scene) {
  Scenes::Load(scene, Instead);
  Scenes::FinishFrame();
}

void EmptyGame::Run(float seconds) {
  RunUntil([] { return false; }, seconds);
}

bool EmptyGame::RunUntil(const std::function<bool()>& condition, float mostSeconds) {
  // Whole frames only: 0.2 s at 60 frames a second makes 12. The condition is asked after a frame,
  // so one that holds already still costs a frame.
  for (int frames = static_cast<int>(Round(mostSeconds / frameTime)); frames > 0; frames--) {
    if (beforeFrame) beforeFrame();
    Game::RunFrame(frameTime);
    if (condition()) return true;
  }
  return false;
}

void EmptyGame::AwaitAnswers() {
  constexpr int PatienceMilliseconds = 60'000;
  for (int waited = 0; waited < PatienceMilliseconds; waited++) {
    // Later frames last 0 s, so game time stands still while real time is spent waiting.
    Game::RunFrame(waited == 0 ? frameTime : 0);
    if (!Web::IsBusy()) return;
    usleep(1000);
  }
  throw std::runtime_error("a web request was never answered");
}

TestGame::TestGame() {
  if (!Content::Open(BuiltPath("content.pack"))) throw std::runtime_error("the content is not baked");
  // Put hands over the whole pack, so the baked content has to be in it as well.
  pack = Content::All();
}
