// ./play --offscreen --bots 7 --seconds 120: a match that nobody watches, summed up in its last line. Unless
// --input plays the person's robot, a bot's brain stands in.
#include <chrono>

#include "base/log.h"
#include "bots/fight_record.h"
#include "bots/offline_player.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "objects/game.h"
#include "robot/player.h"
#include "room/room_state.h"

namespace {
// The one global object subscribes in its constructor, before any match exists. Begin attaches the
// record to the network manager's object, and SumUp reads it when the game quits.
class UnattendedMatch : public Trackable {
 public:
  UnattendedMatch() {
    NetworkManager::gamePrepared.Subscribe(*this, [this](const MatchOpening&) { Begin(); });
    Game::quitting.Subscribe(*this, &UnattendedMatch::SumUp);
  }

 private:
  using Watch = std::chrono::steady_clock;
  // Doubles as the sign that a match was begun: while it is null there is nothing to sum up, and
  // once set it keeps a later match from starting the count again.
  Ref<FightRecord> record;
  Watch::time_point start;

  void Begin() {
    const StartOptions& options = Game::Options();
    if (record || !options.isOffscreen || !options.Last("--bots") || !RoomClient::IsOffline()) return;
    start = Watch::now();
    record = NetworkManager::Instance->Object().Add<FightRecord>();
    if (!options.Last("--input")) Player::LocalPlayer->Object().Add<OfflinePlayer>();
  }

  void SumUp() {
    if (!record) return;
    const FightFigures& figures = record->figures;
    // Real time, from a clock that never runs backwards, to set beside the game's own. If the
    // game's clock reads 120 seconds after 30 real ones, the line says 2.00 minutes played in
    // 0.50.
    const float needed = std::chrono::duration<float>(Watch::now() - start).count();
    Log::Info(NameOf(RoomState::Current().Gamemode), " on ", RoomState::Current().Map, ": ",
              Fixed(Clock::Unscaled() / 60, 2), " minutes played in ", Fixed(needed / 60, 2), ", ",
              figures.kills, " kills, ", figures.shots, " shots, ", figures.addonUses, " addon uses, ",
              figures.flagCaptures, " flag captures, ", figures.pickups, " pickups, ", figures.propsBroken,
              " props broken, ", Fixed(figures.metresDriven / 1000, 1), " km driven, ", Log::errors,
              " errors");
  }
} unattendedMatch;
}  // namespace
