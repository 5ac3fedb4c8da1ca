// The first scene: opens the managers and moves on, to the menu or into a server instance.
#include "backend/analytics/screen_time.h"
#include "core/debug_values.h"
#include "core/pipes.h"
#include "core/scene_names.h"
#include "matchmaking/network_manager.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/scene.h"

[[maybe_unused]] static const bool sceneIsEntered = StartOption::Enter(
    {"--server-instance", "", "runs without menus and answers on the pipe MP9; P ends it"});

class Startup : public Component {
  MEMBERS(Startup);
  FIELD(bool, isServerInstance) = false;
  FIELD(Ref<SceneObject>, debugConsole);  // shown in test versions

 private:
  void FirstFrame() override {
    NetworkManager& manager = NetworkManager::Open();
    if (manager.IsTestVersion) debugConsole->SetActive(true);
    AnalyticsManager::OnScreen(ScreenType::Startup, 0);
    if (!isServerInstance && !Game::Options().Last("--server-instance")) {
      if (!DebugValues::Current().staysInStartup) Scenes::Load(GameLoadingScene, Instead);
      return;
    }
    manager.Object().Add<Pipes>();
    Scenes::Load(ServerInstanceScene, Instead);
  }
};
COMPONENT(Startup);
