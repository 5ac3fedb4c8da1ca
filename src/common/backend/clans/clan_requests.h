// What the clans screen asks of the backend. Each request ends with the screen that made it.
#pragma once
#include <functional>
#include <optional>

#include "backend/clans/clan_info.h"
#include "base/weak_handle.h"

struct ClanRow {
  int id;
  std::string name;
  int members;
  bool operator==(const ClanRow&) const = default;
};
std::vector<ClanRow> ClansIn(std::string_view reply);
std::optional<ClanInfo> ClanInfoIn(std::string_view reply);

class ClanRequests {
 public:
  // The reply is the backend's own words for the player, or what went wrong on the way to it.
  using Shows = std::function<void(const std::string& reply)>;

  static void GetClans(
      const Trackable& screen, const std::string& searchText,
      std::function<void(const std::optional<std::vector<ClanRow>>&)> then);  // none after a failure
  static void GetClanInfo(const Trackable& screen, int clanID,
                          std::function<void(const std::optional<ClanInfo>&)> then);
  static void GetUserInfo(const Trackable& screen, int userID,
                          std::function<void(const std::string& name)> onFinished);

  static void JoinClanCR(const Trackable& screen, int clanID, Shows then);
  static void LeaveClanCR(const Trackable& screen, Shows then);
  static void CreateClanCR(const Trackable& screen, const std::string& clanname, const std::string& clanTag,
                           Shows then);
  static void AcceptClanInviteCR(const Trackable& screen, int clanID, Shows then);
  static void AcceptJoinRequest(const Trackable& screen, int userID, Shows then);
  static void DoClanLeaderCommand(const Trackable& screen, int selectedMemberID, ClanLeaderCommand command,
                                  Shows then);
};
