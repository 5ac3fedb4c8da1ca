// Which backend the game talks to. What one has given is kept by itself and shown to no other: logins,
// results to send, tuning.
#pragma once
#include <functional>
#include <string>

#include "network/web/web.h"

class KnownBackend {
 public:
  // The name under which a thing is kept for this backend:
  // Key("login"). Before it is met, that is the plain one.
  static std::string Key(std::string_view thing);
  // The same, but plain at home: for what was kept there before there were others.
  static std::string KeyAbroad(std::string_view thing);
  // To be waited for before anything that is secret. The answer has failed where no backend is.
  static void Meet(Web::Then then);
  // Whether it has an account of this name.
  static void AskFor(const std::string& username,
                     std::function<void(const WebAnswer&, bool hasAccount)> then);
};
