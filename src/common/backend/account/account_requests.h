// What the game asks of the backend for the account that is logged in. The game changes no balance itself: a
// request that succeeds fetches the record anew, and AccountManager::recordApplied tells of that.
// Requests outlive the screen that made them; an action runs only if its listener still lives.
#pragma once
#include <functional>
#include <string>

#include "network/web/web.h"

struct Customization;
struct MatchReport;
struct PlayerCustomizable;
struct RobotAccessory;

class AccountRequests {
 public:
  using Shows = std::function<void(const std::string& reply)>;

  static void MatchFinished(const MatchReport& report);
  static void SendUnconfirmed();  // all in the outbox

  // The reply holds "not" unless the thing was bought, and "gold" where that was lacking.
  static void BuyCustomizable(const PlayerCustomizable& part, const Customization* option,
                              const Trackable& listener, Shows onFinished);
  static void BuyAccessory(const RobotAccessory& accessory, const Trackable& listener, Shows onFinished);

  // Rewards that the backend doesn't grant at once stay in the
  // outbox, unless it refuses them for good. The text says which.
  static constexpr const char* RewardFollows = "The server can't give your reward now. It follows later.";
  static void WatchedAd(bool gold, const Trackable& listener, std::function<void(int reward)> onPaid,
                        Shows onNotPaid);
  static void GetXPMultiplier(const Trackable& listener, Shows onNotGranted);
  // The text is empty once the prize is the player's. Fetches no
  // record: the new balance would tell the prize before the reel does.
  static void OpenedLuckyBox(const PlayerCustomizable* customizableWon, int goldWon, int creditsWon,
                             const Trackable& listener, Shows onAnswered);

  static void SavedCustomizeHUD(const std::string& hud);
  static void SaveAccessories(const std::string& totalAccessories);
  static void DownloadControlSettings();

  // Mail has -1 stars.
  static void ProvideFeedback(int stars, const std::string& feedback, const Trackable& listener,
                              std::function<void(bool hasArrived)> onFinished);
  static void MailRead();
  // The reply becomes a chat line.
  static void SubmitIdea(const std::string& username, const std::string& command, const std::string& idea);
  static void TrySubmitForgotPassword(const std::string& username, const Trackable& listener,
                                      Shows onFinished);

  static void RefreshPunishment();
  // The reply becomes a chat line. The listener is the punished player, who is then to be told.
  static void PunishPlayer(const std::string& username, const std::string& punishment,
                           const Trackable& listener, std::function<void()> onAnswered);
};
