// What the game is started with.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/enumeration.h"

ENUMERATION(DeviceKind, Desktop, Phone);

struct PictureWish {
  std::string file;
  float second;
  bool operator==(const PictureWish&) const = default;
};

struct StartOptions {
  std::string content = "content.pack";
  std::string scene = "Startup";
  std::string data;  // the folder of all that is kept between runs; with none, nothing is kept
  DeviceKind device = DeviceKind::Desktop;
  int width = 1280, height = 720;
  bool isOffscreen = false;
  bool drawsEveryFrame = false;  // offscreen, only the frames of pictures are drawn otherwise
  std::optional<float> seconds;  // of game time, as fast as the machine can
  std::vector<PictureWish> pictures;
  bool wantsHelp = false;

  // The values of an option that was entered elsewhere, in the order in which they were given.
  std::vector<std::string> All(const std::string& option) const;
  std::optional<std::string> Last(const std::string& option) const;
  std::multimap<std::string, std::string> others;
};

// An option is entered by the code that reads it:
//   static const bool botsAreEntered = StartOption::Enter({"--bots", "N", "plays against N bots"});
struct StartOption {
  std::string name, value, help;  // with no value, it is a switch
  // Says whether the value can be understood. Without it any value is, and goes to the others.
  bool (*take)(StartOptions& options, const std::string& value) = nullptr;
  static bool Enter(StartOption option);
};

std::string StartHelp();

// None where an argument can't be understood; the reason is then in error.
std::optional<StartOptions> ReadStartOptions(const std::vector<std::string>& arguments, std::string& error);
