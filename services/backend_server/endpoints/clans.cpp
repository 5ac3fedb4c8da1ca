// Founding, joining, leading and leaving clans. What is
// refused is said in words for the player, and shown as it is.
#include "backend/backend_protocol.h"
#include "backend/clans/clan_info.h"
#include "backend_server/endpoint.h"
#include "base/text.h"
#include "core/bad_words.h"

// Answers requests about clans with plain text: lists and records for lookups, and for changes
// either Success or the sentence that the player is to read. Handlers check first and change last,
// and membership changes go through storage.clans. A player gets into a clan from two sides: a
// request waits until the leader accepts it, while an invitation lets the player in at once.
// Leaders' commands find the clan through ClanLedBy, so it is their own clan whatever the form
// says. The table at the end binds handlers to addresses and to the login they need.
constexpr const char *NoSuchClan = "There is no such clan.", *InClanAlready = "Leave your clan first.",
                     *ClanIsFull = "That clan is full.",
                     *NotTheLeader = "Only the leader of a clan may do that.";
// Tested with >= before each Join here, so a clan of 49 takes one more and a clan of 50 none.
constexpr size_t MostMembers = 50;

// A comma follows each id, the last one too: 3 and 7 give "3,7,", and no ids give an empty text.
static std::string Listed(const std::vector<int>& ids) {
  std::string listed;
  for (const int id : ids) listed += Text(id, ",");
  return listed;
}

static std::string GetClans(Request& request) {
  std::string reply;
  // instr takes % and _ in the search as plain signs, which LIKE would not. An exact name or tag
  // comes first, then the larger clans. The inner JOIN leaves out a clan without members, and
  // group_concat puts no comma after the last account, unlike Listed.
  for (const Database::Row& row : request.storage.database.Run(
           "SELECT clans.id, name, group_concat(account) FROM clans JOIN clanMembers ON clan = clans.id "
           "WHERE instr(lower(name), lower(?1)) OR instr(lower(tag), lower(?1)) OR ?1 = '' "
           "GROUP BY clans.id "
           "ORDER BY lower(?1) IN (lower(name), lower(tag)) DESC, count(*) DESC, name LIMIT 50",
           {std::string(Trimmed(request.form.Text("searchText")))}))
    reply += Text(row.Whole(0), Separator::ClanField, row.Text(1), Separator::ClanField, row.Text(2),
                  Separator::Clan);
  return reply;
}

static std::string GetClanInfo(Request& request) {
  const std::optional<Clan> clan = request.storage.clans.Find(request.form.Whole("clanID", -1, INT32_MAX));
  if (!clan) return NoSuchClan;
  ClanInfo info;
  info.id = clan->id;
  info.members = Listed(clan->members);
  info.name = clan->name;
  // Requests are filled in only when asked for; otherwise the field stays as ClanInfo sets it up.
  if (request.form.Flag("detailed")) info.joinRequests = Listed(clan->joinRequests);
  info.leader = clan->leader;
  info.tag = clan->tag;
  return WriteJson(info).Dump();
}

static std::string GetUserInfo(Request& request) {
  // An unknown id gives an empty reply and no refusal.
  return request.storage.NameOf(request.form.Whole("userID", -1, INT32_MAX)).value_or("");
}

// Names stand between separators, tags in brackets before a player's name, and both in rich text. No sign in
// them may be invisible, or a second clan could pass for the first.
static bool IsNeat(const Request& request, const std::string& text, int fewestLetters, int mostLetters) {
  const auto letters = static_cast<int>(LettersIn(text));
  // Both limits are included, so a tag of 2 or of 5 letters passes. The search for double blanks
  // misses a single one at either end, which is why CreateClan trims both texts first.
  return letters >= fewestLetters && letters <= mostLetters && text.find_first_of("%,;<>[]") == text.npos &&
         text.find("  ") == text.npos && ShowsEachLetter(text) && request.IsNameForPlayers(text);
}

static std::string CreateClan(Request& request) {
  const std::string name(Trimmed(request.form.Text("clanName"))), tag(Trimmed(request.form.Text("clanTag")));
  const int founder = request.account->info.id;
  if (request.storage.clans.ClanOf(founder)) return InClanAlready;
  if (!IsNeat(request, name, 3, 20)) return "A clan's name has 3 to 20 letters, and no signs like % or [.";
  if (!IsNeat(request, tag, 2, 5)) return "A clan's tag has 2 to 5 letters, and no signs like % or [.";
  // Whether the name or tag is taken shows only in what Found returns; nothing looks it up
  // beforehand.
  return request.storage.clans.Found(name, tag, founder) ? Success : "This name or tag is taken.";
}

// The leader lets in who asks. Who has been invited needs nobody's leave.
static std::string JoinClan(Request& request) {
  Clans& clans = request.storage.clans;
  const AccountInfo& info = request.account->info;
  const std::optional<Clan> clan = clans.Find(request.form.Whole("clanID", -1, INT32_MAX));
  if (!clan) return NoSuchClan;
  // Who asks again may have been let in meanwhile.
  if (const std::optional<int> own = clans.ClanOf(info.id)) return own == clan->id ? Success : InClanAlready;
  // Stands after the test for the player's own clan, so that a member of a full clan still hears
  // Success. It stands before the invitations, so an invitation keeps no place free.
  if (clan->members.size() >= MostMembers) return ClanIsFull;
  if (std::ranges::count(info.clanInvites, clan->id)) {
    clans.Join(clan->id, info.id);
    return Success;
  }
  // The last argument tells who wishes: false notes the player's request, true the clan's
  // invitation, as in AcceptJoinRequest.
  clans.Wish(clan->id, info.id, false);
  return "Request sent.";
}

static std::string AcceptClanInvite(Request& request) {
  const bool isInvited =
      std::ranges::count(request.account->info.clanInvites, request.form.Whole("clanID", -1, INT32_MAX)) > 0;
  // JoinClan reads the same clanID and makes its own checks again. Without the test here, a player
  // who isn't invited would send a request instead of being refused.
  return isInvited ? JoinClan(request) : "That clan has not invited you.";
}

static std::string LeaveClan(Request& request) {
  if (!request.storage.clans.ClanOf(request.account->info.id)) return "You are in no clan.";
  request.storage.clans.Leave(request.account->info.id);
  return Success;
}

// Gives nothing both for a player without a clan and for a member who doesn't lead, so callers
// have one answer for the two.
static std::optional<Clan> ClanLedBy(const Request& request) {
  const AccountInfo& info = request.account->info;
  std::optional<Clan> clan = request.storage.clans.Find(info.clanID);
  return clan && clan->leader == info.id ? clan : std::nullopt;
}

// Who has found another clan meanwhile may still choose, and is invited.
static std::string AcceptJoinRequest(Request& request) {
  Clans& clans = request.storage.clans;
  const std::optional<Clan> clan = ClanLedBy(request);
  const int asker = request.form.Whole("userID", -1, INT32_MAX);
  if (!clan) return NotTheLeader;
  if (!std::ranges::count(clan->joinRequests, asker)) return "That player has not asked to join.";
  // Comes before the invitation below, so a full clan sends none.
  if (clan->members.size() >= MostMembers) return ClanIsFull;
  // Join is kept for players without a clan; one who has a clan must leave it first, as JoinClan
  // demands too.
  if (clans.ClanOf(asker)) {
    clans.Wish(clan->id, asker, true);
    return "That player is in another clan by now, and has an invitation to yours.";
  }
  clans.Join(clan->id, asker);
  return Success;
}

static bool IsBanned(const Request& request, int account) {
  // A record without a banReason yields NULL, and NULL <> '' isn't true in SQL, so that account
  // counts as not banned, as does an id that no account has.
  return !request.storage.database
              .Run("SELECT 1 FROM accounts WHERE id = ? AND record ->> '$.info.banReason' <> ''", {account})
              .empty();
}

static std::string DoLeaderCommand(Request& request) {
  const std::optional<Clan> clan = ClanLedBy(request);
  const int member = request.form.Whole("selectedMemberID", -1, INT32_MAX);
  if (!clan) return NotTheLeader;
  // Leave is told only the player, not the clan, so without this test a leader could remove
  // members of other clans.
  if (!std::ranges::count(clan->members, member)) return "That player is not in your clan.";
  switch (static_cast<ClanLeaderCommand>(request.form.Whole("commandID", 0, INT32_MAX))) {
    case ClanLeaderCommand::MakeLeader:
      if (IsBanned(request, member)) return "That player is banned.";
      request.storage.clans.SetLeader(clan->id, member);
      return Success;
    case ClanLeaderCommand::Kick:
      request.storage.clans.Leave(member);
      return Success;
  }
  // Reached by numbers that have no case above, since both cases return.
  return "There is no such command.";
}

// The bool exists so that Enter runs while the program's statics are set up. The first three
// entries ask for no login, so their handlers must not rely on request.account.
static const bool clansAreEntered = Endpoint::Enter({
    {"get_clans.php", GetClans},
    {"get_clan_info.php", GetClanInfo},
    {"get_user_info.php", GetUserInfo},
    {"create_clan.php", CreateClan, LoggedIn},
    {"join_clan.php", JoinClan, LoggedIn},
    {"leave_clan.php", LeaveClan, LoggedInOrBanned},
    {"accept_clan_invite.php", AcceptClanInvite, LoggedIn},
    {"accept_clan_join_request.php", AcceptJoinRequest, LoggedIn},
    {"clan_leader_command.php", DoLeaderCommand, LoggedIn},
});
