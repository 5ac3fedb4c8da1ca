// Who belongs to which clan, who leads it, and who wishes to join. An account is in one clan at most, and its
// longest-standing member follows a leader who leaves or is banned.
#pragma once
#include <optional>
#include <string>
#include <vector>

class Database;

struct Clan {
  int id;
  std::string name, tag;
  int leader;
  std::vector<int> members, joinRequests;  // accounts, the first of them first
};

class Clans {
 public:
  explicit Clans(Database& database) : database(database) {}

  std::optional<Clan> Find(int id);
  std::optional<int> ClanOf(int account);
  std::vector<int> Invites(int account);  // clans

  bool Found(const std::string& name, const std::string& tag, int leader);  // unless one of the two is taken
  void Join(int clan, int account);
  void Leave(int account);  // a clan without members is gone
  void SetLeader(int clan, int account);
  void ReplaceLeader(int account);                  // where it leads a clan
  void Wish(int clan, int account, bool isInvite);  // the oldest of too many requests makes room
  void Forget(int account);

 private:
  Database& database;
};
