#include "backend/menu_replies.h"

#include <doctest/doctest.h>

#include "backend/offers.h"
#include "base/text.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "support/test_game.h"

static StartupRecord RecordWith(const std::map<int, std::string>& given) {
  std::vector<std::string> fields(30);
  for (const auto& [place, text] : given) fields[place] = text;
  return StartupRecordIn(Join(fields, "%s%")).value();
}

TEST_CASE("a bad field of the start-up record spoils no other, and links are web addresses") {
  const StartupRecord record = RecordWith({{0, "3"},
                                           {1, "https://a.example/p"},
                                           {5, "file:///bin/sh"},
                                           {8, "soon"},
                                           {12, "week-1"},
                                           {15, "garage"},
                                           {16, "99999999999"},
                                           {17, "3"},
                                           {22, "1.5"},
                                           {24, "7200"},
                                           {28, "Fun?"},
                                           {29, "0"}});
  CHECK(record.privacyPolicyURL == "https://a.example/p");
  CHECK(record.communityLink == "");
  CHECK(record.announcementCooldown == 60);
  CHECK(record.freeGoldID == "week-1");
  CHECK(record.popupLink == "garage");
  CHECK(record.WatchAdCreditsReward == 0);
  CHECK(record.WatchAdGoldReward == 3);
  CHECK(record.xpBoostFactor == 1.5f);
  CHECK(record.LuckyBoxCooldownSeconds == 7200);
  CHECK(record.rateGameRequestText == "Fun?");
  CHECK(!record.rateGameRequestForStars);
  CHECK(RecordWith({{15, "javascript:evil()"}}).popupLink == "");
  CHECK(StartupRecordIn("7").value().privacyPolicyVersion == "7");
  CHECK(!StartupRecordIn(""));
  CHECK(!StartupRecordIn("\n<html>Wi-Fi login</html>"));
}

TEST_CASE_FIXTURE(TestGame, "the sale price wins whichever reply comes first, until the sale ends") {
  Offers& offers = Offers::Current();
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::Sniper);
  const StartupRecord record = RecordWith({{18, "0"}, {19, "5"}, {20, "250G"}, {21, "2999-01-01 00:00:00"}});
  const std::string prices =
      R"({"prices": [{"type": 0, "id": 5, "cost": 777}, {"type": -1, "id": -1, "cost": 1}]}!_SEP_!{})";
  SUBCASE("the record first") {
    offers.TakeStartupRecord(record);
    offers.TakePrices(prices);
  }
  SUBCASE("the prices first, and the menu is visited twice") {
    offers.TakePrices(prices);
    offers.TakeStartupRecord(record);
    offers.TakeStartupRecord(record);
  }
  CHECK(Price{gun.cost, gun.costsGold} == Price{250, true});
  CHECK(offers.sale.value().originalPrice == Price{777, false});
  offers.KeepSale(offers.sale->end);
  CHECK(Price{gun.cost, gun.costsGold} == Price{777, false});
  CHECK(!offers.sale);
}

TEST_CASE_FIXTURE(TestGame,
                  "a sale that is over or can't be read is none, and broken prices are asked for again") {
  for (const auto& [place, text] : std::vector<std::pair<int, std::string>>{{18, "-1"},
                                                                            {18, "11"},
                                                                            {19, "-1"},
                                                                            {19, "999"},
                                                                            {20, "-5"},
                                                                            {20, "g"},
                                                                            {21, "2001-01-01 00:00:00"},
                                                                            {21, "2999"}}) {
    std::map<int, std::string> fields{{18, "0"}, {19, "5"}, {20, "250"}, {21, "2999-01-01 00:00:00"}};
    fields[place] = text;
    Offers::Current().TakeStartupRecord(RecordWith(fields));
    CHECK_MESSAGE(!Offers::Current().sale, place, ": ", text);
  }
  Offers::Current().TakePrices(R"({"prices": [{"ty)");
  CHECK(!Offers::Current().GotPrices);
}

TEST_CASE("only a list without its version tells a game that it is outdated") {
  const std::string reply = "1.2,1.3,https://a.example/new";
  CHECK(!VersionVerdictIn(reply, "1.3", "").isOutdated);
  CHECK(VersionVerdictIn(reply, "1.4", "").isOutdated);
  CHECK(VersionVerdictIn(reply, "1.4", "").updateGameURL == "https://a.example/new");
  CHECK(!VersionVerdictIn("<html>a,b</html>", "1.4", "").isOutdated);
  CHECK(!VersionVerdictIn(reply, "1.3", "beta1").isTestOutdated);
  CHECK(!VersionVerdictIn("BETA1*https://a.example/t", "1.3", "beta1").isTestOutdated);
  CHECK(VersionVerdictIn("beta2*https://a.example/t", "1.3", "beta1").updateTestVersionURL ==
        "https://a.example/t");
}

TEST_CASE("what other players wrote arrives whole-lettered and without tags") {
  const auto rows = LeaderboardIn("<size=99>Ada,21.5;;broken;Bob,nan;ääääääääääääääääää,0");
  REQUIRE(rows.size() == 2);
  CHECK(rows[0].name == "Ada");
  CHECK(rows[0].rankName == "Silver I");
  CHECK(rows[1].name == "ääääääääääääääää");

  const LobbyChat chat = LobbyChatIn("Ada: <b>hi%%_SEP_%%x%%_SEP_%%%%_SEP_%%Bob: <3!_SEP_!12");
  CHECK(chat.messages == std::vector<std::string>{"Ada: hi", "Bob: ‹3"});
  CHECK(chat.playersInLobby == 12);
  CHECK(!LobbyChatIn("hello!_SEP_!many").playersInLobby);
  CHECK(LobbyChatIn("").messages.empty());
}
