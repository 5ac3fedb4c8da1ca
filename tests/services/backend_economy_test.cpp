// LABELS real_time
#include "backend/menu_replies.h"
#include "catalogue/addon.h"
#include "catalogue/cosmetics.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "catalogue/weapon.h"
#include "services/backend_visit.h"

namespace {
struct Economy : BackendVisit {
  Economy() { Restart(1000); }  // time enough for a match since Ada came

  void RegisterRich(const std::string& name) {
    backend.Put("backend/House.json", R"({"newCredits": 1000000, "newGold": 1000000})");
    Register(name);
  }
  std::string Buy(const std::string& name, const std::string& item, bool isOption = false,
                  Price shown = {1'000'000}) {
    return PostAs(name, "buy_item.php",
                  {{"item", item},
                   {"cost", Text(shown.cost)},
                   {"costsGold", shown.costsGold ? "True" : "False"},
                   {"customizableCustomization", isOption ? "True" : "False"}});
  }
  // The first of a name holds, so the given fields replace those of an ordinary lost match.
  void Finish(WebForm form, const std::string& name = "Ada") {
    form.insert(form.end(), {{"score", "3000"},
                             {"timeinmatch", "480"},
                             {"rankedTier", "-1"},
                             {"playerCount", "8"},
                             {"winnerRankPoints", "10"},
                             {"loserRankPoints", "10"}});
    PostAs(name, "match_finished.php", form);
  }
};
}  // namespace

TEST_CASE_FIXTURE(
    Economy, "all that waited for days without a connection is paid, and once, however often it is sent") {
  Restart(5 * Day);
  for (int evening = 0; evening < 3; evening++, Restart((5 + evening) * Day))
    for (int match = 0; match < 20; match++)
      Finish({{"resultID", Text("match", match)}, {"resent", "True"}, {"timeinmatch", "600"}});
  CHECK(Info().matchesLost == 20);
  CHECK(Info().xp == 20 * 3000);
  CHECK(Info().credits == 400 + 20 * 135);
}

TEST_CASE_FIXTURE(Economy, "what was noted while the clock was ahead stops nobody") {
  const auto play = [&] {
    Finish({});
    PostAs("Ada", "watched_ad.php");
    PostAs("Ada", "open_lucky_box.php", {{"creditsWon", "300"}, {"goldWon", "0"}});
  };
  Restart(40 * Day);
  play();
  const AccountInfo before = Info();
  Restart(1000);
  play();
  CHECK(Info().matchesLost == 2);
  CHECK(Info().credits == before.credits + 135 + 60 + 300);
}

TEST_CASE_FIXTURE(Economy, "a result that comes after newer ones is paid, if there was time for all") {
  Finish({{"resultID", "first"}, {"resent", "True"}, {"timeinmatch", "1900"}});
  for (const int third : {1960, 2440}) {
    Restart(third);
    Finish({{"resultID", Text(third)}});
  }
  for (const char* id : {"first", "second", "second", "invented"})
    Finish({{"resultID", id}, {"resent", "True"}});
  CHECK(Info().matchesLost == 4);
  CHECK(Info().xp == doctest::Approx(12000).epsilon(0.02));
}

TEST_CASE_FIXTURE(Economy, "a purchase costs the backend's price, once") {
  const PlayerCustomizable& gun = *PlayerCustomizables::Find(CustomizationType::Weapon, 1);
  const Customization& sight = *PlayerCustomizables::GetCustomization(CustomizationType::Weapon, 0, 2);
  const RobotAccessory& cone = *RobotAccessory::GetAccessory(1);
  CHECK(Buy("Ada", sight.FullIdentifier(gun), true) == "Yours now: " + sight.name);
  CHECK(Buy("Ada", sight.FullIdentifier(gun), true).starts_with("Not"));
  for (const char* shown : {"0", "100000"})
    PostAs("Ada", "buy_accessory.php", {{"accessoryID", "1"}, {"cost", shown}});
  CHECK(Buy("Ada", "type_Weapon_id_5") == "Not enough credits");
  for (const std::string item : {"type_Weapon_id_0", "type_Weapon_id_-1", "type_Weapon_id_05", "", "';--"})
    CHECK(Buy("Ada", item) == "That is not for sale");

  const AccountInfo info = Info();
  CHECK(info.credits == 400 - sight.cost - cone.price);
  CHECK(info.unlockedCustomizables.empty());
  CHECK(info.unlockedCustomizableCustomizations == std::vector{sight.FullIdentifier(gun)});
  CHECK(info.unlockedAccessories == std::vector{1});
}

TEST_CASE_FIXTURE(Economy, "what the operator puts on sale costs what the menu says, also in gold") {
  backend.Put("backend/StartupRecord.json",
              R"({"featuredIndex": 5, "salePrice": "7g", "saleEnd": "2100-01-01 00:00:00"})");
  CHECK(StartupFields().at(20) == "7g");
  for (const Price shown : {Price{6, true}, {1500, false}, {7, true}})
    Buy("Ada", "type_Weapon_id_5", false, shown);
  CHECK(Info().gold == 50 - 7);
  CHECK(Info().credits == 400);

  backend.Put("backend/StartupRecord.json",
              R"({"featuredIndex": 5, "salePrice": 150, "saleEnd": "2100-01-01 00:00:00"})");
  CHECK_MESSAGE(StartupFields().at(21) < "2100", "without its quotes, the part would be everybody's");

  for (const char* part : {"1", "999"}) {  // the gun that all begin with, and none
    backend.Put("backend/StartupRecord.json",
                Text(R"({"salePrice": "7", "saleEnd": "2100-01-01 00:00:00", "featuredIndex": )", part, "}"));
    CHECK(StartupFields().at(21) < "2100");
  }
}

TEST_CASE_FIXTURE(Economy, "no receipt reads like a refusal, whatever the part is called") {
  RegisterRich("Rich");
  size_t receipts = 0;
  for (const CustomizationType kind : Enumerators<CustomizationType>())
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind)) {
      const std::string reply =
          Lower(Buy("Rich", part->FullIdentifier(), false, {1'000'000, part->costsGold}));
      receipts += !Mentions(reply, "not") && !Mentions(reply, "gold");
    }
  CHECK(receipts > 50);
  CHECK(Info("Rich").unlockedCustomizables.size() == receipts);
}

TEST_CASE_FIXTURE(Economy, "the part on sale costs what the menu was told, until the sale ends") {
  const std::vector<std::string> fields = StartupFields();
  REQUIRE(fields.size() == 30);
  const PlayerCustomizable& part =
      *PlayerCustomizables::Find(CustomizationType(std::stoi(fields[18])), std::stoi(fields[19]));
  CHECK(std::stoi(fields[20]) == doctest::Approx(0.7 * part.cost).epsilon(0.02));
  CHECK(fields[21] == "2027-07-03 00:00:00");
  RegisterRich("Early");
  Buy("Early", part.FullIdentifier());
  CHECK(Info("Early").credits == 1000000 - std::stoi(fields[20]));
  Restart(2 * Day);
  Register("Late");
  Buy("Late", part.FullIdentifier(), false, {std::stoi(fields[20])});
  CHECK(Info("Late").credits == 1000000);
  Buy("Late", part.FullIdentifier());
  CHECK(Info("Late").credits == 1000000 - part.cost);
}

TEST_CASE_FIXTURE(Economy, "a match pays what could have been played") {
  struct Row {
    WebForm form;
    std::int64_t xp;
    int credits;
    float rankedPoints;
  };
  const std::vector<Row> rows{
      {{}, 3000, 135, 0},
      {{{"offlinemode", "true"}, {"won", "True"}, {"rankedTier", "0"}}, 3000, 101, 0},
      {{{"won", "True"}, {"rankedTier", "0"}}, 3000, 135, 1},
      {{{"won", "True"}, {"rankedTier", "3"}, {"loserRankPoints", "30"}}, 3000, 135, 2},
      {{{"rankedTier", "3"}, {"xpMultiplier", "50"}}, 3000, 135, 0},
      {{{"score", "1e30"}}, 12000, 220, 0},
      {{{"score", "-9"}}, 0, 60, 0},
      {{{"score", "200"}}, 200, 65, 0},
      {{{"timeinmatch", "10"}, {"won", "True"}, {"rankedTier", "0"}}, 2250, 0, 0},
      {{{"rankedTier", "nan"}}, 0, 0, 0}};
  const auto nameOf = [&](const Row& row) { return Text("Driver", &row - rows.data() + 1); };
  for (const Row& row : rows) Register(nameOf(row));
  Restart(2000);
  for (const Row& row : rows) {
    const std::string name = nameOf(row);
    CAPTURE(name);
    Finish(row.form, name);
    const AccountInfo info = Info(name);
    CHECK(info.xp == row.xp);
    CHECK(info.credits == 400 + row.credits);
    CHECK(info.rankedPoints == row.rankedPoints);
  }
  Register("Newcomer");
  Finish({{"won", "True"}, {"rankedTier", "0"}}, "Newcomer");  // there was no time to play that
  CHECK(Info("Newcomer").matchesWon == 0);
  Register("Latecomer");  // who had no backend until now
  for (int i = 0; i < 3; i++) Finish({{"resent", "True"}}, "Latecomer");
  CHECK(Info("Latecomer").matchesLost == 2);
  CHECK(Post("get_rank_leaderboard.php") == "Driver4,2;Driver3,1;");
  backend.Command({"ban", "Driver4", "Too good"});
  CHECK(Post("get_rank_leaderboard.php") == "Driver3,1;");
}

TEST_CASE_FIXTURE(Economy, "kills, deaths and time count once, from matches that are no practice") {
  const WebForm figures{{"kills", "9"}, {"deaths", "2"}, {"timeplayed", "480"}};
  PostAs("Ada", "get_account_info.php", figures);  // older games tell them here too
  const auto play = [&](WebForm more) {
    more.insert(more.end(), figures.begin(), figures.end());
    Finish(more);
  };
  play({{"offlinemode", "true"}});
  Restart(2000);
  play({{"offlinemode", "true"}, {"replacesonline", "true"}});
  Restart(3000);
  play({{"kills", "1e9"}});
  const AccountInfo info = Info();
  CHECK(info.kills == 9 + 480);
  CHECK(info.deaths == 4);
  CHECK(info.timeplayed == 960);
}

TEST_CASE_FIXTURE(Economy, "practice that is left counts as no defeat, and pays for points alone") {
  Finish({{"offlinemode", "true"}, {"left", "true"}});
  Restart(2000);
  Finish({{"offlinemode", "true"}, {"left", "true"}, {"score", "0"}});
  CHECK(Info().matchesLost == 0);
  CHECK(Info().credits == 400 + 101);
}

TEST_CASE_FIXTURE(Economy, "only a match that somebody has won is booked as won or lost") {
  const std::vector<std::pair<WebForm, int>> rows{{{{"left", "true"}, {"playerCount", "1"}}, 0},
                                                  {{{"left", "true"}, {"playerCount", "2"}}, 1},
                                                  {{{"tied", "True"}, {"rankedTier", "3"}}, 1},
                                                  {{{"playerCount", "1"}}, 2}};
  int time = 1000;
  for (const auto& [form, lost] : rows) {
    Restart(time += 1000);
    Finish(form);
    CHECK(Info().matchesLost == lost);
  }
}

TEST_CASE_FIXTURE(Economy, "an hour of quick wins over nobody pays no more than an hour of matches") {
  for (const char* name : {"Quick", "Honest"}) Register(name);
  const auto hourOf = [&](const std::string& name, int secondsEach, const char* score) {
    for (int time = secondsEach; time <= 3600; time += secondsEach) {
      Restart(2000 + time);
      Finish({{"won", "True"}, {"score", score}, {"timeinmatch", Text(secondsEach - 5)}}, name);
    }
    return Info(name);
  };
  const AccountInfo honest = hourOf("Honest", 330, "3300"), quick = hourOf("Quick", 70, "2260");
  CHECK(honest.xp == 10 * 3300);
  CHECK(quick.xp < 1.2 * honest.xp);
  CHECK(quick.credits < 1.2 * honest.credits);

  // Nor where all of them had to wait for a connection.
  Register("Unplugged");
  Restart(6000);
  for (int match = 20; match > 0; match--)
    Finish({{"won", "True"},
            {"score", "2260"},
            {"timeinmatch", "65"},
            {"resent", "True"},
            {"secondsAgo", Text(70 * match)}},
           "Unplugged");
  const double share = 20 * 70 / 3600.;
  CHECK(Info("Unplugged").xp < 1.2 * share * honest.xp + 2000);  // the first comes after a long rest
  CHECK(Info("Unplugged").credits < 400 + 1.2 * share * honest.credits);

  // Nor by the hundred, whatever they say of when they ended.
  Register("Inventor");
  for (int match = 0; match < 100; match++) {
    WebForm win{{"won", "True"}, {"score", "2000"}, {"timeinmatch", "60"}, {"resent", "True"}};
    if (match % 3 > 0) win.emplace_back("secondsAgo", match % 3 == 1 ? "0" : "90000");
    Finish(win, "Inventor");
  }
  CHECK(Info("Inventor").xp < (900 / 60 + 1) * 2000);  // time goes on while they arrive

  // Who comes back after a lost line has won all the same.
  Restart(7000);
  Finish({{"left", "True"}}, "Honest");
  Restart(7090);
  Finish({{"won", "True"}, {"score", "2500"}, {"timeinmatch", "80"}}, "Honest");
  CHECK(Info("Honest").xp == honest.xp + 3000 + 2500);
}

TEST_CASE_FIXTURE(Economy, "who hits nothing can still buy a gun and an addon after three matches") {
  for (int match = 1; match <= 4; match++) {
    Restart(1000 + 500 * match);
    Finish({{"score", "0"}, {"offlinemode", "true"}});
    if (match != 3) continue;
    CHECK(Buy("Ada", PlayerCustomizables::Get(WeaponType::Shotgun).FullIdentifier()).starts_with("Yours"));
    CHECK(Buy("Ada", PlayerCustomizables::Get(AddonType::Jumpshot).FullIdentifier()).starts_with("Yours"));
  }
  CHECK(Info().credits == 85);  // by then it takes a hit
}

TEST_CASE_FIXTURE(Economy,
                  "a boost doubles experience while it lasts, and a repeated result pays next to nothing") {
  const WebForm won{{"won", "True"}, {"xpMultiplier", "2"}, {"classScores", "1000,x,9999,5"}};
  PostAs("Ada", "get_xp_multiplier.php");
  Finish(won);
  const AccountInfo first = Info();
  CHECK(first.xp == 6000);
  CHECK(first.classXP == std::vector<std::int64_t>{1000, 0, 2000});
  Finish(won);
  const AccountInfo second = Info();
  CHECK(second.xp < 7000);
  CHECK(second.credits == first.credits);
  CHECK(second.matchesWon == 1);
  Restart(Day);
  Finish(won);
  CHECK(Info().xp == second.xp + 3000);
  Restart(2 * Day);
  WebForm late = won;
  late.insert(late.end(), {{"resent", "True"}, {"secondsAgo", Text(2 * Day - 2000)}});
  Finish(late);
  CHECK(Info().xp == second.xp + 3000 + 6000);
}

TEST_CASE_FIXTURE(Economy,
                  "films of an evening on a bad line are paid later, but no more than could be seen") {
  struct Row {
    int time, films;
    const char* isLate;
    int paid;
  };
  for (const Row& row : std::vector<Row>{{1000, 3, "False", 1},
                                         {2500, 3, "False", 1},
                                         {2510, 3, "True", 3},  // seen before those
                                         {5500, 3, "True", 3},
                                         {5510, 3, "False", 1},
                                         {5520, 3, "True", 1}}) {
    CAPTURE(row.time);
    CAPTURE(row.isLate);
    Restart(row.time);
    int paid = 0;
    for (int i = 0; i < row.films; i++)
      paid += PostAs("Ada", "watched_ad.php", {{"resent", row.isLate}}) == "60";
    CHECK(paid == row.paid);
  }
}

TEST_CASE_FIXTURE(Economy, "gifts are bounded and rationed") {
  const auto open = [&](const std::string& item, const char* gold) {
    return PostAs("Ada", "open_lucky_box.php", {{"item", item}, {"goldWon", gold}, {"creditsWon", "99999"}});
  };
  const WebForm offer{{"goldID", StartupFields().at(12)}};
  CHECK(open("type_Weapon_id_5", "0").starts_with("error"));
  for (int twice = 0; twice < 2; twice++) {
    PostAs("Ada", "watched_ad.php", {{"goldAd", "True"}});
    open("", "99999");
    PostAs("Ada", "claim_free_gold.php", offer);
  }
  PostAs("Ada", "claim_free_gold.php", {{"goldID", "made-up"}});
  CHECK(Info().gold == 50 + 3 + 102 + 50);
  CHECK(Info().credits == 400);

  for (const int day : {1, 2}) {
    Restart(day * Day);
    open("type_Camo_id_3", "0");
  }
  CHECK(PostAs("Ada", "watched_ad.php", {{"goldAd", "False"}}) == "60");
  CHECK(Info().unlockedCustomizables == std::vector<std::string>{"type_Camo_id_3"});
  CHECK(Info().credits == 400 + 200 + 60);
}
