// What the backend tells the main menu, from text to records. No text can make these fail.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "backend/backend_protocol.h"

// Each field on its own: one that is missing or can't be read keeps its default. Links are web addresses or
// empty. None where the text is no such record at all.
std::optional<StartupRecord> StartupRecordIn(std::string_view reply);

struct Price {
  int cost = 0;
  bool costsGold = false;
  bool operator==(const Price&) const = default;
};
std::optional<Price> SalePriceIn(std::string_view text);
std::optional<std::int64_t> UtcTimeIn(const std::string& text);

struct VersionVerdict {
  bool isOutdated = false, isTestOutdated = false;
  std::string updateGameURL, updateTestVersionURL;
};
// The test version is empty unless this is a test build.
VersionVerdict VersionVerdictIn(std::string_view reply, const std::string& version,
                                const std::string& testVersion);

// Names and messages come without tags.
struct LeaderboardRow {
  std::string name;
  float points;
  std::string rankName;
};
std::vector<LeaderboardRow> LeaderboardIn(std::string_view reply);

struct LobbyChat {
  std::vector<std::string> messages;
  std::optional<int> playersInLobby;
};
LobbyChat LobbyChatIn(std::string_view reply);
