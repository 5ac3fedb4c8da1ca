/*
 * Keeps clans in three tables: the clans, their members, and the wishes, which are requests to
 * join or, with isInvite, invitations. Founding and leaving are built from the smaller steps, such
 * as Join and ReplaceLeader. Each takes several statements, so they rely on the caller's
 * transaction to be kept whole.
 */
#include "backend_server/clans.h"

#include "base/database.h"
#include "core/bad_words.h"

static std::vector<int> IdsIn(const std::vector<Database::Row>& rows) {
  std::vector<int> ids;
  for (const Database::Row& row : rows) ids.push_back(static_cast<int>(row.Whole(0)));
  return ids;
}

std::optional<Clan> Clans::Find(int id) {
  const auto rows = database.Run("SELECT name, tag, leader FROM clans WHERE id = ?", {id});
  if (rows.empty()) return std::nullopt;
  return Clan{id,
              rows[0].Text(0),
              rows[0].Text(1),
              static_cast<int>(rows[0].Whole(2)),
              IdsIn(database.Run("SELECT account FROM clanMembers WHERE clan = ? ORDER BY number", {id})),
              IdsIn(database.Run(
                  "SELECT account FROM clanWishes WHERE clan = ? AND NOT isInvite ORDER BY number", {id}))};
}

std::optional<int> Clans::ClanOf(int account) {
  const std::vector<int> clans =
      IdsIn(database.Run("SELECT clan FROM clanMembers WHERE account = ?", {account}));
  return clans.empty() ? std::nullopt : std::optional(clans[0]);
}

std::vector<int> Clans::Invites(int account) {
  return IdsIn(
      database.Run("SELECT clan FROM clanWishes WHERE account = ? AND isInvite ORDER BY number", {account}));
}

bool Clans::Found(const std::string& name, const std::string& tag, int leader) {
  // Compares what the eye sees, names with names and tags with tags. SQL can't do that, so all
  // clans are read.
  const std::u32string nameSeen = AtFirstSight(name), tagSeen = AtFirstSight(tag);
  for (const Database::Row& row : database.Run("SELECT name, tag FROM clans"))
    if (AtFirstSight(row.Text(0)) == nameSeen || AtFirstSight(row.Text(1)) == tagSeen) return false;
  const std::vector<int> founded = IdsIn(database.Run(
      "INSERT INTO clans (name, tag, leader) VALUES (?, ?, ?) RETURNING id", {name, tag, leader}));
  // The leader has to be a member as well, or the clan would count as empty.
  Join(founded.at(0), leader);
  return true;
}

void Clans::Join(int clan, int account) {
  // Settles a request or invitation between these two. Wishes that concern other clans stay.
  database.Run("DELETE FROM clanWishes WHERE clan = ? AND account = ?", {clan, account});
  database.Run("INSERT INTO clanMembers (clan, account) VALUES (?, ?)", {clan, account});
}

void Clans::Leave(int account) {
  // Asked first, since the membership that tells it is deleted next.
  const std::optional<int> clan = ClanOf(account);
  if (!clan) return;
  database.Run("DELETE FROM clanMembers WHERE account = ?", {account});
  // Comes after the deletion, so that the one who leaves can't be chosen again.
  ReplaceLeader(account);
  if (!Find(*clan)->members.empty()) return;
  database.Run("DELETE FROM clans WHERE id = ?", {*clan});
  // Otherwise Invites would still name a clan that is gone.
  database.Run("DELETE FROM clanWishes WHERE clan = ?", {*clan});
}

void Clans::ReplaceLeader(int account) {
  // The comparison is 0 for members in good standing and 1 for banned ones, so the banned come
  // last. Of numbers 4 (banned), 7 and 9, 7 leads. The ban is read from the stored record, so it
  // must be saved before this is called.
  database.Run(
      "UPDATE clans SET leader = (SELECT account FROM clanMembers JOIN accounts ON accounts.id = account "
      "WHERE clan = clans.id ORDER BY record ->> '$.info.banReason' <> '', number LIMIT 1) WHERE leader = ?",
      {account});
}

void Clans::SetLeader(int clan, int account) {
  database.Run("UPDATE clans SET leader = ? WHERE id = ?", {account, clan});
}

void Clans::Wish(int clan, int account, bool isInvite) {
  constexpr int MostRequests = 100;
  database.Run("INSERT OR REPLACE INTO clanWishes (clan, account, isInvite) VALUES (?, ?, ?)",
               {clan, account, isInvite ? 1 : 0});
  // Skips the newest 100 requests and deletes the rest: of 101, the oldest goes. SQLite takes
  // OFFSET only after a LIMIT, and -1 means none. Invitations are not counted.
  database.Run(
      "DELETE FROM clanWishes WHERE number IN (SELECT number FROM clanWishes WHERE clan = ? AND NOT isInvite "
      "ORDER BY number DESC LIMIT -1 OFFSET ?)",
      {clan, MostRequests});
}

void Clans::Forget(int account) {
  Leave(account);
  database.Run("DELETE FROM clanWishes WHERE account = ?", {account});
}
