// How the game is doing, for analytics and the summary at quitting. Those who know are asked only when
// something is about to be sent:  PlayFacts::gathering.Subscribe(*this, &NetworkManager::AddFacts).
#pragma once
#include <optional>
#include <string>

#include "base/event.h"

struct PlayFacts {
  struct LocalPlayer {
    int kills = 0, deaths = 0, score = 0, timesInstantiated = 0;
    float health = 0, timeSinceLastDeath = 0;
  };

  std::string version = "1.0";  // as the backend's list of accepted versions has it
  float averageInGameFPS = -1;
  int ping = 0;
  bool isOffline = false;
  std::string connectionState = "Disconnected";
  std::optional<int> playerCount;  // in a room
  std::optional<LocalPlayer> player;

  static inline Event<PlayFacts&> gathering;
  static PlayFacts Now() {
    PlayFacts facts;
    gathering.Raise(facts);
    return facts;
  }
};
