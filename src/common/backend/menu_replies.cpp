/*
 * Turns the backend's replies to the main menu into records, treating each as text that may be
 * broken. Start-up fields are matched by their order in StartupRecord, while the leaderboard and
 * the chat are split at separators, limited in rows and stripped of tags. Unreadable parts are
 * left out or keep their defaults. ReadJson fills the same start-up record from JSON and checks
 * its sale with SalePriceIn and UtcTimeIn.
 */
#include "backend/menu_replies.h"

#include <ctime>

#include "backend/account/rank_tables.h"
#include "base/log.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"

constexpr size_t MostRows = 200;

static std::vector<std::string> FilledPieces(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces = FilledParts(text, separator);
  // Cuts from the end, so the first 200 pieces stay in their order.
  if (pieces.size() > MostRows) pieces.resize(MostRows);
  return pieces;
}

static bool IsPage(std::string_view reply) {
  return Trimmed(reply).starts_with('<');
}

static std::string WebAddressIn(std::string_view text) {
  const std::string address(Trimmed(text));
  // Only the comparison is in small letters. The address is returned with its own capitals, since
  // these can matter in a path.
  return Lower(address).starts_with("https://") || Lower(address).starts_with("http://") ? address : "";
}

static std::string Harmless(std::string_view text, size_t mostLetters) {
  std::string plain = StripTags(text);
  size_t end = 0;
  // Counts letters of UTF-8, not bytes: a byte of the form 10xxxxxx continues a letter and is not
  // counted, so the cut never splits one. With 2 letters allowed, "héy" stops at the y and keeps
  // the three bytes of "hé".
  for (size_t letters = 0; end < plain.size(); end++)
    if ((plain[end] & 0xc0) != 0x80 && letters++ == mostLetters) break;
  return Replaced(plain.substr(0, end), "<", "‹");  // or it would open a tag that the next text closes
}

// Only numbers can fail. Any string is taken as it is, and a flag is true for "1" and false for
// all else.
template <class Field>
static bool ReadField(const std::string& text, Field& field) {
  if constexpr (std::is_same_v<Field, std::string>) {
    field = text;
  } else if constexpr (std::is_same_v<Field, bool>) {
    field = Trimmed(text) == "1";
  } else {
    const std::optional<Field> number = NumberIn<Field>(Trimmed(text));
    if (!number) return false;
    field = *number;
  }
  return true;
}

std::optional<StartupRecord> StartupRecordIn(std::string_view reply) {
  if (reply.empty() || IsPage(reply)) return std::nullopt;
  const std::vector<std::string> fields = Split(reply, Separator::StartupField);
  StartupRecord record;
  size_t place = 0;
  // Walks the members in step with the fields, so a member put in the middle of StartupRecord
  // shifts the meaning of those after it. place moves on even when a field can't be read, or the
  // next ones would slip. At the end it is the number of members, which the check below needs.
  MemberAccess::Walk<StartupRecord>([&](auto member) {
    if (place < fields.size() && !ReadField(fields[place], record.*member.pointer))
      Log::WarnOnce("dropped the start-up record's ", member.name, ": it is no number");
    place++;
  });
  if (fields.size() < place) Log::WarnOnce("the start-up record ends after ", fields.size(), " fields");
  for (std::string* link : {&record.privacyPolicyURL, &record.communityLink, &record.featuredImageURL,
                            &record.featuredLink, &record.popupImageURL})
    *link = WebAddressIn(*link);
  // popupLink is not in the list above because it may be a command word. With a colon or a slash
  // it is taken for an address and must pass as one.
  if (record.popupLink.find_first_of(":/") != std::string::npos)
    record.popupLink = WebAddressIn(record.popupLink);
  return record;
}

std::optional<Price> SalePriceIn(std::string_view text) {
  // "250g" splits into "250" and an empty piece, and the second piece means gold. "900" stays
  // whole and means credits.
  const std::vector<std::string> pieces = Split(Lower(text), "g");
  const std::optional<int> cost = NumberIn<int>(Trimmed(pieces[0]));
  // An empty optional compares as false here, so text without a number and a negative cost both
  // give none.
  return cost >= 0 ? std::optional(Price{*cost, pieces.size() > 1}) : std::nullopt;
}

std::optional<std::int64_t> UtcTimeIn(const std::string& text) {
  std::tm parts{};
  const char* end = strptime(text.c_str(), "%Y-%m-%d %H:%M:%S", &parts);
  // strptime gives null where the text doesn't fit, and otherwise the place where it stopped, so
  // anything left over is refused too. timegm reads the parts as UTC; mktime would apply the local
  // time zone.
  return end && !*end ? std::optional<std::int64_t>(timegm(&parts)) : std::nullopt;
}

static bool IsFeaturedPartSold(const StartupRecord& record) {
  const PlayerCustomizable* part =
      PlayerCustomizables::Find(static_cast<CustomizationType>(record.featuredType), record.featuredIndex);
  return part && part->cost > 0;
}

void ReadJson(const Json& json, StartupRecord& record, JsonNotes& notes) {
  ReadFields(json, record, notes);
  if (!record.salePrice.empty() && !SalePriceIn(record.salePrice))
    notes.Add(R"(wants a salePrice such as "900", or "250g" for gold)");
  if (!record.salePrice.empty() && !IsFeaturedPartSold(record)) {
    notes.Add("wants the featuredType and featuredIndex of a part that has a price without the sale, too");
    record.salePrice.clear();  // or it would take from everybody what all robots come with
  }
  if (!UtcTimeIn(record.saleEnd)) notes.Add(R"(wants a saleEnd such as "2030-12-31 18:00:00", in UTC)");
}

VersionVerdict VersionVerdictIn(std::string_view reply, const std::string& version,
                                const std::string& testVersion) {
  VersionVerdict verdict;
  if (Trimmed(reply).empty() || IsPage(reply)) return verdict;  // that is no reason to lock a player out
  const std::vector<std::string> accepted = Split(reply, ","), testPieces = Split(reply, "*");
  // A whole piece must equal the version: "1.5" is found in "1.4,1.5" but not in "1.50". The last
  // piece may be the address for the update, and if it is a version instead, WebAddressIn leaves
  // the address empty.
  verdict.isOutdated = !std::ranges::count(accepted, version);
  if (accepted.size() >= 2) verdict.updateGameURL = WebAddressIn(accepted.back());
  verdict.isTestOutdated =
      !testVersion.empty() && testPieces.size() >= 2 && !IsNamed(testPieces[0], testVersion);
  if (verdict.isTestOutdated) verdict.updateTestVersionURL = WebAddressIn(testPieces[1]);
  return verdict;
}

std::vector<LeaderboardRow> LeaderboardIn(std::string_view reply) {
  constexpr size_t LongestName = 16;
  std::vector<LeaderboardRow> rows;
  for (const std::string& record : FilledPieces(Trimmed(reply), ";")) {
    const std::vector<std::string> pieces = Split(record, ",");
    // "Ann,1500" gives a row with 1500 points and the rank that belongs to them; further pieces
    // are ignored. A bad row costs only itself.
    if (const auto points = pieces.size() >= 2 ? NumberIn<float>(pieces[1]) : std::nullopt)
      rows.push_back({Harmless(pieces[0], LongestName), *points, RankTables::RankedModeRankName(*points)});
    else
      Log::WarnOnce("dropped a row of the leaderboard that has no points");
  }
  return rows;
}

LobbyChat LobbyChatIn(std::string_view reply) {
  constexpr size_t LongestMessage = 700;
  const std::vector<std::string> pieces = FilledPieces(reply, Separator::Piece);
  LobbyChat chat;
  if (pieces.empty()) return chat;
  for (const std::string& message : FilledPieces(pieces[0], Separator::ChatMessage))
    if (message.size() > 1) chat.messages.push_back(Harmless(message, LongestMessage));
  // Stays empty if the count is missing or no number, which the menu can tell from a lobby with 0
  // players.
  if (pieces.size() >= 2) chat.playersInLobby = NumberIn<int>(Trimmed(pieces[1]));
  return chat;
}
