// What the main menu asks of the backend. Each request ends with the screen that made it; one that fails or
// is refused is logged and calls nothing.
#pragma once
#include <functional>

#include "backend/menu_replies.h"
#include "base/weak_handle.h"

struct Snapshot;

class MenuRequests {
 public:
  template <class Reply>
  using Then = std::function<void(const Reply&)>;

  static void GetLatestVersion(const Trackable& screen, const std::string& version,
                               const std::string& testVersion, Then<VersionVerdict> then);
  // The start-up record. It is in Offers by then, and the language file that it names is on its way. Calls
  // also after a failure, with none, so that the screen knows when to ask again.
  static void GetPrivacyPolicy(const Trackable& screen, Then<std::optional<StartupRecord>> then);
  static void GetPrices(const Trackable& screen);  // unless Offers has them already
  static void GetOffersAnew(const Trackable& screen);

  static void GetLeaderboard(const Trackable& screen, Then<std::vector<LeaderboardRow>> then);
  // These two likewise.
  static void GetLobbyChat(const Trackable& screen, Then<std::optional<LobbyChat>> then);
  static void SendLobbyChatMessage(const Trackable& screen, const std::string& message,
                                   Then<std::optional<LobbyChat>> then);
  // With the text for the player, also after a failure.
  static void ClaimFreeGold(const Trackable& screen, Then<std::string> then);

  // A PNG or JPEG of a size that a menu can use.
  static void GetPicture(const Trackable& screen, const std::string& address, Then<Snapshot> then);
};
