// Changes that the backend has not confirmed yet. They outlast the run, each for the account that made it.
// The backend makes each of them once, however often it is sent.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "backend/backend_protocol.h"
#include "network/web/web.h"

constexpr const char *ResultEndpoint = "match_finished.php", *HudEndpoint = "save_hud.php",
                     *AccessoriesEndpoint = "save_accessories.php";

class Outbox {
 public:
  // Who is logged in, and on which backend. What nobody has made is for who is next.
  static std::string Player();

  // A change's address is the name of its endpoint. So many of a kind are kept: of what is saved as a whole,
  // only the latest counts. Gives the change back with the id under which it is to be sent.
  static WebRequest Keep(WebRequest change, int most = MostUnconfirmedChanges,
                         const std::string& player = Player());
  static void Drop(const std::string& id);

  static std::vector<WebRequest> OfPlayer();
  static std::optional<WebRequest> Latest(std::string_view endpoint);  // of the player
};
