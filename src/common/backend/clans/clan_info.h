// A clan as the backend tells it. The names are keys on the wire.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/members.h"

struct ClanInfo {
  MEMBERS(ClanInfo);
  FIELD(int, id) = 0;
  FIELD(std::string, members);  // account ids, as IdsIn reads them
  FIELD(std::string, name);
  FIELD(std::string, joinRequests);  // likewise; told only of the own clan
  FIELD(int, leader) = 0;
  FIELD(std::string, tag);
  std::vector<int> joinRequestsList;  // the screen fills it
};

enum class ClanLeaderCommand { MakeLeader = 1, Kick = 2 };

std::vector<int> IdsIn(std::string_view listed);  // "12,,15,"
