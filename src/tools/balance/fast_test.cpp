// How quickly the robots of each body die, counted over many lives of bots:
//   ./play --offscreen --bots 15 --seconds 660 --fast-test 600
// Bots take new parts after each death. The log tells the figures once the time is over, and at the end.
#include "base/clock.h"
#include "base/log.h"
#include "bots/offline_player.h"
#include "catalogue/body.h"
#include "catalogue/part_types.h"
#include "matchmaking/network_manager.h"
#include "objects/game.h"
#include "overlays/readings.h"
#include "robot/player.h"
#include "room/room_state.h"

namespace {
class FastTest : public Trackable {
 public:
  FastTest() {
    NetworkManager::gamePrepared.Subscribe(*this, &FastTest::Begin);
    Player::died.Subscribe(*this, &FastTest::FTDeath);
    Game::quitting.Subscribe(*this, [this] {
      if (IsRunning()) StartFT();
      timeStartedFastTest = -1;
    });
  }

 private:
  float timeStartedFastTest = -1, FastTestTime = 600;
  std::map<BodyType, float> ftDeaths, ftTime;
  std::map<int, float> lastDeaths;  // by players' ids

  bool IsRunning() const { return timeStartedFastTest > 0; }

  void Begin(const MatchOpening&) {
    const std::optional<std::string> wish = Game::Options().Last("--fast-test");
    if (!wish || IsRunning()) return;
    FastTestTime = NumberIn<float>(*wish).value_or(FastTestTime);
    timeStartedFastTest = Clock::Now();
    StartFT();
  }

  // Tells what was counted, and counts anew in a match that doesn't end.
  void StartFT() {
    constexpr float Endless = 99999;
    for (const auto& [body, deaths] : ftDeaths)
      Log::Info("BODY: ", NameOf(body), " DEATHS: ", Reading(deaths), " TOTAL TIME: ", Reading(ftTime[body]),
                " DEATH PER TIME: ", Reading(deaths / ftTime[body]));
    for (const BodyType body : Enumerators<BodyType>()) ftDeaths[body] = ftTime[body] = 0;
    RoomState::Set(&RoomState::TimeRemaining, Endless);
  }

  void FTDeath(const Death& death) {
    if (!IsRunning()) return;
    const Player& victim = death.victim;
    if (Clock::Since(timeStartedFastTest) >= FastTestTime) {
      StartFT();
      timeStartedFastTest = -1;
      return;
    }
    const BodyType body = victim.body->TypeOfBody;
    const auto before = lastDeaths.try_emplace(victim.playerID, timeStartedFastTest).first;
    ftDeaths[body]++;
    ftTime[body] += Clock::Now() - std::exchange(before->second, Clock::Now());
    if (OfflinePlayer* bot = victim.Object().Find<OfflinePlayer>(); bot && victim.IsBot()) bot->TeamUpdated();
  }
} fastTest;

const bool testIsEntered =
    StartOption::Enter({"--fast-test", "SECONDS", "counts for so long how soon the robots of each body die"});
}  // namespace
