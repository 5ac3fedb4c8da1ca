/*
 * Keeps a game's robots sorted by player id, so that a lookup is a binary search, and picks the
 * one to focus on. A robot whose id changes has to be registered again, or the order that the
 * search relies on is broken.
 */
#include "room/players.h"

#include <algorithm>

#include "base/clock.h"
#include "camera/car_smooth_follow.h"
#include "network/rooms/room_client.h"
#include "objects/per_game.h"
#include "robot/player.h"

namespace {
struct Registry {
  std::vector<Player*> robots;  // sorted
  Ref<Player> focus;
  std::int64_t focusFrame = -1;

  auto PlaceOf(int playerID) { return std::ranges::lower_bound(robots, playerID, {}, &Player::playerID); }
};
}  // namespace

bool IsMasterClient() {
  return RoomClient::IsMaster();
}

void Players::Register(Player& player) {
  // Erased by address, so a robot listed under an older id doesn't stand twice. A newcomer with a
  // taken id replaces its holder, whose later Unregister then removes nothing.
  Unregister(player);
  Registry& registry = PerGame<Registry>();
  const auto place = registry.PlaceOf(player.playerID);
  if (place != registry.robots.end() && (*place)->playerID == player.playerID)
    *place = &player;
  else
    registry.robots.insert(place, &player);
}

void Players::Unregister(Player& player) {
  std::erase(PerGame<Registry>().robots, &player);
}

Player* Players::Find(int playerID) {
  Registry& registry = PerGame<Registry>();
  const auto place = registry.PlaceOf(playerID);
  return place != registry.robots.end() && (*place)->playerID == playerID ? *place : nullptr;
}

// A view into the list itself: registering or unregistering while walking it can invalidate the
// span.
std::span<Player* const> Players::All() {
  return PerGame<Registry>().robots;
}

static Player* NearestInView() {
  Player* nearest = nullptr;
  for (Player* robot : Players::All())
    if (!robot->isMine && robot->IsOnMap() && robot->inCameraFOVView &&
        (!nearest || robot->distanceFromCamera < nearest->distanceFromCamera))
      nearest = robot;
  return nearest;
}

static Player* LivingKiller() {
  if (!Player::LocalPlayer || Player::LocalPlayer->IsAlive() || !CarSmoothFollow::Instance) return nullptr;
  Player* killer = CarSmoothFollow::Instance->killerPlayer;
  return killer && killer->IsOnMap() ? killer : nullptr;
}

// With nobody in view, the last one stays.
Player* Players::ClosestOrFocusPlayer() {
  Registry& registry = PerGame<Registry>();
  // Only a frame's first call chooses, and a living killer goes before the nearest.
  if (std::exchange(registry.focusFrame, Clock::FrameNumber()) != Clock::FrameNumber()) {
    if (Player* killer = LivingKiller())
      registry.focus = killer;
    else if (Player* nearest = NearestInView())
      registry.focus = nearest;
  }
  return registry.focus;
}
