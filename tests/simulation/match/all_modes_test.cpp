#include "base/random.h"
#include "bots/offline_player.h"
#include "core/ui_settings.h"
#include "refereed.h"
#include "support/test_menu.h"

TEST_CASE("each mode can be chosen in the menu, and is played to a winner by its own goal") {
  using enum Gamemode;
  constexpr int CampaignButton = -1;
  struct Row {
    Gamemode mode;
    int choice;  // in the form for practice
    std::string map;
    int bots;
  };
  for (const Row& row : {Row{Conquest, 0, "NEWMARS", 7},
                         {TeamDeathmatch, 1, "NEWWINTER", 11},
                         {FFA, 2, "Deserted", 3},
                         {CTF, 3, "Rift", 7},
                         {Elimination, 4, "NEWMARS", 5},
                         {AirBattles, 5, "Needles", 15},
                         {AttackDefend, 6, "Blackstair", 11},
                         {BattleRoyale, 7, "Leviathan", 11},
                         {Campaign, CampaignButton, "FirstLight", 0}}) {
    INFO(std::string(NameOf(row.mode)));
    TestGame game;
    BareMenu menu(game, BareMenu::Maps::Real);
    MatchNews heard;
    Chance().Seed(2);
    UISettings::Set("OFFLINE_GAMEMODE", row.choice);
    menu.manager->BotCount = row.bots;
    row.choice == CampaignButton ? menu.manager->Campaign() : menu.manager->BotPractice(row.map);
    REQUIRE(game.RunUntil([&] { return BareMenu::IsOnMap(row.map) && Player::LocalPlayer; }, 20));
    CHECK(Gamemodes::CurrentGamemode().gamemode == row.mode);

    Player::LocalPlayer->Object().Add<OfflinePlayer>();  // in the person's place
    game.frameTime = 1 / 25.f;
    // Which bots win a campaign is up to the parts that they are dealt.
    const bool hasGoal = Gamemodes::CurrentGamemode().winType == WinType::PointsWon && row.mode != Campaign;
    // Or two sides that are as good as each other would be level when time is up.
    game.beforeFrame = [&] {
      if (hasGoal && MatchManager::MatchInProgress())
        Match().timeRemaining = std::max(Match().timeRemaining, 5.f);
    };
    constexpr float LongestMatch = 1500;  // nine rounds of an elimination, all to the last second
    REQUIRE(heard.AwaitEnd(game, LongestMatch));
    CHECK(heard.results[0].winner != -1);
    int explained = 0;  // by the lines below the final scores
    for (const auto& [category, tally] : Player::LocalPlayer->pointsForMatch) explained += tally.pointsTotal;
    CHECK(explained == Player::LocalPlayer->score);
    const RoomState& room = RoomState::Current();
    const auto& [less, more] = std::minmax(room.TeamZeroKills, room.TeamOneKills);
    if (hasGoal) CHECK(more >= float(room.PointsToWin));
    // After tied rounds, a series ends with its last one.
    if (row.mode == Elimination) CHECK(more > less);
  }
}
