// The game in a menu without screens, with flat yards in place of the maps so that they load at
// once, unless a test plays on the real ones. It keeps what the status line has said.
#pragma once
#include "core/notices.h"
#include "objects/scene.h"
#include "support/test_match.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"

class BareMenu : public Trackable {
 public:
  enum class Maps { Yards, Real };

  explicit BareMenu(EmptyGame& game, Maps maps = Maps::Yards) {
    game.Put("scenes/Main", R"({"objects": []})");
    if (maps == Maps::Yards)
      for (const MapDescription& map : std::vector(Gamemodes::Maps())) PutFlatYard(game, map.name);
    game.Load("Main");
    manager = NetworkManager::Open();
    manager->MultiplayerVersion = "1.0";  // also of rooms that tests make by hand, whatever the game's is
    Notices::statusLine.Subscribe(*this, [this](const std::string& text) { status = text; });
    NetworkManager::playCancelled.Subscribe(*this, [this] { cancellations++; });
  }

  static bool IsShown() { return Scenes::Active().name == "Main" && !IsLoading(); }
  static bool IsOnMap(std::string_view map) { return Scenes::Active().name == map && !IsLoading(); }
  static bool IsLoading() {
    return NetworkManager::Instance->gameLoadingScreenShowing || NetworkManager::Instance->mainMenuLoading;
  }

  Ref<NetworkManager> manager;
  std::string status;
  int cancellations = 0;
};
