// A backend of its own for one test: a real server on a free port, with nobody registered, gone afterwards.
// Made after the test's game, it is the one that the game talks to.
#pragma once
#include <string>
#include <vector>

#include "network/web/web.h"
#include "support/temporary_folder.h"

class LocalBackend {
 public:
  explicit LocalBackend(std::vector<std::string> options = {}) { Start(std::move(options)); }
  ~LocalBackend() { Kill(); }

  void Start(std::vector<std::string> options = {});  // also again, with the port and accounts that it had
  void Kill();
  // As its operator would: Put("tuning/GunSettings.json", R"({...})"), Command({"moderator", "Ada"}).
  void Put(const std::string& file, std::string_view text) const;
  std::string Command(std::vector<std::string> words, int output = 1) const;  // what it printed there

  // Waits for the answer without running a frame.
  WebAnswer Ask(const std::string& endpoint, std::optional<WebForm> form) const;

  const TemporaryFolder data;
  std::string address;
  int port = 0, process = 0;
};
