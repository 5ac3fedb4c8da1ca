// The scenes that code knows by name.
#pragma once

constexpr const char* StartupScene = "Startup";
constexpr const char* GameLoadingScene = "GameLoading";
constexpr const char* MainScene = "Main";
constexpr const char* GarageScene = "CustomizeScene";  // stays beside all others
constexpr const char* ServerInstanceScene = "GameScene";
