// Who is logged in and what the backend last said about them. Only requests and logging out change it.
#pragma once
#include <map>
#include <string>

#include "backend/account/account_info.h"
#include "base/space.h"
#include "base/weak_handle.h"

struct HudItemPlace {
  Vector2 anchor;
  float scale = 1;
};

struct AccountState : Trackable {
  std::string loggedInUsername, password;
  std::string refusedUsername;  // who would be logged in, but is a guest now; until the player is told
  AccountInfo accountInfo;
  std::map<std::string, HudItemPlace> customizableHUDItemsFromAccount;
  std::string currentPunishment;  // "mute" forbids chat
  int adsWatchedThisSession = 0;

  bool isMarkingMailRead = false;
  int downloadsUnderWay = 0;  // of the record and of control settings
  bool IsDownloadingAccountInfo() const { return downloadsUnderWay > 0; }

  static AccountState& Current();
};
