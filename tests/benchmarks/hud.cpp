// What the HUD costs in a full match. With PICTURES=folder, hud_pictures draws each of its screens.
#include "hud/hud.h"

#include <cstdio>
#include <cstdlib>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "core/notices.h"
#include "match/match_manager.h"
#include "match/room_state.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "player/player.h"
#include "support/pictures.h"
#include "support/test_hud.h"

namespace {
// In turns, so that both meet the same match on the same busy machine.
double MillisecondsForHUD(EmptyGame& game) {
  constexpr int Turns = 12, Frames = 15;
  double least[2] = {1e9, 1e9};
  for (int turn = 0; turn < Turns; turn++)
    for (const bool isShown : {false, true}) {
      HUD::Instance->Object().SetActive(isShown);
      least[isShown] =
          std::min(least[isShown], LeastMilliseconds(2, [&] { game.Run(Frames * game.frameTime); }));
    }
  return (least[true] - least[false]) / Frames;
}

class Shoot {
 public:
  Shoot(std::string prefix, Vector2 size, const DirectStart& start, DeviceKind device)
      : prefix(std::move(prefix)), display(int(size.x), int(size.y)), match(start, device) {}

  void Take(const char* name, float secondsLater = 0.5f) {
    match.frameTime = 0.1f;
    match.Run(secondsLater);
    for (Camera* camera : std::exchange(resting, {})) camera->SetEnabled(true);
    match.Run(0.2f);
    Display::SavePicture(Text(prefix, name, ".png"));
    for (Camera* camera : Scenes::AllOf<Camera>())
      if (camera->IsEnabled()) resting.push_back(camera);
    for (Camera* camera : resting) camera->SetEnabled(false);
  }

  void TakeAll() {
    Take("choose_team");
    match.StayOnSide();
    Take("spawn");
    Player& robot = match.Deploy();
    match.Run(1);
    MakeUpStanding(robot);
    Take("driving");
    Strike(Key::Tab);
    Take("scoreboard");
    Strike(Key::Escape);
    Take("pause");
    Strike(Key::Escape);
    Player& killer = HUDMatch::Other(false);
    PutAt(killer, {robot.Object().Position() + robot.Object().Ahead() * 20 + Up, {}});
    match.Kill(robot, killer);
    Take("killed", 2);
    Take("spawn_again", 4);
    Click("Spawn/Frame/Spectate");
    Take("spectating", 2);
    match.End(robot.team);
    Take("result", 1);
    Take("match_end", 8);
    Click("Continue");
    Click("Maps/Second");
    Take("map_vote");
  }

 private:
  std::string prefix;
  std::vector<Camera*> resting;  // between pictures, which saves most of the time
  TestDisplay display;
  HUDMatch match;

  static void MakeUpStanding(Player& own) {
    for (Player* robot : NetworkManager::Players()) {
      robot->kills = robot->playerID * 7 % 10;
      robot->deaths = robot->playerID * 3 % 7;
      robot->score = robot->kills * 530;
    }
    own.killstreak = 4;
    own.health *= 0.7f;
    own.shield *= 0.4f;
    MatchManager::Instance->AddPoints(HumanTeam, 18);
    MatchManager::Instance->AddPoints(AlienTeam, 14);
    Notices::chatLine.Raise("You must wait before switching teams again");
  }
};
}  // namespace

BENCHMARK(hud) {
  HUDMatch match({.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 19});
  // Deploy would wait for ever for robots that came down on top of others.
  for (Player* robot : NetworkManager::Players()) robot->RequestRespawnToMasterClient(-1);
  match.Run(20);
  if (HUD::Instance->Stage() != HUDStage::Driving) std::printf("the own robot is not being driven\n");
  std::printf("sections and layout in a match of 20, undrawn: %.3f ms a frame", MillisecondsForHUD(match));
  Strike(Key::Tab);
  std::printf(", %.3f with the scores open\n", MillisecondsForHUD(match));
}

BENCHMARK(hud_pictures) {
  const char* folder = std::getenv("PICTURES");
  if (!folder) return;
  const DirectStart conquest{.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 9};
  const DirectStart teams{.map = "NEWMARS", .bots = 7};
  const DirectStart everyone{.map = "NEWMARS", .gamemode = Gamemode::FFA, .bots = 13};
  Shoot(Text(folder, "/desktop_"), {1280, 720}, conquest, DeviceKind::Desktop).TakeAll();
  Shoot(Text(folder, "/phone_"), {800, 450}, teams, DeviceKind::Phone).TakeAll();
  Shoot(Text(folder, "/wide_"), {3840, 1080}, everyone, DeviceKind::Desktop).TakeAll();
}
