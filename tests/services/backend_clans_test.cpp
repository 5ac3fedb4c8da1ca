// LABELS real_time
#include "backend/clans/clan_requests.h"
#include "base/database.h"
#include "services/backend_visit.h"

namespace {
struct ClanLife : BackendVisit {
  ClanLife() {
    for (const char* name : {"Bob", "Cem"}) Register(name);
    REQUIRE(Create("Ada", "Iron Convoy", "IRON") == "success");
  }
  std::string Create(const std::string& who, const std::string& name, const std::string& tag) {
    return PostAs(who, "create_clan.php", {{"clanName", name}, {"clanTag", tag}});
  }
  std::string Join(const std::string& who, int clan = 1) {
    return PostAs(who, "join_clan.php", {{"clanID", Text(clan)}});
  }
  std::string Accept(const std::string& who, const std::string& asker) {
    return PostAs(who, "accept_clan_join_request.php", {{"userID", Text(Info(asker).id)}});
  }
  std::string Command(const std::string& who, ClanLeaderCommand command, const std::string& member) {
    return PostAs(who, "clan_leader_command.php",
                  {{"selectedMemberID", Text(Info(member).id)}, {"commandID", Text(int(command))}});
  }
  std::string NamesOf(const std::string& ids) {
    std::string names;
    for (const int id : IdsIn(ids)) names += Post("get_user_info.php", {{"userID", Text(id)}}) + " ";
    return names;
  }
  // Members, the leader, and who asks to join.
  std::string Shown(int clan = 1) {
    const auto info = ClanInfoIn(Post("get_clan_info.php", {{"clanID", Text(clan)}, {"detailed", "True"}}));
    return info ? Text(NamesOf(info->members), "under ", NamesOf(Text(info->leader)), "< ",
                       NamesOf(info->joinRequests))
                : "none";
  }
};
}  // namespace

TEST_CASE_FIXTURE(ClanLife, "a clan is joined, led, handed over and left, and outlasts the server") {
  using enum ClanLeaderCommand;
  Join("Bob");
  Join("Cem");
  CHECK(Shown() == "Ada under Ada < Bob Cem ");
  for (const char* stranger : {"Bob", "Cem"}) {
    CHECK(Accept(stranger, "Bob") != "success");
    CHECK(Command(stranger, Kick, "Ada") != "success");
  }
  CHECK(Accept("Ada", "Bob") == "success");
  CHECK(Accept("Ada", "Bob") != "success");
  CHECK(Command("Bob", MakeLeader, "Bob") != "success");
  CHECK(Command("Ada", MakeLeader, "Cem") != "success");
  CHECK(Command("Ada", MakeLeader, "Bob") == "success");
  Restart(60);
  CHECK(Shown() == "Ada Bob under Bob < Cem ");
  CHECK(Info("Bob").clanID == 1);
  CHECK(Command("Ada", Kick, "Bob") != "success");
  CHECK(Accept("Bob", "Cem") == "success");
  CHECK(Command("Bob", Kick, "Ada") == "success");
  CHECK(Info("Ada").clanID == -1);
  backend.Command({"remove", "Bob"});
  CHECK(Shown() == "Cem under Cem < ");
  CHECK(PostAs("Cem", "leave_clan.php") == "success");
  CHECK(Shown() == "none");
  CHECK(Create("Ada", "Iron Convoy", "IRON") == "success");
}

TEST_CASE_FIXTURE(ClanLife, "who is let in after finding another clan is invited instead") {
  Join("Bob");
  CHECK(Create("Bob", "Dust Devils", "DD") == "success");
  CHECK(Accept("Ada", "Bob") != "success");
  CHECK(Info("Bob").clanInvites == std::vector{1});
  const auto accept = [&] { return PostAs("Bob", "accept_clan_invite.php", {{"clanID", "1"}}); };
  CHECK(accept() != "success");
  PostAs("Bob", "leave_clan.php");
  CHECK(accept() == "success");
  CHECK(Info("Bob").clanInvites.empty());
  CHECK(Shown() == "Ada Bob under Ada < ");
}

TEST_CASE_FIXTURE(ClanLife, "a banned leader hands over to the next member in good standing") {
  for (const char* name : {"Bob", "Cem"}) {
    Join(name);
    CHECK(Accept("Ada", name) == "success");
  }
  for (const char* name : {"Bob", "Ada"}) backend.Command({"ban", name, "Wall hacks"});
  CHECK(Shown() == "Ada Bob Cem under Cem < ");
  CHECK(Command("Cem", ClanLeaderCommand::MakeLeader, "Ada") != "success");
  CHECK(Shown() == "Ada Bob Cem under Cem < ");
}

TEST_CASE_FIXTURE(ClanLife,
                  "a clan is found by its whole tag or name, however many larger ones have it in theirs") {
  Database(backend.data.path + "/accounts.sqlite", "").Run(R"(
    INSERT INTO clans (name, tag, leader) WITH RECURSIVE numbers(n) AS (SELECT 1 UNION SELECT n + 1 FROM numbers
      WHERE n < 60) SELECT 'A Dodo ' || n, 'X' || n, 1000 + n FROM numbers)");
  Database(backend.data.path + "/accounts.sqlite", "")
      .Run("INSERT INTO clanMembers (clan, account) SELECT id, leader FROM clans WHERE leader > 1000");
  CHECK(Create("Bob", "Ostriches", "DO") == "success");
  CHECK(Create("Cem", "Dodo", "CC") == "success");
  const auto first = [&](const char* text) {
    return ClansIn(Post("get_clans.php", {{"searchText", text}})).at(0).name;
  };
  CHECK(first("do") == "Ostriches");
  CHECK(first("DODO") == "Dodo");
}

TEST_CASE_FIXTURE(ClanLife, "nobody closes a clan with requests to join it") {
  Database(backend.data.path + "/accounts.sqlite", "").Run(R"(
    INSERT INTO clanWishes WITH RECURSIVE numbers(n) AS (SELECT 1 UNION SELECT n + 1 FROM numbers WHERE n < 100)
      SELECT n, 1, 1000 + n, 0 FROM numbers)");
  const auto asking = [&] {
    return IdsIn(
        ClanInfoIn(Post("get_clan_info.php", {{"clanID", "1"}, {"detailed", "True"}}))->joinRequests);
  };
  for (int i = 0; i < 2; i++) CHECK(Join("Bob") == "Request sent.");
  CHECK(asking().size() == 100);
  CHECK(asking().front() == 1002);
  CHECK(Accept("Ada", "Bob") == "success");
}

TEST_CASE_FIXTURE(ClanLife, "names and tags that would mislead or break a reply are refused") {
  for (const auto& [name, tag] : std::vector<std::pair<std::string, std::string>>{
           {"iron convoy", "NEW"},  {"New Ones", "iron"},         {"100%%NEXT%", "NEW"},
           {"New,Ones", "NEW"},     {"<b>New</b>", "NEW"},        {"New Ones", "]["},
           {"New Ones", ""},        {"New Ones", "toolong"},      {"  N  ", "NEW"},
           {"shit happens", "NEW"}, {"Iron  Convoy", "NEW"},      {"Iron Convoy\u200B", "NEW"},
           {"\u202EyovnoC", "NEW"}, {"Iro\u0301n Convoy", "NEW"}, {"\u3164\u3164\u3164", "NEW"},
           {"Pit-Crew", "NEW"},     {"Ir\u043En Convoy", "NEW"},  {"\uFF29ron Convoy", "NEW"},
           {"New Ones", "lR0N"},    {"New Ones", "IRON\u00AD"},   {"New Ones\u0995", "NEW"}}) {
    CAPTURE(name);
    CHECK(!Create("Bob", name, tag).starts_with("success"));
  }
  CHECK(Create("Bob", "★ Größe 八 ёшь", "ÄÖÜ") == "success");
  const auto found = [&](const std::string& text) {
    return ClansIn(Post("get_clans.php", {{"searchText", text}})).size();
  };
  CHECK(found("") == 2);
  CHECK(found("CONV") == 1);
  CHECK(found("iron") == 1);
  CHECK(found("äöü") == 1);
  CHECK(found("%") == 0);
}
